/*
 * Turns recommendations for a film or series into links to titles that can be played. They are
 * matched against the open source first and other portals second, and the result joins both
 * without repeating a name. If the section has not been opened and titles cannot be found across
 * sources, a resource fetches the section's titles for the matching. It has to be called in an
 * injection context.
 */
import { computed, inject, resource, type Signal } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { normalizeTitle } from '~common/text/title-forms';
import type { TmdbRecommendation } from '~common/title-metadata';
import { hasSameContent } from '~/core/same-content';
import { findInCatalogue } from '~/library/matching/title-match-index';
import { TitleMatchService } from '~/library/matching/title-match.service';
import { sectionOf, type XtreamSection } from '~/playlists/xtream/sections';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { createSimilarInPortals } from '~/portal/details/similar-in-portals';
import type { SimilarTitle } from '~/portal/details/similar-titles.component';
import { shownTitles } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';

/**
 * Limits the open source's own titles; those of other portals are added beyond it.
 */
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
  // Without recommendations there is nothing to match, so the section is not fetched for them.
  const unopened = createUnopenedList(section, () => recommendations().length > 0);
  const own = computed((): SimilarTitle[] => {
    const playlistId = store.playlistId();
    if (!playlistId || recommendations().length === 0) return [];
    const shown = shownTitles(store.getContentByType()(section), store.getCategoriesByType()(section));
    // Until the separately fetched list is there, the shown titles of the store serve. The page's
    // own title is removed before the cut, so it does not take one of the twelve places. Each
    // result carries the recommended title, not the catalogue's spelling, and the join below
    // compares by it.
    return findInCatalogue(recommendations(), unopened() ?? shown)
      .filter(({ item }) => item.xtream_id !== xtreamId())
      .slice(0, MOST_TITLES)
      .map(({ sought: { title, posterUrl }, item }) => ({
        title,
        posterUrl: posterUrl || item.poster_url,
        link: ['/workspace/xtreams', playlistId, section, `${item.category_id}`, item.xtream_id],
      }));
  });
  // With content in the store the open source is excluded here, as own already covers it.
  const others = createSimilarInPortals({
    type,
    recommendations,
    // Over a collection the source's own catalogue is not open.
    excludePlaylistId: () =>
      (store.getContentByType()(section).length > 0 ? store.playlistId() : null) ?? undefined,
  });
  // Names are compared in their normalised exact form. If the open source has a recommended title,
  // the same one from another portal is left out, and the own entry stands first.
  return computed(() => {
    const titles = new Set(own().map(({ title }) => normalizeTitle(title).exact));
    return [...own(), ...others().filter(({ title }) => !titles.has(normalizeTitle(title).exact))];
  });
}

/**
 * The titles of a section that no page has opened, as over a collection. Only the web version needs them: the desktop
 * database finds titles in any source.
 */
function createUnopenedList(
  section: XtreamSection,
  isWanted: () => boolean,
): Signal<readonly XtreamContentRow[] | undefined> {
  const store = inject(XtreamStore);
  const dataSource = inject(XtreamDataSource);
  const canFindAnywhere = inject(TitleMatchService).isAvailable;
  const list = resource({
    // Undefined keeps the resource idle, so all the conditions must hold before anything is
    // fetched. Once the section starts to load in the store, its state is no longer 'idle'; the
    // params turn undefined, the list is dropped, and own goes over to the store's titles.
    params: () => {
      const isOpened = store.contentLoadStateByType()[section] !== 'idle';
      const [playlistId, credentials] = [store.playlistId(), store.credentials()];
      return playlistId && credentials && !canFindAnywhere && !isOpened && isWanted()
        ? { playlistId, credentials }
        : undefined;
    },
    loader: async ({ params: { playlistId, credentials } }) => {
      // Imports only a section that has not been imported yet. The content is read afterwards in
      // both cases, so it comes from the data source either way.
      if (!(await dataSource.isImported(playlistId, section)))
        await dataSource.importSection(playlistId, credentials, section);
      return dataSource.getContent(playlistId, section);
    },
  });
  // A failed fetch reads as undefined too, so own falls back on the shown titles instead of
  // failing with it.
  return computed(() => (list.hasValue() ? list.value() : undefined));
}
