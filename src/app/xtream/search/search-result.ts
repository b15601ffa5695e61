/*
 * Pure helpers that turn search results into groups, a type to show and a link. They take rows of
 * a single source and rows of the global search alike, and tell M3U results apart by
 * `source_type`, which not every row has.
 */
import { isRadioChannel } from '~common/playlists/channel-kind';
import { buildM3uLiveLink, buildXtreamItemLink, type ItemLink } from '~/library/links/source-links';
import type { SearchResult } from './title-search';

export interface SearchResultGroup {
  playlistId: string;
  playlistName: string;
  items: SearchResult[];
}

/** By source, in the order in which the sources come first. */
export function groupSearchResultsByPlaylist(results: readonly SearchResult[]): SearchResultGroup[] {
  // A Map yields its entries in the order of insertion, and this gives the groups their order.
  const groups = new Map<string, SearchResultGroup>();
  for (const result of results) {
    const playlistId = result.playlist_id ?? 'unknown';
    let group = groups.get(playlistId);
    if (!group) {
      // An empty name falls back to the id as well, not just a missing one.
      group = { playlistId, playlistName: result.playlist_name || playlistId, items: [] };
      groups.set(playlistId, group);
    }
    group.items.push(result);
  }
  return [...groups.values()];
}

export function searchResultType(result: SearchResult): string {
  // The `in` check narrows the union, since rows of a single source lack the field.
  const isRadio =
    'source_type' in result &&
    result.source_type === 'm3u' &&
    isRadioChannel({ url: result.stream_url, radio: result.radio ?? '' });
  return isRadio ? 'radio' : result.type;
}

/** Where a result opens; one without a source is in the open one. */
export function searchResultLink(result: SearchResult, openPlaylistId: string | null): ItemLink | null {
  const playlistId = result.playlist_id ?? openPlaylistId;
  // Without an id of its own and without an open source there is nothing to link to.
  if (!playlistId) return null;
  if ('source_type' in result && result.source_type === 'm3u') {
    // M3U channels are addressed by their stream URL, Xtream titles by type, category and item id.
    return buildM3uLiveLink(playlistId, result.stream_url);
  }
  const { type, category_id: categoryId, xtream_id: itemId } = result;
  return buildXtreamItemLink({ playlistId, type, categoryId, itemId });
}
