/*
 * Watches a title and its details and hands the store a patch whenever the two yield something
 * new. It has to be called in an injection context, since it injects the store and registers an
 * effect.
 */
import { computed, effect, inject, type Signal, untracked } from '@angular/core';
import type { XtreamSeriesDetails, XtreamVodDetails } from '~common/portals/xtream-answers';
import { firstText } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';
import type { TmdbMetadataPatch } from '~common/title-metadata';
import { normalizeTmdbMetadataPatch } from '~/core/portals/xtream-details';
import { hasSameContent } from '~/core/same-content';
import type { XtreamTitleKey } from '../store/favorites.feature';
import { XtreamStore } from '../store/xtream.store';

type Info = Partial<XtreamVodDetails & Pick<XtreamSeriesDetails, 'releaseDate'>>;

/** Gives the title's entry in the catalogue what its page has learned, so that cards can show it. */
export function watchXtreamMetadataBackfill(
  title: Signal<XtreamTitleKey | null>,
  info: Signal<Info | null | undefined>,
): void {
  const store = inject(XtreamStore);
  // Compared by content, so details that arrive again as a new object with the same facts do not
  // cause a second write.
  const learned = computed(() => ({ title: title(), patch: metadataPatchOf(info()) }), {
    equal: hasSameContent,
  });
  effect(() => {
    const { title, patch } = learned();
    // Signals that the store reads while writing must not become dependencies of this effect, or
    // its own write could start it again.
    if (title && patch) untracked(() => void store.backfillContentMetadata(title, patch));
  });
}

/**
 * Null for missing details tells the effect that there is nothing to store.
 */
function metadataPatchOf(info: Info | null | undefined): TmdbMetadataPatch | null {
  if (!info) return null;
  // Years of the metadata service may be those of another country.
  const released = info.tmdb_supplied_release_date ? null : firstText(info.releasedate, info.releaseDate);
  return normalizeTmdbMetadataPatch({
    isChecked: info.tmdb_checked,
    backdropUrl: info.backdrop_path?.[0],
    tmdbId: Number(info.tmdb_id),
    releaseYear: yearFromReleaseOrTitle(released),
    originalTitle: firstText(info.o_name),
  });
}
