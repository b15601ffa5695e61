/*
 * Answers whether the open Xtream source has a sought film or series, with a link to its page or
 * null. The factory injects the store, and the object it returns reads the lists from it through
 * signals.
 */
import { computed, inject, type Provider } from '@angular/core';
import { buildXtreamItemLink } from '~/library/links/source-links';
import { indexCatalogue } from '~/library/matching/title-match-index';
import { PORTAL_TITLES, type PortalTitles, type SoughtTitle } from '~/portal/discover/title-matches';
import { shownTitles } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';

/** Finds titles of the metadata service in the open Xtream source. */
export function provideXtreamTitles(): Provider {
  return { provide: PORTAL_TITLES, useFactory: createXtreamTitles };
}

function createXtreamTitles(): PortalTitles {
  const store = inject(XtreamStore);
  return {
    root: computed(() => ['/workspace', 'xtreams', store.playlistId() ?? '']),
    isLoading: computed(() => {
      const { vod, series } = store.contentLoadStateByType();
      // A failed list counts as finished: `ready` and `error` together give false, while one
      // `idle` list gives true.
      return [vod, series].some((state) => state === 'idle' || state === 'loading');
    }),
    finderOf(titles) {
      const indexOf = (section: 'vod' | 'series') =>
        indexCatalogue(
          titles,
          shownTitles(store.getContentByType()(section), store.getCategoriesByType()(section)),
        );
      // Both indexes are built once per `finderOf` call, so a finder keeps to the lists of that
      // moment.
      const indexes = { movie: indexOf('vod'), tv: indexOf('series') };
      const playlistId = store.playlistId() ?? '';
      return (title: SoughtTitle) => {
        // Only the first match counts.
        const [found] = indexes[title.mediaType].find(title);
        if (!found) return null;
        const { type, category_id, xtream_id } = found;
        return buildXtreamItemLink({ playlistId, type, categoryId: category_id, itemId: xtream_id }).link;
      };
    },
  };
}
