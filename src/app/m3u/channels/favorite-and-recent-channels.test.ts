/*
 * Checks how addresses and ids are matched against a list in which one address occurs twice.
 */
import { expect, it } from 'vitest';
import type { M3uChannel, M3uRecentEntry } from '~common/playlists/playlist';
import { favoriteChannels, recentChannels } from './favorite-and-recent-channels';

/**
 * The name joins address and index, so "two 1" and "two 3" tell the two entries with the same
 * address apart.
 */
const CHANNELS = ['one', 'two', 'three', 'two'].map(
  (url, index) => ({ id: `${index}`, url, name: `${url} ${index}` }) as M3uChannel,
);
const namesOf = (channels: M3uChannel[]): string[] => channels.map(({ name }) => name);

it('lists favourites in their own order, without those that the list lacks', () => {
  expect(namesOf(favoriteChannels(['three', 'gone', 'two', 'one'], CHANNELS))).toEqual([
    'three 2',
    'two 1',
    'one 0',
  ]);
});

it('lists the history newest first, each channel once', () => {
  const viewed = (url: string, hour: number, channel_id = ''): M3uRecentEntry =>
    ({ source: 'm3u', url, channel_id, added_at: `2026-01-01T${hour}:00:00Z` }) as M3uRecentEntry;
  // Out of order on purpose. The entry without a source is dropped, "gone" matches nothing, and
  // the trimmed " three " at 11 repeats the channel already found by id 2 at 14.
  const history = [
    viewed('one', 10),
    viewed('gone', 15),
    // The channel has another address now.
    viewed('old address', 14, '2'),
    { id: 7, added_at: '2026-01-01T16:00:00Z' },
    viewed(' three ', 11),
    // Another channel with this address comes first in the list.
    viewed('two', 13, '3'),
  ];
  expect(namesOf(recentChannels(history, CHANNELS))).toEqual(['three 2', 'two 3', 'one 0']);
});
