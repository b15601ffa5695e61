/*
 * Drives the channel switch on a live page with a test portal. Stepping keeps to the list from
 * which a channel was started, revealing brings back its category, and the results of a search
 * stay untouched. A channel that is handed over or was watched last is opened on arrival, but only
 * in its own portal.
 */
import { afterEach, expect, it } from 'vitest';
import { TestBed } from '@angular/core/testing';
import { HistoryEntry } from '~/navigation/history-entry';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import { openArrivingChannel } from './live-auto-open';
import { openLivePage } from './live-page-fixture';

// The test of arriving channels writes to the history entry, and the next test must not find that
// there.
afterEach(() => history.replaceState(null, ''));

/**
 * A timer runs after the promises that are already settled, so their followers are done by then.
 */
const settle = (): Promise<unknown> => new Promise((resolve) => setTimeout(resolve));

it('goes through the list in which the last channel was chosen', async () => {
  const { live, lists, switcher, store, lockedIds } = await openLivePage();
  const watchedAfter = async (direction: 'up' | 'down'): Promise<unknown> => {
    switcher.step(direction);
    await settle();
    return live.channel()?.id;
  };
  store.setSelectedCategory('10');
  switcher.play(lists.shown()[1]);
  // The list shown meanwhile doesn't matter.
  store.setSelectedCategory('20');
  TestBed.tick();
  expect(switcher.canReveal()).toBe(true);
  // From the second entry, down leads to 3 and then round the end of the list to 1.
  expect([await watchedAfter('down'), await watchedAfter('down')]).toEqual(['3', '1']);

  store.setSelectedCategory('*');
  switcher.play(lists.shown()[2], lists.shown());
  await settle();
  // The lock comes after the list was captured. What follows the third channel is in category 20
  // and is passed over, so the next one is 1.
  lockedIds.set(['20']);
  expect(await watchedAfter('down')).toBe('1');
});

it('shows the channel that plays in its category', async () => {
  const { lists, switcher, store } = await openLivePage();
  store.setSelectedCategory('10');
  switcher.play(lists.shown()[0]);
  store.setSelectedCategory('20');
  store.setSearchPhrase('channel 5');
  await switcher.reveal();
  expect([store.selectedCategoryId(), store.searchPhrase(), switcher.canReveal()]).toEqual(['10', '', false]);
  // The address is the same by now.
  store.setSelectedCategory('20');
  await switcher.reveal();
  expect(store.selectedCategoryId()).toBe('10');
});

it('leaves the results of a search as they are', async () => {
  const { lists, switcher, store } = await openLivePage();
  store.setSearchPhrase('channel');
  const found = lists.shown();
  expect(found.length).toBeGreaterThan(1);
  // No category is selected, so without the search this would switch to the channel's category and
  // change the list.
  switcher.play(found[0]);
  expect(lists.shown()).toEqual(found);
});

it.each([
  ['another page hands over', { sourceType: 'stalker', itemId: '5', playlistId: 'home' }, null, '5'],
  ['was watched last', {}, 4, '4'],
  ['belongs to another portal', { sourceType: 'stalker', itemId: '5', playlistId: 'other' }, null, undefined],
])('opens a channel that %s', async (_name, openChannel, lastWatched, expected) => {
  const { live, store } = await openLivePage();
  TestBed.inject(HistoryEntry).replace({ openChannel });
  const service = TestBed.inject(LastWatchedChannelService);
  let toResume = lastWatched;
  service.channelToResume = () => toResume;
  // Once the resume has ended, the channel is no longer offered.
  service.endResume = () => void (toResume = null);
  TestBed.runInInjectionContext(openArrivingChannel);
  TestBed.tick();
  await settle();
  // An opened channel brings its category with it; one of another portal leaves both unset.
  expect([live.channel()?.id, store.selectedCategoryId()]).toEqual([expected, expected ? '20' : null]);
});
