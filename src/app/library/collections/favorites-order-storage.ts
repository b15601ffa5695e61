import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { DatabaseService } from '~/core/database/database.service';
import { KeyValueStorage } from '~/core/storage/key-value-storage';

const KEY = 'global-favorites-channel-order-v1';

/** The order that the user gave the favourite channels of all sources, by their `savedName`. */
@Injectable({ providedIn: 'root' })
export class FavoritesOrderStorage {
  private readonly database = inject(DatabaseService);
  private readonly storage = inject(KeyValueStorage);
  private readonly isInDatabase = inject(RuntimeService).supportsAppStateStorage;

  /** Null when there is none, or it can't be read. */
  async read(): Promise<string[] | null> {
    try {
      const uids: unknown = this.isInDatabase
        ? JSON.parse((await this.database.getAppState(KEY)) ?? 'null')
        : await firstValueFrom(this.storage.get(KEY));
      return Array.isArray(uids) ? (uids as string[]) : null;
    } catch {
      return null;
    }
  }

  /** Rejects when it could not be stored. */
  async write(uids: string[]): Promise<void> {
    if (!this.isInDatabase) await firstValueFrom(this.storage.set(KEY, uids));
    else if (!(await this.database.setAppState(KEY, JSON.stringify(uids))))
      throw new Error('The order could not be stored');
  }
}
