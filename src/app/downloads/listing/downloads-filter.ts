/*
 * Defines the choices of the downloads page and builds the categories that offer them. A value
 * from outside is first narrowed to a known choice; the categories then join the counts of
 * downloads with those of recordings, which are kept apart until here.
 */
import type { CollectionCategory } from '~/navigation/collection-categories.service';
import type { DownloadsPageModel } from './downloads-page-model';

export type DownloadsFilter = 'all' | 'movie' | 'series' | 'in-progress' | 'recording';

/**
 * Leaves out "all", which the fallback yields anyway. Typed as unknown so that `includes` takes
 * any value.
 */
const FILTERS: readonly unknown[] = ['movie', 'series', 'in-progress', 'recording'];

/** Of an address or a side panel; anything unknown shows all. */
export const normalizeDownloadsFilter = (value: unknown): DownloadsFilter =>
  FILTERS.includes(value) ? (value as DownloadsFilter) : 'all';

const DOWNLOADS_FILTER_LABELS: Record<DownloadsFilter, string> = {
  all: 'DOWNLOADS.FILTER.ALL',
  movie: 'DOWNLOADS.FILTER.MOVIES',
  series: 'DOWNLOADS.FILTER.SERIES',
  'in-progress': 'DOWNLOADS.FILTER.IN_PROGRESS',
  recording: 'DOWNLOADS.FILTER.RECORDINGS',
};

/** `recordings`: how many there are, and how many run; absent where there can't be any. */
export function buildDownloadCategories(
  counts: DownloadsPageModel['counts'],
  recordings: { count: number; running: number } | undefined,
  translate: (key: string) => string,
): CollectionCategory[] {
  const { count, running } = recordings ?? { count: 0, running: 0 };
  // With 5 downloads, 1 of them in progress, and 3 recordings, 1 of them running, "all" shows 8
  // and "in-progress" 2. The order of these keys is the order of the categories.
  const counted: Record<DownloadsFilter, number> = {
    all: counts.all + count,
    movie: counts.movie,
    series: counts.series,
    'in-progress': counts.inProgress + running,
    recording: count,
  };
  return (Object.keys(counted) as DownloadsFilter[])
    .filter((filter) => filter !== 'recording' || recordings)
    .map((filter) => ({
      category_id: filter,
      category_name: translate(DOWNLOADS_FILTER_LABELS[filter]),
      count: counted[filter],
    }));
}
