/*
 * Checks that the queue keeps the list a channel was started from and later grows only by the same
 * owner and scope.
 */
import { computed } from '@angular/core';
import { beforeEach, expect, it } from 'vitest';
import { PlaybackQueueSnapshot } from './playback-queue-snapshot';

interface Channel {
  id: number | null;
  name?: string;
}

const [zero, one, two, three] = [0, 1, 2, 3].map((id): Channel => ({ id }));
let queue: PlaybackQueueSnapshot<Channel>;
beforeEach(() => {
  queue = new PlaybackQueueSnapshot(({ id }) => id);
});

// Id 0 is a real id, as only null and undefined become the empty key. Of the four items, the
// second 0 and the one without an id drop out.
it('keeps the first channel of each id from the list it was started from', () => {
  queue.capture('tv', 'news', [zero, one, { id: 0, name: 'again' }, { id: null }], one);
  expect(queue.items('tv')).toEqual([zero, one]);
  expect(queue.items('radio')).toEqual([]);
});

it('has only the channel itself when it is not in the list, and nothing for one without an id', () => {
  queue.capture('tv', 'news', [one, two], three);
  expect(queue.items('tv')).toEqual([three]);
  queue.capture('tv', 'news', [one, two], { id: null });
  expect(queue.items('tv')).toEqual([]);
});

// A known key keeps its place and takes the new record, so `[two, one]` becomes two, renamed,
// three. Another scope or owner changes nothing.
it('goes on with the channels that the same list gets later, in the order it had', () => {
  queue.capture('tv', 'news', [two, one], one);
  const renamed = { id: 1, name: 'One HD' };
  queue.extend('tv', 'news', [three, renamed, two]);
  expect(queue.items('tv')).toEqual([two, renamed, three]);
  queue.extend('tv', 'sport', [zero]);
  queue.extend('radio', 'news', [zero]);
  expect(queue.items('tv')).toHaveLength(3);
});

// The merged list holds the same records in the same order, so the signal isn't set and the
// computed keeps its array.
it('wakes nobody when nothing has changed', () => {
  queue.capture('tv', 'news', [one, two], one);
  const items = computed(() => queue.items('tv'));
  const before = items();
  queue.extend('tv', 'news', [two, one]);
  expect(items()).toBe(before);
});
