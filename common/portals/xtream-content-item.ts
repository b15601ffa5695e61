import { toTrimmedString } from '../text/loose-values.ts';
import type { ContentType, XtreamContentRow } from './xtream-records.ts';

/**
 * A provider's channel, film or series in one form, with all its own keys. `xtream_id` is -1 for an
 * entry without a usable id. `id` is the same number until a database gives the row its own.
 */
export function toXtreamContentItem(item: unknown, type: ContentType): XtreamContentRow {
  const own = (typeof item === 'object' && item !== null ? item : {}) as Record<string, unknown>;
  const { xtream_id, series_id, stream_id } = own;
  const id = Number(
    firstGiven(xtream_id, type === 'series' ? series_id : stream_id, stream_id, series_id, own['id']),
  );
  const identity = Number.isFinite(id) && id > 0 ? id : -1;
  const title = textOf(firstGiven(own['title'], own['name'], own['stream_display_name']));
  return {
    ...own,
    id: identity,
    xtream_id: identity,
    type,
    title,
    name: textOf(firstGiven(own['name'], title)),
    poster_url: textOf(
      firstGiven(
        own['poster_url'],
        own['stream_icon'],
        own['cover'],
        own['cover_big'],
        own['movie_image'],
        own['poster'],
      ),
    ),
    category_id: textOrNumber(own['category_id']),
    added: textOrNumber(firstGiven(own['added'], own['last_modified'])),
    rating: textOf(own['rating']),
  };
}

/** Providers send a field they don't fill as null or as empty text. */
function firstGiven(...values: unknown[]): unknown {
  return values.find((value) => toTrimmedString(value) !== '');
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : toTrimmedString(value);
}

function textOrNumber(value: unknown): string | number {
  return typeof value === 'number' ? value : textOf(value);
}
