import type { StalkerTokenCache } from './stalker-token-cache';

export interface StalkerRepairFence {
  readonly playlistId: string;
  /** Resolves when no login of the source runs any more. */
  readonly drained: Promise<void>;
}

export const STALE_CONFIGURATION = 'Stale Stalker playlist configuration';

/** Holds the requests of a source while its portal is searched. */
export class StalkerPortalRepairDiscoveries {
  private readonly running = new Map<
    string,
    { fence: StalkerRepairFence; ended: Promise<void>; end: () => void }
  >();

  constructor(private readonly tokens: StalkerTokenCache) {}

  begin(playlistId: string): StalkerRepairFence {
    if (this.running.has(playlistId)) throw new Error('Stalker portal repair already in progress');
    const fence = { playlistId, drained: this.tokens.loginEnded(playlistId) };
    let end = (): void => undefined;
    const ended = new Promise<void>((resolve) => (end = resolve));
    this.running.set(playlistId, { fence, ended, end });
    return fence;
  }

  complete(fence: StalkerRepairFence): void {
    const discovery = this.running.get(fence.playlistId);
    if (discovery?.fence !== fence) return;
    this.running.delete(fence.playlistId);
    discovery.end();
  }

  async waitIfPending(playlistId: string): Promise<void> {
    for (let discovery; (discovery = this.running.get(playlistId));) await discovery.ended;
  }

  assertAvailable(playlistId: string): void {
    if (this.running.has(playlistId)) throw new Error(STALE_CONFIGURATION);
  }
}
