/** What is played: one piece of content of one source. */
export interface PlaybackSessionIdentity {
  kind: 'live' | 'vod' | 'episode';
  /** The playlist's id. */
  sourceId: string;
  contentId: string | number;
  /** Episodes only, as the two numbers. */
  seriesId?: string | number | null;
  seasonNumber?: string | number | null;
  episodeNumber?: string | number | null;
}

/** Stays the same while the same content plays, also from another address or in another engine. */
export type PlaybackSessionKey = string;

export function buildPlaybackSessionKey(identity: PlaybackSessionIdentity): PlaybackSessionKey {
  const { kind, sourceId, contentId, seriesId, seasonNumber, episodeNumber } = identity;
  const episode = kind === 'episode' ? [seriesId, seasonNumber, episodeNumber] : ['', '', ''];
  // With its length before each part no two identities can have the same key.
  return [kind, sourceId, contentId, ...episode]
    .map((part) => String(part ?? ''))
    .map((part) => `${part.length}:${part}`)
    .join('|');
}
