import type { MultiSourceMovie, VodSourceCandidate } from '~/player/movie-copies/vod-source';

/** The copy on screen, then the others. One that plays stays as it is, also when it was not found again. */
export function mergeDiscoveredSources(
  routeCopy: VodSourceCandidate,
  found: readonly VodSourceCandidate[],
  playing: VodSourceCandidate | null,
): VodSourceCandidate[] {
  const copies = new Map(found.map((copy) => [copy.id, copy]));
  if (playing) copies.set(playing.id, playing);
  copies.delete(routeCopy.id);
  return [routeCopy, ...copies.values()];
}

/** Differs as soon as other copies may be found. */
export function buildMovieIdentityKey({ title, year, tmdbId, ...movie }: MultiSourceMovie): string {
  return [buildPlaylistContentKey(movie), title, year, tmdbId].join(':');
}

/** Stays while more gets known about the film on screen. */
export function buildPlaylistContentKey({
  playlistId,
  contentId,
}: Pick<MultiSourceMovie, 'playlistId' | 'contentId'>): string {
  return `${playlistId}:${contentId}`;
}
