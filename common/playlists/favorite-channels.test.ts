import { expect, it } from 'vitest';
import { matchFavoriteChannels } from './favorite-channels.ts';

it('finds channels by id or address, by the one that stands earlier', () => {
  const channels = [
    { id: '1', url: 'http://a' },
    { id: '2', url: 'http://b' },
    { id: '3', url: 'http://c' },
    { id: '4', url: 'http://a' },
    { id: '', url: '' },
  ];
  const favorites = ['', 'http://b', '2', '3', 'http://c', { id: '1' }, 'http://a', 'gone'];
  expect(matchFavoriteChannels(favorites, channels)).toEqual([
    { favoriteId: 'http://a', channel: channels[0] },
    { favoriteId: 'http://b', channel: channels[1] },
    { favoriteId: '3', channel: channels[2] },
    { favoriteId: 'http://a', channel: channels[3] },
  ]);
});
