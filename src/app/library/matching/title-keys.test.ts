/*
 * Checks the keys of films and the language read from category names.
 */
import { expect, it } from 'vitest';
import { commonTitleLanguage, matchKeyCandidates, matchKeys } from './title-keys';

// First the keys to look up, then those to keep. An id of 0 counts as none, so the vague
// 'title:heat:' is kept after all.
it.each([
  [
    { title: 'EN - Heat (1995)', year: 1995, tmdbId: '949' },
    ['tmdb:949', 'title:heat:1995', 'title:heat:'],
    ['tmdb:949', 'title:heat:1995'],
  ],
  [{ title: 'Heat', tmdbId: 949 }, ['tmdb:949', 'title:heat:'], ['tmdb:949']],
  [{ title: 'Heat', tmdbId: 0 }, ['title:heat:'], ['title:heat:']],
  [{ title: '4K' }, [], []],
])('knows the film %j by its keys', (movie, lookup, kept) => {
  expect(matchKeyCandidates(movie)).toEqual(lookup);
  expect(matchKeys(movie)).toEqual(kept);
});

// 'HD' is no language, ANT-MAN has no space at its dash, and 'Up' is not in capitals.
it.each([
  [['EN | Action', '|en| New', 'Best of all'], 'EN'],
  [['[FR] Drame', 'FR - Récent'], 'FR'],
  [['РУС | Кино'], 'РУС'],
  [['MULTI - Netflix'], 'MULTI'],
  [['EN | Action', 'DE | Action'], null],
  [['HD | Movies', 'ANT-MAN', 'Up - Best'], null],
  [[], null],
  [null, null],
])('hears in %j the language %j', (names, language) => expect(commonTitleLanguage(names)).toBe(language));
