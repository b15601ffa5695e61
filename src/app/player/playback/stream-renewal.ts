import { inject, InjectionToken } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';

/** Gives the same stream at a new address. Rejects with a text for the user when the provider gives none. */
export type StreamRenewal = (playback: ResolvedPlayback) => Promise<ResolvedPlayback>;

/**
 * For pages that may show portals, whose addresses are good once, or for a short time. Where it is provided, players ask
 * for a new one before they open such a stream again: at a retry, in another player, in mpv and VLC.
 */
export const STREAM_RENEWAL = new InjectionToken<StreamRenewal>('STREAM_RENEWAL');

const opened = new WeakSet<ResolvedPlayback>();

/** Gives each player an address that it can open. To be made where a component may inject. */
export class FreshStreams {
  constructor(private readonly renew: StreamRenewal | null = inject(STREAM_RENEWAL, { optional: true })) {}

  /** Whether an address that no longer works can be replaced. */
  isRenewable({ portalLink }: ResolvedPlayback): boolean {
    return this.renew !== null && portalLink !== undefined;
  }

  /** The playback as it is the first time. */
  async take(playback: ResolvedPlayback): Promise<ResolvedPlayback> {
    if (this.renew && this.isRenewable(playback) && opened.has(playback)) return this.renew(playback);
    opened.add(playback);
    return playback;
  }
}
