/*
 * Checks the typing delay, the order of answers and the limits of the programme search, with a
 * fake clock and a source whose answers the test gives by hand.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { EPG_GUIDE_SOURCE, type EpgGuideSearchHit } from '../epg-guide-source';
import { EpgGuideSearch } from './epg-guide-search';

afterEach(() => vi.useRealTimers());

it('asks when the typing pauses, and shows only the answer to the present text', async () => {
  vi.useFakeTimers();
  // Keeps the resolver of each request, so that answers can arrive in another order than the
  // questions.
  const answers = new Map<string, (hits: EpgGuideSearchHit[]) => void>();
  const searchPrograms = vi.fn((query: string) => {
    return new Promise<EpgGuideSearchHit[]>((resolve) => answers.set(query, resolve));
  });
  TestBed.configureTestingModule({
    providers: [EpgGuideSearch, { provide: EPG_GUIDE_SOURCE, useValue: { searchPrograms } }],
  });
  const search = TestBed.inject(EpgGuideSearch);
  const hits = (count: number): EpgGuideSearchHit[] => Array<EpgGuideSearchHit>(count);

  // All three come within one delay, so only the last is asked for, without its space.
  for (const text of ['n', 'ne', ' new']) search.setQuery(text);
  await vi.advanceTimersByTimeAsync(300);
  search.setQuery('news');
  await vi.advanceTimersByTimeAsync(300);
  expect(searchPrograms.mock.calls).toEqual([['new'], ['news']]);
  answers.get('news')?.(hits(30));
  // This late answer belongs to a text that has been replaced, and must not push out the hits for
  // 'news'.
  answers.get('new')?.(hits(1));
  await vi.advanceTimersByTimeAsync(0);
  expect(search.hits()).toHaveLength(20);

  // One letter is too short: the hits go at once, without waiting for the timer.
  search.setQuery('n');
  expect([search.hits().length, search.isOpen()]).toEqual([0, false]);
});
