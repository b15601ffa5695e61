/*
 * Filters sources by type and search text, then sorts what is left.
 */
import type { PlaylistMeta } from '~common/playlists/playlist';
import { matchesSourceType, type SourceType } from '~common/playlists/playlist-kind';
import { normalizeSearchText } from '~common/text/plain-text';
import { type DatedListOrder, sortDatedList } from '~/core/sort-choice';
import { playlistDisplayTitle } from '~/playlists/records/playlist-patch';

/** The sources of these kinds that contain the text in their names or addresses. */
export function listSources(
  playlists: readonly PlaylistMeta[],
  { types, query, sort }: { types: readonly SourceType[]; query: string; sort: DatedListOrder },
): PlaylistMeta[] {
  // The query and the searched texts go through the same normalization, so "cafe" with a combining
  // accent finds "Café".
  const text = normalizeSearchText(query.trim());
  // With no types chosen nothing is listed.
  const shown = playlists.filter(
    (playlist) =>
      types.some((type) => matchesSourceType(playlist, type)) &&
      searchedTexts(playlist).some((searched) => normalizeSearchText(searched).includes(text)),
  );
  // The update date wins over the import date. Without a readable date the time is 0, which counts
  // as the oldest.
  return sortDatedList(shown, sort, {
    nameOf: (playlist) => playlistDisplayTitle(playlist, ''),
    timeOf: ({ updateDate, importDate }) => updateDate ?? (Date.parse(importDate ?? '') || 0),
  });
}

/**
 * Missing fields become empty text, which contains the empty query: without a search every source
 * of the chosen types stays.
 */
function searchedTexts({ title, filename, url, serverUrl, portalUrl, filePath }: PlaylistMeta): string[] {
  return [title, filename, url, serverUrl, portalUrl, filePath].map((text) => text ?? '');
}
