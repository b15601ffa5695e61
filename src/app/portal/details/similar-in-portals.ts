import { computed, inject, resource, type Signal } from '@angular/core';
import type { TitleMatch } from '~common/portals/xtream-records';
import type { TmdbRecommendation } from '~common/title-metadata';
import { hasSameContent } from '~/core/same-content';
import { CrossPortalSimilarService } from '~/library/matching/cross-portal-similar.service';
import type { SimilarTitle } from './similar-titles.component';

/**
 * The recommended titles that other Xtream sources have, without those that the parental lock withholds. They are
 * looked up once for each list, however often the details around it change.
 */
export function createSimilarInPortals({
  type,
  recommendations,
  excludePlaylistId,
}: {
  type: TitleMatch['type'];
  recommendations: () => readonly TmdbRecommendation[] | undefined;
  excludePlaylistId?: () => string | undefined;
}): Signal<SimilarTitle[]> {
  const service = inject(CrossPortalSimilarService);
  const question = computed(
    () => {
      const titles = recommendations();
      return titles?.length && service.isAvailable
        ? { titles, excludePlaylistId: excludePlaylistId?.() }
        : undefined;
    },
    { equal: hasSameContent },
  );
  const found = resource({
    params: question,
    loader: ({ params }) =>
      service.matchRecommendations(params.titles, type, { excludePlaylistId: params.excludePlaylistId }),
  });
  return computed(() =>
    service.visible(found.hasValue() ? found.value() : []).map((item) => ({
      title: item.title,
      posterUrl: item.posterUrl,
      sourceName: item.match.playlistName,
      link: service.buildLink(item),
    })),
  );
}
