import { inject, Injectable } from '@angular/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { askDesktopHost, changeInHost } from '~/core/bridge/bridge-access';
import { KeyValueStorage } from '~/core/storage/key-value-storage';

const KEY = 'global-favorites-channel-order-v1';

/** The order that the user gave the favourite channels of all sources, by their `savedName`. */
@Injectable({ providedIn: 'root' })
export class FavoritesOrderStorage {
  private readonly storage = inject(KeyValueStorage);
  private readonly isInDatabase = inject(RuntimeService).supportsAppStateStorage;

  /** Null when there is none, or it can't be read. */
  async read(): Promise<string[] | null> {
    try {
      const uids: unknown = this.isInDatabase
        ? JSON.parse((await askDesktopHost('dbGetAppState', KEY)) ?? 'null')
        : await this.storage.get(KEY);
      return Array.isArray(uids) ? (uids as string[]) : null;
    } catch {
      return null;
    }
  }

  /** Rejects when it could not be stored. */
  async write(uids: string[]): Promise<void> {
    if (this.isInDatabase) await changeInHost('dbSetAppState', KEY, JSON.stringify(uids));
    else await this.storage.set(KEY, uids);
  }
}
