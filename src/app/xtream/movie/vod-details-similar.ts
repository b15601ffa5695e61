/*
 * Builds the row of related films from the recommendations in the details of the current one.
 * These are matched against the films of the same source first, then against other portals, and
 * the two lists are joined without repeating a title. Each stage is a computed signal, so the row
 * follows the film, the catalogue and the hidden categories.
 */
import { computed, inject, type Signal } from '@angular/core';
import { normalizeTitle } from '~common/text/title-forms';
import { hasSameContent } from '~/core/same-content';
import { matchRecommendationsToStreams } from '~/library/matching/title-match-index';
import { createSimilarInPortals } from '~/portal/details/similar-in-portals';
import type { SimilarTitle } from '~/portal/details/similar-titles.component';
import { CatalogCategories } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';
import type { XtreamMovie } from './xtream-movie';

/** Films like the one on the page: those of its own source, then what only others have. */
export function createSimilarMovies(movie: XtreamMovie): Signal<SimilarTitle[]> {
  const store = inject(XtreamStore);
  // The details change more often than these.
  const recommendations = computed(() => movie.info()?.tmdb_recommendations ?? [], { equal: hasSameContent });
  const own = computed((): SimilarTitle[] => {
    const key = movie.key();
    if (!key || recommendations().length === 0) return [];
    const categories = new CatalogCategories(store.vodCategories());
    // Filtered before matching, so that a film from a hidden category can't turn up as a
    // recommendation.
    const shown = store.vodStreams().filter((film) => !categories.isHidden(film));
    const found = matchRecommendationsToStreams(recommendations(), shown, { excludeId: key.xtreamId });
    return found.map(({ id, categoryId, title, posterUrl }) => ({
      title,
      posterUrl,
      link: ['/workspace/xtreams', key.playlistId, 'vod', categoryId, id],
    }));
  });
  const others = createSimilarInPortals({
    type: 'movie',
    recommendations,
    excludePlaylistId: () => movie.key()?.playlistId,
  });
  return computed(() => {
    // Compares normalised titles, so a film that its own source has is not offered again from
    // another one.
    const titles = new Set(own().map(({ title }) => normalizeTitle(title).exact));
    return [...own(), ...others().filter(({ title }) => !titles.has(normalizeTitle(title).exact))];
  });
}
