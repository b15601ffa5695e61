import type { ResolvedPlayback } from '~common/playback-records';
import type { RecordingMetadata } from '~common/players/player-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { recordedPrograms } from '~/core/epg/epg-entries';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import { playlistDisplayTitle } from '~/playlists/records/playlist-patch';

interface Recorded {
  playback: ResolvedPlayback;
  /** Null where the page knows nothing of the channel. */
  guide: Pick<LiveGuide, 'channelName' | 'channelLogo' | 'programs'> | null;
  /** The source of the channel. */
  playlist: PlaylistMeta | undefined;
  offsetMinutes: number;
}

/** What the list of recordings shows of one that begins now. */
export function recordingMetadataOf(recorded: Recorded, now = Date.now()): RecordingMetadata {
  const { playback, guide, playlist, offsetMinutes } = recorded;
  return {
    channelName: guide?.channelName.trim() || playback.title,
    channelLogoUrl: guide?.channelLogo || playback.thumbnail || undefined,
    playlistId: playback.place?.playlistId,
    playlistName: playlist && sanitizePlaylistTitle(playlistDisplayTitle(playlist, '')),
    currentProgram: recordedPrograms(guide?.programs ?? [], now, now, offsetMinutes).at(0),
  };
}
