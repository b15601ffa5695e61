import { sanitizePlaylistTitle } from '~common/text/plain-text';
import type { UnifiedCollectionItem } from './collection-item';

/** By uid the source of each item that nothing else tells from one of another source. */
export function sourcesOfNamesakes(items: readonly UnifiedCollectionItem[]): ReadonlyMap<string, string> {
  const sources = new Map<string, Set<string>>();
  for (const { name, playlistId } of items) {
    sources.set(name, (sources.get(name) ?? new Set()).add(playlistId));
  }
  return new Map(
    items
      .filter(({ name }) => (sources.get(name)?.size ?? 0) > 1)
      .map(({ uid, playlistName }) => [uid, sanitizePlaylistTitle(playlistName)]),
  );
}
