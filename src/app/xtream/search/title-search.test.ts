/*
 * Exercises the paging of the abstract search through a small subclass whose catalogue holds 201
 * titles: two full pages and one title more. The tests cover loading on, repeating the same query,
 * late answers, a changed lock and a failed page. Most of them compare the number of results,
 * whether there are more, and the state in one go.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResultPage } from '~common/portals/xtream-records';
import { type SearchResult, type TitleQuery, TitleSearch } from './title-search';

const queryFor = (term: string, lockVersion = 0): TitleQuery => ({
  ...{ term, lockVersion, types: ['movie'], excludeHidden: false, playlistId: null },
});
/**
 * The ids count up from 0, so a missing or doubled page shows up in a comparison. Without a type
 * none of them is taken for a channel heading.
 */
const titles = (count: number): SearchResult[] =>
  Array.from({ length: count }, (_, id) => ({ id, title: `Film ${id}` }) as SearchResult);

class ExampleSearch extends TitleSearch {
  override readonly minTermLength = 2;
  override readonly playlistId = signal(null);
  override readonly catalogue = signal(null);
  override readonly isCatalogueLoading = signal(false);
  override readonly find = vi.fn(
    async (_query: TitleQuery, { offset, limit }: ResultPage): Promise<readonly SearchResult[]> =>
      titles(201).slice(offset, offset + limit),
  );
}

let search: ExampleSearch;
// Each test gets its own instance, since query, results and state live in it.
beforeEach(() => (search = TestBed.runInInjectionContext(() => new ExampleSearch())));
const shown = () => [search.results().length, search.hasMore(), search.state()];

it('goes on page by page, and keeps all of them when the catalogue has changed', async () => {
  await search.search(queryFor('film'));
  expect(shown()).toEqual([100, true, 'idle']);
  // The second call finds the state 'appending' and returns, so one page is added and not two.
  await Promise.all([search.loadMore(), search.loadMore()]);
  expect(shown()).toEqual([200, true, 'idle']);
  // The same query asks for the 200 titles shown plus one; 201 come back, so there are still more.
  await search.search(queryFor('film'));
  expect(shown()).toEqual([200, true, 'idle']);
  await search.loadMore();
  expect(shown()).toEqual([201, false, 'idle']);
  expect(search.results()).toEqual(titles(201));
});

it.each([
  ['for another term', queryFor('other'), 201],
  ['for none', null, 0],
])('drops a late answer once it searches %s', async (_name, next, count) => {
  const late = Promise.withResolvers<SearchResult[]>();
  search.find.mockReturnValueOnce(late.promise);
  // Not awaited: this search has to stay open while the next one runs.
  const first = search.search(queryFor('film'));
  await search.search(next);
  late.resolve(titles(7));
  await first;
  // Another term shows its first 100 of 201 titles, none shows 0. The late answer would have left
  // 7.
  expect(search.results()).toHaveLength(Math.min(count, 100));
  expect(search.state()).toBe('idle');
});

it('takes away at once what another state of the lock may withhold', async () => {
  await search.search(queryFor('film'));
  const next = search.search(queryFor('film', 1));
  // Checked before the await, because the old results must go without waiting for the new answer.
  expect(shown()).toEqual([0, false, 'searching']);
  await next;
});

it('keeps what it has when a further page fails, and tries that one again', async () => {
  await search.search(queryFor('film'));
  // Only the next call fails; the retry after it gets the usual answer.
  search.find.mockRejectedValueOnce(new Error('no answer'));
  await search.loadMore();
  expect(shown()).toEqual([100, true, 'failed']);
  // Scrolling on doesn't ask again by itself.
  await search.loadMore();
  expect(shown()).toEqual([100, true, 'failed']);
  await search.retry();
  expect(shown()).toEqual([200, true, 'idle']);
});
