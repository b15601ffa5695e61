/*
 * Matches one mixed list of favourites against five channels in a single call.
 */
import { expect, it } from 'vitest';
import { matchFavoriteChannels } from './favorite-channels.ts';

it('finds each favourite once, by id or address, whichever stands earlier', () => {
  const channels = [
    { id: '1', url: 'http://a' },
    { id: '2', url: 'http://b' },
    { id: '3', url: 'http://c' },
    { id: '4', url: 'http://a' },
    { id: '', url: '' },
  ];
  // The empty text and the object are skipped, so the first channel matches by address alone; the
  // second's address at place 1 beats its id at place 2.
  const favorites = ['', 'http://b', '2', '3', 'http://c', { id: '1' }, 'http://a', 'gone'];
  expect(matchFavoriteChannels(favorites, channels)).toEqual([
    { favoriteId: 'http://a', channel: channels[0] },
    { favoriteId: 'http://b', channel: channels[1] },
    { favoriteId: '3', channel: channels[2] },
  ]);
});
