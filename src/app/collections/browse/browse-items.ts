import { extractFacets, FACET_KINDS, type FacetKind, type FacetSelection } from '~common/channel-facets';
import type { M3uChannel } from '~common/playlists/playlist';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { nameOrder } from '~/core/locale/formats';
import type { LiveItem } from '~/library/links/source-links';

/** A live channel of any source. */
export interface BrowseItem extends LiveItem {
  facets: FacetSelection;
}

/** A value to choose, and how many channels have it. */
export interface FacetValueCount {
  kind: FacetKind;
  value: string;
  count: number;
}

/** The desktop database has read the facets already. */
export function toXtreamBrowseItem(
  { title: name, poster_url: logo, xtream_id: xtreamId, facets_json }: XtreamContentRow,
  playlistId: string,
  categoryName: string,
): BrowseItem {
  const facets = facets_json === undefined ? extractFacets(categoryName, name) : parseFacetsJson(facets_json);
  return { sourceType: 'xtream', playlistId, xtreamId, name, logo, facets };
}

export function toM3uBrowseItem(
  { name = '', tvg, group, url: streamUrl }: M3uChannel,
  playlistId: string,
): BrowseItem {
  const facets = extractFacets(group?.title ?? '', name);
  return { sourceType: 'm3u', playlistId, streamUrl, name, logo: tvg?.logo, facets };
}

export function parseFacetsJson(text: string | null | undefined): FacetSelection {
  try {
    const facets: unknown = JSON.parse(text || 'null');
    return typeof facets === 'object' && facets !== null ? facets : {};
  } catch {
    return {};
  }
}

/** One value of each kind that is chosen; other kinds don't matter. */
export function matchesFacetSelection(facets: FacetSelection, selection: FacetSelection): boolean {
  return FACET_KINDS.every((kind) => !selection[kind] || facets[kind] === selection[kind]);
}

/** By kind, and within it the most frequent first. */
export function countFacetValues(items: readonly Pick<BrowseItem, 'facets'>[]): FacetValueCount[] {
  const compare = nameOrder();
  return FACET_KINDS.flatMap((kind) => {
    const counts = new Map<string, number>();
    for (const { facets } of items) {
      const value = facets[kind];
      if (value) counts.set(value, (counts.get(value) ?? 0) + 1);
    }
    return Array.from(counts, ([value, count]) => ({ kind, value, count })).sort(
      (a, b) => b.count - a.count || compare(a.value, b.value),
    );
  });
}
