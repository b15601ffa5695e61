import { inject, Injectable, signal } from '@angular/core';
import { createLogger } from '~/core/logging/logger';
import { KeyValueStorage } from '~/core/storage/key-value-storage';

export interface RecentCommandEntry {
  id: string;
  /** In epoch milliseconds. */
  usedAt: number;
}

const KEY = 'recent-commands';
const RECENT_COMMANDS_LIMIT = 5;

const logger = createLogger('RecentCommandsService');

/** The commands used last, also before the last start. */
@Injectable({ providedIn: 'root' })
export class RecentCommandsService {
  private readonly storage = inject(KeyValueStorage);
  private readonly list = signal<readonly RecentCommandEntry[]>([]);
  /** The newest first. */
  readonly entries = this.list.asReadonly();
  /** Resolves when those of earlier starts are in it. Never rejects. */
  readonly loaded = this.load();

  /** Puts a command in front. It waits for what is stored, which it would overwrite otherwise. */
  async record(id: string): Promise<void> {
    if (!id) return;
    await this.loaded;
    const others = this.list().filter((entry) => entry.id !== id);
    this.list.set([{ id, usedAt: Date.now() }, ...others].slice(0, RECENT_COMMANDS_LIMIT));
    try {
      await this.storage.set(KEY, this.list());
    } catch (error) {
      logger.warn('Failed to persist recent commands:', error);
    }
  }

  private async load(): Promise<void> {
    try {
      this.list.set(readEntries(await this.storage.get(KEY)));
    } catch (error) {
      logger.warn('Failed to load recent commands:', error);
    }
  }
}

function readEntries(stored: unknown): RecentCommandEntry[] {
  return Array.isArray(stored) ? stored.filter(isEntry).slice(0, RECENT_COMMANDS_LIMIT) : [];
}

function isEntry(value: unknown): value is RecentCommandEntry {
  const entry = value as Partial<RecentCommandEntry> | null | undefined;
  return typeof entry?.id === 'string' && typeof entry.usedAt === 'number';
}
