import { inject, Injectable } from '@angular/core';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import { createLogger } from '~/core/logging/logger';
import { EpgQueueService, type EpgRefreshEntry } from './epg-queue.service';

const EPG_REFRESH_INTERVAL_MS = 60_000;

/** What a list of channels on screen needs. */
export interface EpgRefreshRequest {
  playlistId: string | null;
  credentials: XtreamCredentials;
  visibleStreamIds: readonly number[];
  /** Those in view whose preview is over or missing. */
  staleEntries: readonly EpgRefreshEntry[];
}

/** Null when nothing is stale. */
export type EpgRefreshParticipant = () => EpgRefreshRequest | null;

/** Asks the channel lists on screen every minute which previews went stale, and has them loaded. */
@Injectable({ providedIn: 'root' })
export class EpgRefreshCoordinator {
  private readonly queue = inject(EpgQueueService);
  private readonly logger = createLogger('EpgRefreshCoordinator');
  private readonly participants = new Set<EpgRefreshParticipant>();
  private timer?: ReturnType<typeof setInterval>;

  /** The list takes part until the returned function is called. */
  register(participant: EpgRefreshParticipant): () => void {
    this.participants.add(participant);
    this.timer ??= setInterval(() => this.refresh(), EPG_REFRESH_INTERVAL_MS);
    return () => {
      this.participants.delete(participant);
      if (this.participants.size > 0) return;
      clearInterval(this.timer);
      this.timer = undefined;
    };
  }

  private refresh(): void {
    const requests = [...this.participants].flatMap((participant) => participant() ?? []);
    for (const ofPlaylist of Map.groupBy(requests, ({ playlistId }) => playlistId ?? '').values()) {
      // Of lists that show the same channel the first one counts.
      const entries = new Map<number, EpgRefreshEntry>();
      for (const entry of ofPlaylist.flatMap(({ staleEntries }) => staleEntries)) {
        if (!entries.has(entry.streamId)) entries.set(entry.streamId, entry);
      }
      if (entries.size === 0) continue;
      const visible = new Set(ofPlaylist.flatMap(({ visibleStreamIds }) => visibleStreamIds));
      this.queue
        .enqueue([...entries.values()], visible, ofPlaylist[0].credentials)
        .catch((error: unknown) => this.logger.warn('EPG refresh enqueue failed', error));
    }
  }
}
