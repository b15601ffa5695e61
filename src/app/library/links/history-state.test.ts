/*
 * Checks how a channel handed over in the browser's history is read and then matched against a
 * collection item.
 */
import { describe, expect, it } from 'vitest';
import type { UnifiedCollectionItem } from '../collections/collection-item';
import { liveItemMatchesCollectionItem, readArrivingChannel } from './history-state';

describe('a channel to open on arrival', () => {
  const stored = {
    sourceType: 'm3u',
    playlistId: 'a',
    itemId: ' http://tv/1 ',
    title: 'News',
  };
  const channel: UnifiedCollectionItem = {
    ...{ uid: 'm3u::a::http://tv/1', sourceType: 'm3u', contentType: 'live' },
    ...{ playlistId: 'a', playlistName: 'A', name: 'news ' },
  };

  // Either the id or the name suffices, with outer spaces ignored and case ignored for names.
  // Another playlist rules the channel out before both are compared.
  it.each([
    [{}, true],
    [{ itemId: 'old', title: ' NEWS' }, true],
    [{ itemId: 'old', title: 'Other' }, false],
    [{ playlistId: 'b' }, false],
  ])('with %j is found: %s', (changes, isFound) => {
    const state = readArrivingChannel({ openChannel: { ...stored, ...changes } });
    expect(liveItemMatchesCollectionItem(channel, state!)).toBe(isFound);
  });

  // An unknown source type or an id that is blank after trimming voids the whole record.
  it.each([{ sourceType: 'tv' }, { itemId: ' ' }])('is refused with %j', (changes) => {
    expect(readArrivingChannel({ openChannel: { ...stored, ...changes } })).toBeUndefined();
  });
});
