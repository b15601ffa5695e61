/*
 * Asks the desktop host for rows with the same title and turns each into a candidate for playback.
 * The rows bring no technical facts that are used here, so quality, codec and audio are guessed
 * from the title. Being marked as parsed, these guesses add nothing to the failover score until a
 * provider's details replace them.
 */
import { inject, Injectable } from '@angular/core';
import type { TitleSourceRow } from '~common/playback-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { commonTitleLanguage } from '~/library/matching/title-keys';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { parseSourceTitleTags } from './source-title-tags';
import { buildVodSourceId, type VodMatchKind, type VodSourceCandidate } from './vod-source';

export interface VodSourceDiscoveryResult {
  sources: VodSourceCandidate[];
  matchKind: VodMatchKind;
}

/** Finds the same film in the user's other playlists. */
@Injectable({ providedIn: 'root' })
export class VodSourceDiscovery {
  private readonly lock = inject(ParentalLockService);
  private readonly logger = createLogger('VodSourceDiscovery');

  /** Only the desktop version keeps all catalogues. */
  readonly isAvailable = desktopBridge() !== undefined;

  /** Never rejects. Leaves out the current playlist, except for the copy to keep. */
  async discover({
    title,
    year = null,
    currentPlaylistId,
    keepContentId = null,
  }: {
    title: string;
    year?: number | null;
    currentPlaylistId: string;
    keepContentId?: number | null;
  }): Promise<VodSourceDiscoveryResult> {
    const nothing: VodSourceDiscoveryResult = { sources: [], matchKind: 'title-year' };
    // Three cases end before the host is asked: no desktop bridge, a blank title, and a lock that
    // withholds everything.
    if (!this.isAvailable || title.trim() === '' || this.lock.withholdsEverything()) return nothing;
    try {
      const rows = await askDesktopHost('dbFindTitleSources', {
        title,
        year,
        excludePlaylistId: currentPlaylistId,
        keepContentId,
      });
      // The rows are converted inside the try, so one that can't be read also leads to the empty
      // result. The kind of match stays "title-year".
      return { ...nothing, sources: rows.map(toVodSourceCandidate) };
    } catch (error) {
      this.logger.warn('VOD source discovery failed:', error);
      return nothing;
    }
  }
}

/**
 * The id of the content, the title and the category names are taken out of the row, as the
 * candidate carries them in another form. All other fields pass through unchanged.
 */
export function toVodSourceCandidate({
  xtreamId: contentId,
  title,
  categoryNames,
  ...row
}: TitleSourceRow): VodSourceCandidate {
  // The HDR kind is read as well, but not carried over.
  const { quality, codec, audio } = parseSourceTitleTags(title);
  return {
    ...row,
    id: buildVodSourceId({ playlistId: row.playlistId, portalType: 'xtream', contentId }),
    portalType: 'xtream',
    contentId,
    rawTitle: title,
    quality,
    codec,
    audio,
    categoryLanguage: commonTitleLanguage(categoryNames),
  };
}
