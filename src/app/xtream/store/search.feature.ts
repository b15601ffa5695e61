/*
 * Searches the titles of the open source and keeps what was found, next to the term and the type
 * filters of the search form. The query comes from the caller and not from that term or those
 * filters, so changing them starts no search by itself. The last query is remembered beside the
 * state for a repeat. One tracker covers searches, clearing and resetting, so that a late answer
 * cannot bring old results back.
 */
import { inject, type Signal } from '@angular/core';
import { patchState, signalStoreFeature, type, withMethods, withState } from '@ngrx/signals';
import type { ContentType, XtreamContentRow } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { measurePhase, PERFORMANCE_PHASES } from '~/core/logging/performance-phase';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';

export interface XtreamSearchQuery {
  term: string;
  types: ContentType[];
  /** Leaves out what is in hidden categories. */
  excludeHidden?: boolean;
}

interface SearchState {
  /** As the header's field has it; what is searched for is in the query. */
  searchTerm: string;
  searchFilters: Record<ContentType, boolean>;
  searchResults: readonly XtreamContentRow[];
  isSearching: boolean;
}

const NO_SEARCH: SearchState = {
  searchTerm: '',
  searchFilters: { live: true, movie: true, series: true },
  searchResults: [],
  isSearching: false,
};

/** The search in the open source. */
export function withSearch() {
  return signalStoreFeature(
    { props: type<{ playlistId: Signal<string | null> }>() },
    withState(NO_SEARCH),
    withMethods((store) => {
      const dataSource = inject(XtreamDataSource);
      const logger = createLogger('withSearch');
      const searches = createLatestRequestTracker();
      // Null when there is nothing to repeat: before the first search, after one with a blank term
      // or no source, and after clearing.
      let lastQuery: XtreamSearchQuery | null = null;

      // An error gives an empty list, so that searchContent still runs to its end and turns
      // isSearching off.
      async function ask(playlistId: string, { term, types, excludeHidden = false }: XtreamSearchQuery) {
        try {
          return await dataSource.searchContent(playlistId, term, types, excludeHidden);
        } catch (error) {
          logger.error('Error searching content', error);
          return [];
        }
      }

      /** Shows what is found unless another search has begun meanwhile. Never rejects. */
      async function searchContent(query: XtreamSearchQuery): Promise<void> {
        // Started before the check for a blank term, so that emptying the field also outdates a
        // search that is running.
        const search = searches.start();
        const playlistId = store.playlistId();
        // A term of blanks alone counts as none, but otherwise the term goes on untrimmed.
        lastQuery = playlistId && query.term.trim() ? query : null;
        if (!playlistId || !lastQuery) {
          patchState(store, { searchResults: [], isSearching: false });
          return;
        }
        // Only the flag changes here; the earlier results stay until the new ones replace them
        // together with it.
        patchState(store, { isSearching: true });
        const searchResults = await ask(playlistId, lastQuery);
        // The flag is left alone too: a newer search will turn it off, and a clear has already
        // done so.
        if (!searches.isLatest(search)) return;
        measurePhase(
          PERFORMANCE_PHASES.XTREAM_SEARCH_RESULTS,
          () => patchState(store, { searchResults, isSearching: false }),
          () => searchResults.length,
        );
      }

      return {
        searchContent,
        /** The last search once more, after a change of locks or hidden categories. */
        async refreshSearchResults(): Promise<void> {
          // searchContent reads the playlist id anew, so the query runs in whichever source is
          // open now.
          if (lastQuery) await searchContent(lastQuery);
        },
        clearSearchResults(): void {
          searches.start();
          lastQuery = null;
          patchState(store, { searchResults: [], isSearching: false });
        },
        setSearchTerm(searchTerm: string): void {
          patchState(store, { searchTerm });
        },
        updateSearchFilter(type: ContentType, isOn: boolean): void {
          // A new object is needed, since a signal does not report a change inside the same one.
          patchState(store, ({ searchFilters }) => ({ searchFilters: { ...searchFilters, [type]: isOn } }));
        },
        resetSearchResults(): void {
          searches.start();
          lastQuery = null;
          patchState(store, NO_SEARCH);
        },
      };
    }),
  );
}
