import { firstText, toTrimmedString } from '../text/loose-values.ts';
import { membersOf, readRating, readTexts } from './fields.ts';
import { NO_CATEGORY, toCategoryNumber } from './xtream-categories.ts';
import type { ContentType, XtreamContentRow } from './xtream-records.ts';

/**
 * A provider's channel, film or series in one form, with all its own keys. `xtream_id` is -1 for an
 * entry without a usable id. `id` is the same number until a database gives the row its own.
 */
export function toXtreamContentItem(item: unknown, type: ContentType): XtreamContentRow {
  const own = readTexts(membersOf(item));
  const { xtream_id, series_id, stream_id } = own;
  const id = Number(
    firstGiven(xtream_id, type === 'series' ? series_id : stream_id, stream_id, series_id, own['id']),
  );
  const identity = Number.isFinite(id) && id > 0 ? id : -1;
  const categories = categoriesOf(own);
  const title = firstText(own['title'], own['name'], own['stream_display_name']);
  return {
    ...own,
    id: identity,
    xtream_id: identity,
    type,
    title,
    name: firstText(own['name'], title),
    poster_url: firstText(
      own['poster_url'],
      own['stream_icon'],
      own['cover'],
      own['cover_big'],
      own['movie_image'],
      own['poster'],
    ),
    category_id: categories.main,
    ...(categories.others.length > 0 && { more_categories: categories.others }),
    added: textOrNumber(firstGiven(own['added'], own['last_modified'])),
    rating: toTrimmedString(readRating(own['rating'])),
  };
}

/** Some providers list a title once for each of its categories: notes the one of the second entry in the first. */
export function addToCategory(
  title: XtreamContentRow,
  { category_id, more_categories = [] }: XtreamContentRow,
): void {
  const own = [title.category_id, ...(title.more_categories ?? [])].map(toCategoryNumber);
  const others = [category_id, ...more_categories].map(toCategoryNumber);
  const added = others.filter((id) => id !== NO_CATEGORY && !own.includes(id));
  if (added.length > 0) title.more_categories = [...(title.more_categories ?? []), ...added];
}

/** The main one may stand only among the others. */
function categoriesOf({ category_id, category_ids }: Record<string, unknown>) {
  const ids = (Array.isArray(category_ids) ? category_ids : [])
    .map(toCategoryNumber)
    .filter((id) => id !== NO_CATEGORY);
  const isNamed = toTrimmedString(category_id) !== '';
  const main = isNamed ? textOrNumber(category_id) : (ids[0] ?? '');
  return { main, others: ids.length > 0 ? ids.filter((id) => id !== toCategoryNumber(main)) : ids };
}

/** Providers send a field they don't fill as null or as empty text. */
function firstGiven(...values: unknown[]): unknown {
  return values.find((value) => toTrimmedString(value) !== '');
}

function textOrNumber(value: unknown): string | number {
  return typeof value === 'number' ? value : toTrimmedString(value);
}
