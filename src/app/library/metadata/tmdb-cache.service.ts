import { Injectable } from '@angular/core';
import { createSerialQueue } from '~/core/async/request-order';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';

const MOST_IN_MEMORY = 200;

interface KeptAnswer {
  /** JSON text. */
  payload: string;
  /** In epoch milliseconds. */
  updatedAt: number;
}

export interface TmdbCacheStats {
  entries: number;
  bytes: number;
}

/** Keeps answers of the film metadata service: in the desktop database, else in memory. */
@Injectable({ providedIn: 'root' })
export class TmdbCacheService {
  private readonly logger = createLogger('TmdbCacheService');
  private readonly isInDatabase = desktopBridge() !== undefined;
  private readonly memory = new Map<string, KeptAnswer>();
  private readonly running = new Map<string, Promise<unknown>>();
  private readonly enqueueWrite = createSerialQueue();

  /**
   * The kept answer unless it is too old, else a new one. Who asks while the answer is on its way shares it. An
   * answer of null is not kept, and a failure is passed on.
   */
  remember<Answer>(key: string, maxAgeMs: number, ask: () => Promise<Answer>): Promise<Answer> {
    const running = this.running.get(key) as Promise<Answer> | undefined;
    if (running) return running;
    const answer = this.readOrAsk(key, maxAgeMs, ask).finally(() => this.running.delete(key));
    this.running.set(key, answer);
    return answer;
  }

  /** Null when they can't be told. */
  async getStats(): Promise<TmdbCacheStats | null> {
    if (!this.isInDatabase) {
      const encoder = new TextEncoder();
      const sizes = [...this.memory.values()].map(({ payload }) => encoder.encode(payload).length);
      return { entries: sizes.length, bytes: sizes.reduce((sum, size) => sum + size, 0) };
    }
    try {
      return (await desktopBridge()?.dbGetTmdbCacheStats()) ?? null;
    } catch (error) {
      this.logger.error('TMDB cache stats failed:', error);
      return null;
    }
  }

  /** Answers how many entries were removed, and null when they could not be. */
  async clear(): Promise<number | null> {
    const inMemory = this.memory.size;
    this.memory.clear();
    if (!this.isInDatabase) return inMemory;
    try {
      const result = await this.enqueueWrite(() => desktopBridge()?.dbClearTmdbMetadata());
      return result?.deleted ?? 0;
    } catch (error) {
      this.logger.error('TMDB cache clear failed:', error);
      return null;
    }
  }

  private async readOrAsk<Answer>(
    key: string,
    maxAgeMs: number,
    ask: () => Promise<Answer>,
  ): Promise<Answer> {
    const kept = await this.read(key, maxAgeMs);
    if (kept !== null) return kept as Answer;
    const answer = await ask();
    if (answer !== null) this.write(key, JSON.stringify(answer));
    return answer;
  }

  private async read(key: string, maxAgeMs: number): Promise<unknown> {
    try {
      const kept = this.isInDatabase ? await desktopBridge()?.dbGetTmdbMetadata(key) : this.memory.get(key);
      return kept && Date.now() - kept.updatedAt <= maxAgeMs ? JSON.parse(kept.payload) : null;
    } catch (error) {
      this.logger.warn('TMDB cache read failed:', error);
      return null;
    }
  }

  private write(key: string, payload: string): void {
    if (!this.isInDatabase) {
      this.memory.delete(key);
      this.memory.set(key, { payload, updatedAt: Date.now() });
      const [oldest] = this.memory.keys();
      if (this.memory.size > MOST_IN_MEMORY) this.memory.delete(oldest);
      return;
    }
    this.enqueueWrite(() => desktopBridge()?.dbSetTmdbMetadata(key, payload)).catch((error: unknown) =>
      this.logger.warn('TMDB cache write failed:', error),
    );
  }
}
