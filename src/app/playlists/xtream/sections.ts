import type { CategoryType, ContentType } from '~common/portals/xtream-records';

/** The three parts of an account, as its pages are called. */
export type XtreamSection = 'live' | 'vod' | 'series';

export const XTREAM_SECTIONS: readonly XtreamSection[] = ['live', 'vod', 'series'];

/** Titles and categories have words of their own for the same three. */
const CONTENT_TYPES = { live: 'live', vod: 'movie', series: 'series' } as const;
const CATEGORY_TYPES = { live: 'live', vod: 'movies', series: 'series' } as const;

export function contentTypeOf(section: XtreamSection): ContentType {
  return CONTENT_TYPES[section];
}

export function categoryTypeOf(section: XtreamSection): CategoryType {
  return CATEGORY_TYPES[section];
}

export function sectionOf(type: ContentType | CategoryType): XtreamSection {
  return type === 'live' || type === 'series' ? type : 'vod';
}
