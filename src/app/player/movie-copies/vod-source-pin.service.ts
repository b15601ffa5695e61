import { Injectable } from '@angular/core';
import type { OpResult } from '~common/bridge/bridge-records';
import type { VodSourcePin } from '~common/playback-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';

/**
 * Keeps which copy of a film the user prefers, under the keys by which the film is known in all sources. Only the
 * desktop version does. Nothing here rejects: what can't be read is not there, and a change answers whether it is stored.
 */
@Injectable({ providedIn: 'root' })
export class VodSourcePinService {
  private readonly logger = createLogger('VodSourcePinService');

  /** The pin under the first of the keys that has one. */
  async get(keys: string[]): Promise<VodSourcePin | null> {
    if (keys.length === 0) return null;
    return this.orElse(null, 'Reading the pinned VOD source failed:', () =>
      askDesktopHost('dbGetVodSourcePin', keys),
    );
  }

  /** Stores the pin also under the aliases, and removes those under stale keys. */
  set(pin: VodSourcePin, staleKeys: string[] = [], aliases: string[] = []): Promise<boolean> {
    return this.isDone('Pinning the VOD source failed:', () =>
      askDesktopHost('dbSetVodSourcePin', pin, staleKeys, aliases),
    );
  }

  async clear(keys: string[]): Promise<boolean> {
    if (keys.length === 0) return false;
    return this.isDone('Unpinning the VOD source failed:', () => askDesktopHost('dbClearVodSourcePin', keys));
  }

  private async isDone(complaint: string, change: () => Promise<OpResult>): Promise<boolean> {
    return (await this.orElse({ success: false }, complaint, change)).success;
  }

  private async orElse<T>(fallback: T, complaint: string, request: () => Promise<T>): Promise<T> {
    if (!desktopBridge()) return fallback;
    try {
      return await request();
    } catch (error) {
      this.logger.warn(complaint, error);
      return fallback;
    }
  }
}
