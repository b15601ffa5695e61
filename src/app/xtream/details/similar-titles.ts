import { computed, inject, type Signal } from '@angular/core';
import { normalizeTitle } from '~common/text/title-forms';
import type { TmdbRecommendation } from '~common/title-metadata';
import { hasSameContent } from '~/core/same-content';
import { findInCatalogue } from '~/library/matching/title-match-index';
import { sectionOf } from '~/playlists/xtream/sections';
import { createSimilarInPortals } from '~/portal/details/similar-in-portals';
import type { SimilarTitle } from '~/portal/details/similar-titles.component';
import { shownTitles } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';

const MOST_TITLES = 12;

/** Titles like the one on the page: those of its own source, then what only others have. */
export function createSimilarTitles({
  type,
  xtreamId,
  recommendations: recommended,
}: {
  type: 'movie' | 'series';
  xtreamId: Signal<number>;
  recommendations: () => readonly TmdbRecommendation[] | undefined;
}): Signal<SimilarTitle[]> {
  const store = inject(XtreamStore);
  const section = sectionOf(type);
  // The details change more often than these.
  const recommendations = computed(() => recommended() ?? [], { equal: hasSameContent });
  const own = computed((): SimilarTitle[] => {
    const playlistId = store.playlistId();
    if (!playlistId || recommendations().length === 0) return [];
    const shown = shownTitles(store.getContentByType()(section), store.getCategoriesByType()(section));
    return findInCatalogue(recommendations(), shown)
      .filter(({ item }) => item.xtream_id !== xtreamId())
      .slice(0, MOST_TITLES)
      .map(({ sought: { title, posterUrl }, item }) => ({
        title,
        posterUrl: posterUrl || item.poster_url,
        link: ['/workspace/xtreams', playlistId, section, `${item.category_id}`, item.xtream_id],
      }));
  });
  const others = createSimilarInPortals({
    type,
    recommendations,
    // Over a collection the source's own catalogue is not loaded.
    excludePlaylistId: () =>
      (store.getContentByType()(section).length > 0 ? store.playlistId() : null) ?? undefined,
  });
  return computed(() => {
    const titles = new Set(own().map(({ title }) => normalizeTitle(title).exact));
    return [...own(), ...others().filter(({ title }) => !titles.has(normalizeTitle(title).exact))];
  });
}
