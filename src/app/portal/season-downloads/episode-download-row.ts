/*
 * Picks the one action an episode's button offers from its match in the list of downloads, its
 * reservation and the state of the list. The first rule that fits wins, and the action then looks
 * up the ready-made presentation.
 */
import type { DownloadItem } from '~common/downloads/download';
import type { DownloadIdentityMatch } from '~common/downloads/download-identity';
import { hasPlayableFile } from '~/library/downloads/download-status';
import {
  EPISODE_DOWNLOAD_PRESENTATIONS,
  type EpisodeDownloadAction,
  type EpisodeDownloadPresentation,
} from './episode-download-presentation';

/** The download of an episode, as far as there is one, and what its button does. */
export interface EpisodeDownloadRow {
  download?: DownloadItem;
  presentation: EpisodeDownloadPresentation;
}

export function buildEpisodeDownloadRow(
  match: DownloadIdentityMatch | null,
  { isPending, isListKnown }: { isPending: boolean; isListKnown: boolean },
): EpisodeDownloadRow {
  const download = match?.kind === 'match' ? match.download : undefined;
  const action = ((): EpisodeDownloadAction => {
    if (!match || !isListKnown || match.kind === 'conflict') return 'blocked';
    // Comes before the status, so an episode whose earlier download failed shows as pending as
    // soon as it is reserved again, though its record still says failed.
    if (isPending) return 'pending';
    switch (download?.status) {
      case 'queued':
        return 'pending';
      case 'downloading':
        return 'downloading';
      case 'paused':
        return 'resume';
      case 'completed':
        // The record can outlive its file, so a completed download without one is offered anew
        // instead of being blocked.
        if (download.fileAvailability === 'missing') return 'download';
        return hasPlayableFile(download) ? 'play' : 'blocked';
      default:
        return 'download';
    }
  })();
  return { download, presentation: EPISODE_DOWNLOAD_PRESENTATIONS[action] };
}
