/*
 * Decides which episodes may be downloaded and submits them in sequence. An episode is reserved
 * under its identity key before anything is awaited, so an overlapping call from another panel or
 * click skips it. A reservation ends when the submission fails, or after the list has been loaded
 * again and can speak for the episode itself. Reservations and list are both read through signals,
 * so computed values built on these methods follow each step.
 */
import { inject, Injectable, signal } from '@angular/core';
import type { DownloadIdentity } from '~common/downloads/download';
import {
  downloadIdentityKey,
  type DownloadIdentityMatch,
  mayStartDownload,
  resolveDownloadIdentity,
} from '~common/downloads/download-identity';
import { createLogger } from '~/core/logging/logger';
import { DownloadsService } from '~/library/downloads/downloads.service';
import type { EpisodeDownloadCandidate } from './season-download-adapter';

export type SeasonDownloadOutcome = 'added' | 'skipped' | 'failed';
export type SeasonQueueCounts = Record<SeasonDownloadOutcome, number>;

/** Starts the downloads of episodes one after the other, and keeps each reserved until the list shows it. */
@Injectable({ providedIn: 'root' })
export class SeasonDownloadCoordinator {
  private readonly downloads = inject(DownloadsService);
  private readonly logger = createLogger('SeasonDownloadCoordinator');
  /**
   * Each change puts a new set in place, because the signal compares by reference and would not
   * tell its readers about a set changed in place.
   */
  private readonly pending = signal<ReadonlySet<string>>(new Set());

  isPending(identity: DownloadIdentity): boolean {
    return this.pending().has(downloadIdentityKey(identity));
  }

  resolveDownload(identity: DownloadIdentity): DownloadIdentityMatch {
    return resolveDownloadIdentity(identity, this.downloads.downloads());
  }

  isEligible({ identity }: EpisodeDownloadCandidate): boolean {
    return (
      this.isListKnown() && !this.isPending(identity) && mayStartDownload(this.resolveDownload(identity))
    );
  }

  async enqueueOne(candidate: EpisodeDownloadCandidate): Promise<SeasonDownloadOutcome> {
    const counts = await this.enqueueSeason([candidate]);
    // With a single candidate one count is 1 and the others are 0, so the first one above 0 is its
    // outcome: { added: 0, skipped: 0, failed: 1 } gives 'failed'.
    return (['added', 'failed', 'skipped'] as const).find((outcome) => counts[outcome] > 0) ?? 'skipped';
  }

  /** What is there, on its way or can't be downloaded is skipped. */
  async enqueueSeason(candidates: readonly (EpisodeDownloadCandidate | null)[]): Promise<SeasonQueueCounts> {
    const counts: SeasonQueueCounts = { added: 0, skipped: 0, failed: 0 };
    // The second filter reserves as it goes, so a later candidate with the same identity finds the
    // key taken and counts as skipped. Nulls drop out here too and are counted by the difference
    // in length.
    const reserved = candidates.filter((one) => one !== null).filter((one) => this.reserve(one));
    counts.skipped = candidates.length - reserved.length;
    try {
      const isKnown = await this.recheckMissingFiles(reserved);
      for (const candidate of reserved) {
        // Looked up anew for each one, as the list may have changed while earlier episodes were
        // submitted. isEligible would not do here: the candidate holds its own reservation and
        // would be refused.
        const isWanted = isKnown && mayStartDownload(this.resolveDownload(candidate.identity));
        const outcome = isWanted ? await this.submit(candidate) : isKnown ? 'skipped' : 'failed';
        counts[outcome]++;
        // Freed at once, so that its button offers the download again while the rest of the season
        // is still being submitted.
        if (outcome === 'failed') this.release([candidate]);
      }
      // Has to finish before the reservations end, or an episode just added would briefly look as
      // if it could be downloaded. Left out when nothing was reserved (0 < 0) or all failed, as
      // the list has then gained nothing.
      if (counts.failed < reserved.length) await this.downloads.loadDownloads();
    } finally {
      this.release(reserved);
    }
    return counts;
  }

  private isListKnown(): boolean {
    return this.downloads.isAvailable() && this.downloads.hasAuthoritativeDownloadList();
  }

  private reserve(candidate: EpisodeDownloadCandidate): boolean {
    if (!this.isEligible(candidate)) return false;
    this.pending.update((keys) => new Set(keys).add(downloadIdentityKey(candidate.identity)));
    return true;
  }

  private release(candidates: readonly EpisodeDownloadCandidate[]): void {
    const released = new Set(candidates.map(({ identity }) => downloadIdentityKey(identity)));
    this.pending.update((keys) => new Set([...keys].filter((key) => !released.has(key))));
  }

  /** A file that was missing may be back. Answers whether the list can be relied on. */
  private async recheckMissingFiles(candidates: readonly EpisodeDownloadCandidate[]): Promise<boolean> {
    const isMissing = ({ identity }: EpisodeDownloadCandidate): boolean => {
      const match = this.resolveDownload(identity);
      return match.kind === 'match' && match.download.status === 'completed';
    };
    // One load serves all candidates, and none is needed when no candidate has a completed record.
    if (candidates.some(isMissing)) await this.downloads.loadDownloads();
    return this.isListKnown();
  }

  private async submit(candidate: EpisodeDownloadCandidate): Promise<SeasonDownloadOutcome> {
    try {
      // The request is prepared inside the try, so a source without a file counts as one failure
      // and the loop goes on to the next episode.
      const { success, reason } = await this.downloads.startDownload(await candidate.prepare());
      // A refusal that gives a reason counts as skipped, one without as failed.
      return success ? 'added' : reason ? 'skipped' : 'failed';
    } catch {
      // The reason may hold the address of the stream.
      this.logger.warn('Episode download submission failed');
      return 'failed';
    }
  }
}
