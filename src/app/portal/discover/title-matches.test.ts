import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { TitleMatch } from '~common/portals/xtream-records';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { createTitleMatches, PORTAL_TITLES, type SoughtTitle } from './title-matches';
import { standInHost } from '../../../testing/desktop-host';

const titleOf = (tmdbId: number, title: string, originalTitle?: string): SoughtTitle => ({
  ...{ tmdbId, mediaType: 'movie', title, originalTitle, year: 1995, posterUrl: null },
});
/**
 * The open source has only the first; the host finds the second by its title and the third by its
 * original title alone.
 */
const heat = titleOf(1, 'Heat');
const ronin = titleOf(2, 'Ronin');
const town = titleOf(3, 'City of Lost Children', 'La Cité');

const matchOf = (queryTitle: string, playlistId: string, providerCategoryId: number): TitleMatch => ({
  ...{ queryTitle, playlistId, playlistName: playlistId.toUpperCase(), type: 'movie', xtreamId: 7 },
  ...{ categoryId: 5, providerCategoryId, trailingYear: null },
});

function setUp() {
  const dbMatchTitles = vi.fn(async () => [matchOf('Ronin', 'b', 1), matchOf('La Cité', 'c', 9)]);
  standInHost({ dbMatchTitles });
  // No match is in category 0, so nothing is locked at first.
  const lockedCategory = signal(0);
  const historyState = signal({});
  TestBed.configureTestingModule({
    providers: [
      {
        provide: HistoryEntry,
        useValue: { state: historyState, replace: (state: object) => historyState.set(state) },
      },
      {
        provide: PORTAL_TITLES,
        useValue: {
          root: signal(['/workspace', 'xtreams', 'a']),
          // Compares by identity, so the tests must pass this very object.
          finderOf: () => (title: SoughtTitle) => (title === heat ? ['/heat'] : null),
        },
      },
      {
        provide: ParentalLockService,
        useValue: {
          withholdsEverything: () => false,
          // The lock goes by the provider's category, 1 or 9 here, and not by `categoryId`, which
          // is 5 for both matches.
          isXtreamCategoryLocked: (_id: string, _type: string, category: number) =>
            category === lockedCategory(),
        },
      },
    ],
  });
  const titles = signal<readonly SoughtTitle[]>([heat, ronin, town]);
  const matches = TestBed.runInInjectionContext(() => createTitleMatches(titles));
  const places = (): string[] =>
    matches.items().map(({ link, availableIn, queryParams }) => {
      // One string for each title: its path, then the source that has it or else the words
      // searched for.
      return [link.join('/'), availableIn ?? queryParams?.['q']].filter(Boolean).join(' ');
    });
  // The tick lets the resource notice its new params and start; only then is it worth waiting for
  // the end of matching. With the open source alone, `isMatching` is false at once.
  const settle = async (): Promise<void> => {
    TestBed.tick();
    await vi.waitFor(() => expect(matches.isMatching()).toBe(false));
  };
  return { titles, matches, places, settle, dbMatchTitles, lockedCategory };
}

const search = '/workspace/xtreams/a/search';

it('leads to the title in the open source or in any, else to a search', async () => {
  const { matches, places, settle, dbMatchTitles, lockedCategory } = setUp();
  expect(places()).toEqual(['/heat', `${search} Ronin`, `${search} City of Lost Children`]);

  matches.setScope('global');
  await settle();
  expect(dbMatchTitles).toHaveBeenCalledWith(['Heat', 'Ronin', 'City of Lost Children', 'La Cité']);
  // In the global scope only the host's matches count, so the first title leads to a search
  // although the open source has it.
  const found = [`${search} Heat`, '/workspace/xtreams/b/vod/5/7 B', '/workspace/xtreams/c/vod/5/7 C'];
  expect(places()).toEqual(found);
  // No settling is needed: the lock filters matches already found, so the third title falls back
  // to a search without asking the host again.
  lockedCategory.set(9);
  expect(places()).toEqual([...found.slice(0, 2), `${search} City of Lost Children`]);
});

it('looks through all sources once for the same titles, and only when the user wants it', async () => {
  const { titles, matches, settle, dbMatchTitles } = setUp();
  await settle();
  expect(dbMatchTitles).not.toHaveBeenCalled();
  // Returning to the global scope with the same array of titles reuses the first answer.
  for (const scope of ['global', 'portal', 'global'] as const) {
    matches.setScope(scope);
    await settle();
  }
  expect(dbMatchTitles).toHaveBeenCalledOnce();
  titles.set([ronin]);
  await settle();
  expect(dbMatchTitles).toHaveBeenLastCalledWith(['Ronin']);
  // New titles in the portal scope drop what was found and ask for nothing, so the count stays at
  // two.
  matches.setScope('portal');
  titles.set([heat]);
  await settle();
  expect(dbMatchTitles).toHaveBeenCalledTimes(2);
});
