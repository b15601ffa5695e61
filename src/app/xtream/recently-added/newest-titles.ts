import type { XtreamContentRow } from '~common/portals/xtream-records';
import { normalizeTimestampMs } from '~common/timestamps';

export interface DatedTitle {
  title: XtreamContentRow;
  /** Epoch milliseconds. */
  date: number;
}

const MOST_TITLES = 30;

/** Newest first; titles without a usable date are left out. Series count by their last change. */
export function newestTitles(titles: readonly XtreamContentRow[], now = Date.now()): DatedTitle[] {
  const newest: DatedTitle[] = [];
  // A catalogue may have 100,000 titles: only those that get into the list are put in order.
  for (const title of titles) {
    const { type, added, last_modified } = title;
    const [first, second] = type === 'series' ? [last_modified, added] : [added, last_modified];
    const date = normalizeTimestampMs(first, now) || normalizeTimestampMs(second, now);
    if (date <= (newest[MOST_TITLES - 1]?.date ?? 0)) continue;
    const place = newest.findIndex((other) => other.date < date);
    newest.splice(place < 0 ? newest.length : place, 0, { title, date });
    newest.length = Math.min(newest.length, MOST_TITLES);
  }
  return newest;
}
