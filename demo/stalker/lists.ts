/*
 * Answers the request for an ordered list with one page of rows. `rowsFor` picks the source by
 * type, category, search and item, and wraps it as `Rows`, which knows its length before rows are
 * made. `listPage` cuts the page out of it, sends its rows through `changeRow`, and hands page and
 * cutter to `changePage`, which may cut differently. The catalogue is only read here.
 */
import type { Catalogue } from '../catalogue/catalogue.ts';
import type { Shelf } from '../catalogue/shelf.ts';
import { changePage, changeRow } from './habits.ts';
import type { Habits } from './habits.ts';
import {
  EPISODES_AS_FILMS,
  SERIES_AS_FILMS,
  SERIES_ID,
  channelRow,
  episodesAsFilm,
  fileRows,
  filmRow,
  partsOfSeries,
  radioRow,
  seasonRows,
  seriesAsFilm,
  seriesRow,
} from './rows.ts';

export const PAGE = 14;

/** Rows that can be counted, and read from any place on without making the ones before. */
interface Rows {
  readonly count: number;
  /**
   * `from` is included and `to` is not; `to` may lie past the end. `joined` calls this as a bare
   * function, so an implementation must not use `this`.
   */
  items(from: number, to: number): Iterable<unknown>;
}

const listOf = (items: readonly unknown[]): Rows => ({
  count: items.length,
  items: (from, to) => items.slice(from, to),
});

function joined(...lists: Rows[]): Rows {
  return {
    count: lists.reduce((sum, { count }) => sum + count, 0),
    *items(from, to) {
      let before = 0;
      for (const { count, items } of lists) {
        // Places are counted anew for each list. With lists of 10 and 20 rows, 14 to 28 asks the
        // first for nothing and the second for 4 to 18. Without the 0 as lower bound a `slice`
        // would count from its end.
        yield* items(Math.max(0, from - before), Math.max(0, to - before));
        before += count;
      }
    },
  };
}

function* mapped<T>(items: Iterable<T>, make: (item: T) => unknown): Iterable<unknown> {
  for (const item of items) yield make(item);
}

/** The rows of a category, or of all; a search has to look at every name. */
function shelfRows<T extends { name: string }>(
  shelf: Shelf<T>,
  make: (item: T) => unknown,
  category: number | undefined,
  search: string | null,
): Rows {
  // An empty search counts as none. The matches are collected at once, because their number has to
  // be known for `total_items`.
  if (search) {
    const found = [...shelf.items(category)].filter(({ name }) =>
      name.toLowerCase().includes(search.toLowerCase()),
    );
    return listOf(found.map(make));
  }
  // Only the rows between `from` and `to` are made, however long the shelf is.
  return { count: shelf.count(category), items: (from, to) => mapped(shelf.items(category, from, to), make) };
}

function rowsFor(
  { channels, radio, films, series }: Catalogue,
  query: URLSearchParams,
  origin: string,
  habits: Habits,
): Rows {
  const search = query.get('search');
  if (habits.includes('no-all-genre') && query.get('genre') === '*') return listOf([]);
  // `*`, 0 and nothing choose everything.
  const category = Number(query.get('category') ?? query.get('genre')) || undefined;
  // "12:12", the id of a series row, gives 12. Without the parameter it is NaN, which counts as no
  // item below.
  const item = parseInt(query.get('movie_id') ?? '');
  const isTitle = query.get('type') === 'vod' || query.get('type') === 'series';
  // An item asked for by its id is still answered, or seasons and files could not be reached.
  if (habits.includes('by-category') && isTitle && !category && !item) return listOf([]);
  switch (query.get('type')) {
    case 'itv':
      return shelfRows(channels, channelRow(origin), category, search);
    case 'radio':
      return shelfRows(radio, radioRow(origin), category, search);
    case 'series': {
      const chosen = series.get(item);
      return chosen ? listOf(seasonRows(chosen)) : shelfRows(series, seriesRow, category, search);
    }
    default: {
      // Id 100007 stands for series 7. This goes first, since such an id belongs to a series and
      // not to a film.
      const chosen = series.get(item - SERIES_ID);
      if (chosen) return listOf(partsOfSeries(chosen, query.get('season_id')));
      if (films.get(item)) return listOf(fileRows(item, habits));
      // These two take in the series of all categories: their own categories 101 and 102 exist
      // only among the films, so `category` would not fit the shelf.
      const withSeasons = shelfRows(series, seriesAsFilm, undefined, search);
      const withEpisodes = shelfRows(series, episodesAsFilm, undefined, search);
      if (category === SERIES_AS_FILMS.id) return withSeasons;
      if (category === EPISODES_AS_FILMS.id) return withEpisodes;
      const own = shelfRows(films, filmRow, category, search);
      // Without a category the films come first, then both kinds of series. The order must not
      // change between requests, or rows would move between pages.
      return category ? own : joined(own, withSeasons, withEpisodes);
    }
  }
}

/** The page that an ordered list is asked for, with what the portal says about its length. */
export function listPage(
  catalogue: Catalogue,
  query: URLSearchParams,
  origin: string,
  habits: Habits,
): unknown {
  const rows = rowsFor(catalogue, query, origin, habits);
  // Given on to `changePage` too, so that rows it reads again have the same changes as those of
  // the first reading.
  const between = (from: number, to: number) =>
    [...rows.items(from, to)].map((row) => changeRow(row, habits));
  // Missing, 0, negative or not a number: all give page 1. Page 2 then reads from 14 to 28.
  const page = Math.max(1, Number(query.get('p')) || 1);
  const answer = {
    total_items: rows.count,
    max_page_items: PAGE,
    selected_item: 0,
    cur_page: page,
    data: between((page - 1) * PAGE, page * PAGE),
  };
  return changePage(answer, between, habits);
}
