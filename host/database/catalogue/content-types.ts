import type { CategoryType, ContentType } from '../../../common/portals/xtream-records.ts';

/** Categories are stored under the type of their content. */
export const CONTENT_TYPES = {
  live: 'live',
  movies: 'movie',
  series: 'series',
} as const satisfies Record<CategoryType, ContentType>;
