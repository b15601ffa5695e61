import { computed, inject } from '@angular/core';
import { patchState, signalStoreFeature, type, withComputed, withMethods, withState } from '@ngrx/signals';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { toTrimmedString } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';
import { createLogger } from '~/core/logging/logger';
import { isSeriesItem } from '~/core/portals/portal-items';
import { mergeTmdbPortalDetails } from '~/library/metadata/merge-title-details';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { stalkerIdString } from '../items/stalker-ids';
import type { StalkerCatalogItem, StalkerChannel } from '../items/stalker-records';
import type { StalkerContentType } from '../protocol/stalker-request';

interface SelectionState {
  selectedContentType: StalkerContentType;
  /** Null while the user has chosen none, `*` for all. Undefined asks the portal for nothing, not even for categories. */
  selectedCategoryId: string | null | undefined;
  searchPhrase: string;
  /** The film or series whose page is shown. */
  selectedItem: StalkerCatalogItem | undefined;
  /** The channel or station that plays. */
  selectedChannel: StalkerChannel | undefined;
}

const NOTHING_SELECTED: SelectionState = {
  selectedContentType: 'vod',
  selectedCategoryId: undefined,
  searchPhrase: '',
  selectedItem: undefined,
  selectedChannel: undefined,
};

/** What the user has chosen of the portal. */
export function withStalkerSelection() {
  return signalStoreFeature(
    { state: type<{ currentPlaylist: PlaylistMeta | undefined }>() },
    withState(NOTHING_SELECTED),
    withComputed(({ selectedChannel }) => ({
      /** Empty while no channel is chosen. */
      selectedItvId: computed(() => stalkerIdString(selectedChannel()?.id)),
    })),
    withMethods((store) => {
      const metadata = inject(TmdbEnrichmentService);
      const logger = createLogger('withStalkerSelection');

      /** Adds what the metadata service knows, as long as the title is still open. */
      const enrich = async (item: StalkerCatalogItem): Promise<void> => {
        const { name: title, o_name: originalTitle, releasedate } = item.info;
        if (!metadata.isEnabled() || !title) return;
        const kind = store.selectedContentType() === 'series' || isSeriesItem(item) ? 'tv' : 'movie';
        const query = { title, originalTitle, year: yearFromReleaseOrTitle(releasedate, title) };
        const details = await (kind === 'tv' ? metadata.enrichTv(query) : metadata.enrichMovie(query));
        const open = store.selectedItem();
        if (!details || !open || open.id !== item.id || (item.id === '' && open !== item)) return;
        try {
          const info = mergeTmdbPortalDetails(open.info, details, kind);
          patchState(store, { selectedItem: { ...open, info } });
        } catch (error) {
          logger.error('[TMDB] Stalker merge failed:', error);
        }
      };

      return {
        /** Both in one step, so that nothing is asked for a category of another section. */
        selectSection(selectedContentType: StalkerContentType, categoryId: string | number | null): void {
          const selectedCategoryId = categoryId === null ? null : toTrimmedString(categoryId);
          patchState(store, { selectedContentType, selectedCategoryId });
        },
        setSelectedContentType(selectedContentType: StalkerContentType): void {
          patchState(store, { selectedContentType });
        },
        setSelectedCategory(categoryId: string | number | null): void {
          patchState(store, { selectedCategoryId: categoryId === null ? null : toTrimmedString(categoryId) });
        },
        /** For live channels the page searches itself; everything else is searched by the portal. */
        setSearchPhrase(searchPhrase: string): void {
          patchState(store, { searchPhrase });
        },
        setSelectedItem(selectedItem: StalkerCatalogItem | undefined): void {
          patchState(store, { selectedItem });
          if (selectedItem) void enrich(selectedItem);
        },
        clearSelectedItem(): void {
          patchState(store, { selectedItem: undefined });
        },
        resetSelection(): void {
          patchState(store, NOTHING_SELECTED);
        },
        setSelectedChannel(selectedChannel: StalkerChannel | undefined): void {
          patchState(store, { selectedChannel });
        },
      };
    }),
  );
}
