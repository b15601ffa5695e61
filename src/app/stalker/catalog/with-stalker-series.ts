/*
 * Loads the seasons of the selected series, and the episodes of one season on request. A computed
 * value decides whether the item needs a season list and under which id, and the resource loads
 * when that value changes. One resource serves both the series section and series filed among
 * films. Lists are read page by page through askPortal and then sorted by number.
 */
import { computed, inject, resource, type Signal } from '@angular/core';
import { signalStoreFeature, type, withComputed, withMethods, withProps } from '@ngrx/signals';
import { readEpisodeNumbers, readFlag, readNumber } from '~common/portals/fields';
import { leadingIdPart, toTrimmedString } from '~common/text/loose-values';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { DataService } from '~/core/data/data.service';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import type { StalkerRow } from '../items/stalker-catalog-items';
import type { StalkerCatalogItem, StalkerSeason } from '../items/stalker-records';
import type { StalkerContentType } from '../protocol/stalker-request';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import { StalkerListing } from './stalker-listing';

interface OpenSeries {
  state: {
    currentPlaylist: PlaylistMeta | undefined;
    selectedContentType: StalkerContentType;
    selectedItem: StalkerCatalogItem | undefined;
  };
  props: { portalKey: Signal<string | undefined> };
  methods: { askPortal(params: Record<string, string>, options?: StalkerRequestOptions): Promise<unknown> };
}

/** The seasons of the series that is open, and the episodes of those that have lists of their own. */
export function withStalkerSeries() {
  return signalStoreFeature(
    {
      state: type<OpenSeries['state']>(),
      props: type<OpenSeries['props']>(),
      methods: type<OpenSeries['methods']>(),
    },
    withProps((store) => {
      /** Portals give these lists in pages too. */
      const readList = (
        params: Record<string, string>,
        options?: StalkerRequestOptions,
      ): Promise<readonly StalkerRow[]> => {
        // The page stands last, so params can't replace it, while they could replace the action.
        const ask = (page: number) =>
          store.askPortal({ action: 'get_ordered_list', ...params, p: String(page) }, options);
        return new StalkerListing(ask, (row) => row).readAll();
      };
      // The loader doesn't use portal, but its change makes the resource load again. Comparing by
      // content matters because the selected item is replaced by a copy once metadata arrives;
      // without it the same seasons would be loaded twice.
      const series = computed(
        () => {
          // In the films section an item needs seasons only if it is flagged as a series and
          // carries no episode numbers itself. Such an item with id 42 gives kind 'vod' and id
          // '42'. Undefined keeps the loader from running.
          const item = store.selectedItem();
          const kind = store.selectedContentType();
          const portal = store.portalKey();
          const isLoose = kind === 'series' || (kind === 'vod' && readFlag(item?.is_series));
          const hasEpisodes = readEpisodeNumbers(item?.['series']).length > 0;
          const id = kind === 'series' ? leadingIdPart(item?.id) : toTrimmedString(item?.id);
          return portal && isLoose && id !== '' && (kind === 'series' || !hasEpisodes)
            ? { portal, kind, id }
            : undefined;
        },
        { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
      );
      const seasons = resource({
        params: series,
        loader: async ({ params: { kind, id } }): Promise<StalkerSeason[]> => {
          const rows = await readList({ type: kind, movie_id: id });
          // Sorted by the first number in the name, so 'Season 10' comes after 'Season 2'. Without
          // digits exec returns null, which Number turns into 0, so that row comes first.
          if (kind === 'series')
            return inOrder(rows, ({ name }) => Number(/\d+/.exec(toTrimmedString(name))));
          // Only rows flagged as seasons stay here; one without a readable number counts as 0.
          const listed = rows.filter(({ is_season }) => readFlag(is_season));
          return inOrder(listed, ({ season_number }) => readNumber(season_number) ?? 0);
        },
      });
      return { _readList: readList, _seasons: seasons };
    }),
    withComputed((store) => {
      // The check of the section keeps seasons of one kind from appearing under the other.
      // hasValue comes first because value() can throw after a failed load.
      const of = (kind: StalkerContentType) => () =>
        store.selectedContentType() === kind && store._seasons.hasValue() ? store._seasons.value() : [];
      const isLoading = (kind: StalkerContentType) => () =>
        store.selectedContentType() === kind && store._seasons.isLoading();
      return {
        /** Each with the numbers of its episodes. */
        getSerialSeasonsResource: computed(of('series')),
        isSerialSeasonsLoading: computed(isLoading('series')),
        /** Of a series that the portal files among its films. */
        getVodSeriesSeasonsResource: computed(of('vod')),
        isVodSeriesSeasonsLoading: computed(isLoading('vod')),
        seasonsError: computed((): unknown => store._seasons.error() ?? null),
      };
    }),
    withMethods((store, data = inject(DataService)) => ({
      async reloadSeasons(): Promise<void> {
        // Awaited, so the reload starts after the reset; if that rejects, nothing is reloaded.
        await requestConnectivityGuardReset(data, store.currentPlaylist()?.portalUrl);
        store._seasons.reload();
      },
      /** Rejects when no episode is recognised in what the portal answers. */
      async fetchVodSeriesEpisodes(
        videoId: string,
        seasonId: string,
        options?: StalkerRequestOptions,
      ): Promise<readonly StalkerRow[]> {
        const params = { type: 'vod', movie_id: videoId, season_id: seasonId };
        const rows = await store._readList(params, options);
        const episodes = rows.filter(({ is_episode }) => readFlag(is_episode));
        // No rows at all is a valid answer and gives an empty list. In a mixed answer, rows not
        // flagged as episodes are dropped without an error.
        if (rows.length > 0 && episodes.length === 0) {
          throw new Error('Stalker season answered without recognizable episodes');
        }
        return inOrder(episodes, ({ series_number }) => readNumber(series_number) ?? 0);
      },
    })),
  );
}

/** Rows with equal numbers stay in the portal's order. */
function inOrder<Row extends StalkerRow>(rows: readonly Row[], numberOf: (row: Row) => number): Row[] {
  // Sorts a copy, since the input is readonly. numberOf must not return NaN, which would make the
  // order unreliable; the callers fall back to 0.
  return [...rows].sort((a, b) => numberOf(a) - numberOf(b));
}
