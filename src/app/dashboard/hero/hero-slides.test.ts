/*
 * Checks which titles the hero features, and in which order, with a table of cases. Names in a row
 * are separated by spaces, and the expected text lists kind and uid of each chosen slide.
 */
import { expect, it } from 'vitest';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { selectHeroSlideSources } from './hero-slides';

const items = (names: string): UnifiedCollectionItem[] =>
  names
    .split(' ')
    .filter(Boolean)
    .map((name) => ({ uid: name, contentType: name.startsWith('c') ? 'live' : 'movie' }) as never);

// In the third row the awaited channel lowers the limit to three, so a, f and n fit and b does
// not. In the fourth c1 has arrived and fills the free place without displacing any of them.
it.each([
  // begun, live now, awaiting it, favourites, added, latest
  ['a b', '', false, 'f', '', 'a', 'continue:a favorite:f continue:b'],
  ['a b c d e', '', false, '', '', 'a', 'continue:a continue:b continue:c continue:d'],
  ['a b', '', true, 'f g', 'n', 'a', 'continue:a favorite:f added:n'],
  ['a b', 'c1', false, 'f g', 'n', 'a', 'continue:a live:c1 favorite:f added:n'],
  ['a', '', false, 'a f', 'a', 'a', 'continue:a favorite:f'],
  ['', '', false, '', '', 'a', 'recent:a'],
  ['', '', true, '', '', 'c1', 'live:c1'],
  ['', '', false, '', '', '', ''],
])(
  'features of %j, %j (awaited: %s), %j, %j and %j: %s',
  (begun, live, awaitsLive, favorites, added, latest, chosen) => {
    const sources = selectHeroSlideSources({
      begun: items(begun),
      live: items(live)[0],
      awaitsLive,
      favorites: items(favorites),
      added: items(added),
      latest: items(latest)[0],
    });
    expect(sources.map(({ kind, item }) => `${kind}:${item.uid}`).join(' ')).toBe(chosen);
  },
);
