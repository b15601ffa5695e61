import type { PlaylistMeta } from '~common/playlists/playlist';
import { matchesSourceType, type SourceType } from '~common/playlists/playlist-kind';
import { normalizeSearchText } from '~common/text/plain-text';
import { nameOrder } from '~/core/locale/formats';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import { playlistDisplayTitle } from '~/playlists/records/playlist-patch';

/** With their translation keys; `custom` is the order of adding. */
export const SOURCE_SORT_MODES = {
  custom: 'WORKSPACE.SORT_CUSTOM',
  'name-asc': 'WORKSPACE.SORT_NAME_ASC',
  'name-desc': 'WORKSPACE.SORT_NAME_DESC',
  'date-desc': 'WORKSPACE.SORT_DATE_DESC',
};
export type SourceSortMode = keyof typeof SOURCE_SORT_MODES;

const SORT_MODE_KEY = 'sources-sort-mode';

export function readSourcesSortMode(): SourceSortMode {
  const stored = readLocalText(SORT_MODE_KEY) ?? '';
  return Object.hasOwn(SOURCE_SORT_MODES, stored) ? (stored as SourceSortMode) : 'custom';
}

export function writeSourcesSortMode(mode: SourceSortMode): void {
  writeLocalText(SORT_MODE_KEY, mode);
}

/** The sources of these kinds that contain the text in their names or addresses. */
export function listSources(
  playlists: readonly PlaylistMeta[],
  { types, query, sort }: { types: readonly SourceType[]; query: string; sort: SourceSortMode },
): PlaylistMeta[] {
  const text = normalizeSearchText(query.trim());
  const shown = playlists.filter(
    (playlist) =>
      types.some((type) => matchesSourceType(playlist, type)) &&
      searchedTexts(playlist).some((searched) => normalizeSearchText(searched).includes(text)),
  );
  switch (sort) {
    case 'custom':
      return shown;
    case 'name-asc':
      return shown.sort(byName);
    case 'name-desc':
      return shown.sort((a, b) => byName(b, a));
    case 'date-desc':
      return shown.sort((a, b) => changedAt(b) - changedAt(a));
  }
}

function searchedTexts({ title, filename, url, serverUrl, portalUrl, filePath }: PlaylistMeta): string[] {
  return [title, filename, url, serverUrl, portalUrl, filePath].map((text) => text ?? '');
}

function byName(a: PlaylistMeta, b: PlaylistMeta): number {
  return nameOrder()(playlistDisplayTitle(a, ''), playlistDisplayTitle(b, ''));
}

function changedAt({ updateDate, importDate }: PlaylistMeta): number {
  return updateDate ?? (Date.parse(importDate ?? '') || 0);
}
