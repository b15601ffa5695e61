import type { ContentPlace } from '~common/content-place';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';

/** Absent where neither the channel nor its list names one. */
export interface ChannelRequestHeaders {
  'user-agent'?: string;
  referer?: string;
  origin?: string;
}

type PlaylistHeaders = Pick<PlaylistMeta, 'userAgent' | 'referrer' | 'origin'>;

/** The headers that a stream is asked with: the channel's own, else those of its list. */
export function resolveChannelRequestHeaders(
  channel: Pick<M3uChannel, 'http'> | null | undefined,
  playlist: PlaylistHeaders | null | undefined,
): ChannelRequestHeaders {
  const http = channel?.http;
  const userAgent = http?.['user-agent']?.trim() || playlist?.userAgent?.trim();
  const referer = http?.referrer?.trim() || playlist?.referrer?.trim();
  const origin = http?.origin?.trim() || playlist?.origin?.trim();
  return {
    ...(userAgent && { 'user-agent': userAgent }),
    ...(referer && { referer }),
    ...(origin && { origin }),
  };
}

/** Where the parental lock finds a channel; undefined while its list is not known. */
export function channelPlace(
  { group }: Pick<M3uChannel, 'group'>,
  playlist: Pick<PlaylistMeta, '_id'> | null | undefined,
): ContentPlace | undefined {
  return playlist ? { source: 'm3u', playlistId: playlist._id, groupTitle: group.title } : undefined;
}
