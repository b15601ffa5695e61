import { readRating } from '~common/portals/fields';
import type { CatalogSortMode, XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { normalizeSearchText } from '~common/text/plain-text';
import { nameOrder } from '~/core/locale/formats';
import type { XtreamSection } from '~/playlists/xtream/sections';
import { channelHeading } from '~/widgets/channels/channel-heading';

// These run over whole catalogues: what is compared is read once for each title.

/** Tells the categories of a title, as the ids of their rows. Those that are hidden or not listed have none. */
export class CatalogCategories {
  private readonly listed: ReadonlySet<number>;
  private readonly idByProviderId: ReadonlyMap<number, number>;

  constructor(categories: readonly XtreamCategoryRow[]) {
    this.listed = new Set(categories.map(({ id }) => id));
    this.idByProviderId = new Map(categories.map(({ id, xtream_id }) => [xtream_id, id]));
  }

  idsOf({ category_id, more_categories }: XtreamContentRow): number[] {
    const main = Number(category_id);
    const ids = this.listed.has(main) ? [main] : [];
    for (const providerId of more_categories ?? []) {
      const id = this.idByProviderId.get(providerId);
      if (id !== undefined && !ids.includes(id)) ids.push(id);
    }
    return ids;
  }

  has(title: XtreamContentRow, categoryId: number): boolean {
    return (
      Number(title.category_id) === categoryId ||
      (title.more_categories !== undefined && this.idsOf(title).includes(categoryId))
    );
  }

  /** How many titles each category has. */
  countIn(titles: readonly XtreamContentRow[]): Map<number, number> {
    const counts = new Map<number, number>();
    const count = (id: number): void => void counts.set(id, (counts.get(id) ?? 0) + 1);
    for (const title of titles) {
      if (title.more_categories) this.idsOf(title).forEach(count);
      else count(Number(title.category_id));
    }
    for (const id of counts.keys()) if (!this.listed.has(id)) counts.delete(id);
    return counts;
  }

  /** Without those of hidden categories. */
  shownOf(titles: readonly XtreamContentRow[]): readonly XtreamContentRow[] {
    const isHidden = (title: XtreamContentRow): boolean => this.isHidden(title);
    return titles.some(isHidden) ? titles.filter((title) => !isHidden(title)) : titles;
  }

  /** A title without any category can't be hidden. */
  isHidden(title: XtreamContentRow): boolean {
    const main = Number(title.category_id);
    return main > 0 && !this.listed.has(main) && this.idsOf(title).length === 0;
  }
}

/** How many titles each of these categories has. Headings among the channels are none. */
export function countTitles(
  titles: readonly XtreamContentRow[],
  section: XtreamSection,
  categories: readonly XtreamCategoryRow[],
): ReadonlyMap<number, number> {
  const counted = section === 'live' ? titles.filter(({ title }) => channelHeading(title) === null) : titles;
  return new CatalogCategories(categories).countIn(counted);
}

/** Without those of hidden categories. */
export function shownTitles(
  titles: readonly XtreamContentRow[],
  categories: readonly XtreamCategoryRow[],
): readonly XtreamContentRow[] {
  return new CatalogCategories(categories).shownOf(titles);
}

/** Equal titles stay in their order; those without a rating come last in both orders of ratings. */
export function sortCatalogItems(
  items: readonly XtreamContentRow[],
  section: XtreamSection,
  mode: CatalogSortMode,
): XtreamContentRow[] {
  const compare = nameOrder();
  const byName = (a: number, b: number): number => compare(items[a].title, items[b].title);
  switch (mode) {
    case 'date-desc':
    case 'date-asc':
      return byDate(items, section, mode === 'date-asc');
    case 'rating-desc':
    case 'rating-asc': {
      const none = mode === 'rating-asc' ? Infinity : -Infinity;
      const ratings = Float64Array.from(items, (item) => ratingOf(item) ?? none);
      const direction = mode === 'rating-asc' ? 1 : -1;
      return inOrder(items, (a, b) =>
        ratings[a] === ratings[b] ? byName(a, b) : (ratings[a] - ratings[b]) * direction,
      );
    }
    case 'name-asc':
      return inOrder(items, byName);
    case 'name-desc':
      return inOrder(items, (a, b) => byName(b, a));
  }
}

/** The texts by which titles are found, one for each. */
export function searchTextsOf(items: readonly XtreamContentRow[]): string[] {
  return items.map(({ title }) => normalizeSearchText(title));
}

/** Radio stations stand among the channels. */
export function isRadioStation(channel: object): boolean {
  return (channel as { stream_type?: unknown }).stream_type === 'radio_streams';
}

/** Nothing for a title that nobody has rated, which many servers write as 0. */
export function ratingOf(item: XtreamContentRow): number | null {
  const { info } = item as { info?: { rating_imdb?: unknown; rating?: unknown } | null };
  for (const value of [item.rating_imdb, info?.rating_imdb, item.rating, info?.rating]) {
    const rating = readRating(value);
    if (rating !== null) return rating;
  }
  return null;
}

function dateOf({ last_modified, added }: XtreamContentRow, section: XtreamSection): number {
  return Number.parseInt(String((section === 'series' && last_modified) || added), 10) || 0;
}

/**
 * The order in which every list opens. One number says date and place of a title, and numbers alone are sorted in a
 * fraction of the time that a function takes which compares them.
 */
function byDate(
  items: readonly XtreamContentRow[],
  section: XtreamSection,
  isAscending: boolean,
): XtreamContentRow[] {
  const { length } = items;
  const dates = new Float64Array(length);
  let least = Infinity;
  let greatest = -Infinity;
  for (let place = 0; place < length; place++) {
    const date = (dates[place] = dateOf(items[place], section) * (isAscending ? 1 : -1));
    if (date < least) least = date;
    if (date > greatest) greatest = date;
  }
  // Some servers write dates with so many digits that no place fits beside them.
  if ((greatest - least + 1) * length > Number.MAX_SAFE_INTEGER)
    return inOrder(items, (a, b) => dates[a] - dates[b]);
  for (let place = 0; place < length; place++) dates[place] = (dates[place] - least) * length + place;
  dates.sort();
  const sorted = new Array<XtreamContentRow>(length);
  for (let place = 0; place < length; place++) sorted[place] = items[dates[place] % length];
  return sorted;
}

/** Compares places in the list. */
function inOrder<Item>(items: readonly Item[], compare: (a: number, b: number) => number): Item[] {
  const places = Uint32Array.from(items.keys()).sort((a, b) => compare(a, b) || a - b);
  return Array.from(places, (place) => items[place]);
}
