/*
 * Checks where stepping and selecting by number lead when the screen shows only part of the
 * channels. The first test hides a group, the second changes the shown list while a channel plays.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { signal } from '@angular/core';
import { ListedChannels } from '../channels/listed-channels';
import { M3uChannelSwitch } from './channel-switch';
import { openLivePage } from './live-page-fixture';

/**
 * Gives the order One, Shop 1, Shop 2, Two, with the shopping group between the two news channels.
 */
const LIST = ['One,News', 'Shop 1,Shopping', 'Shop 2,Shopping', 'Two,News']
  .map((entry) => entry.split(','))
  .map(([name, group]) => `#EXTINF:-1 group-title="${group}",${name}\nhttp://tv/${name}\n`)
  .join('');

// Stepping wraps round, so up from One ends at Two. A hidden channel that plays still marks the
// place to start from.
it.each([
  ['One', 'down', 'Two'],
  ['One', 'up', 'Two'],
  // Chosen in the list of all channels.
  ['Shop 1', 'down', 'Two'],
  ['Shop 2', 'up', 'One'],
] as const)('goes from %s %s to %s while shopping is hidden', async (from, direction, to) => {
  const { live, playlist, watch } = openLivePage(`#EXTM3U\n${LIST}`);
  playlist.set({ _id: 'home', hiddenGroupTitles: ['Shopping'] });
  await watch(from);
  TestBed.inject(M3uChannelSwitch).step(direction);
  expect(live.channel()?.name).toBe(to);
});

it('goes through the list in which the channel that plays was seen last', async () => {
  const { live, channels, watch } = openLivePage(`#EXTM3U\n${LIST}`);
  const switcher = TestBed.inject(M3uChannelSwitch);
  const shown = signal(channels.filter(({ group }) => group.title === 'News').toReversed());
  TestBed.runInInjectionContext(() => TestBed.inject(ListedChannels).follow(shown));
  await watch('Two');
  // Lets the switch remember the shown list around Two before the step.
  TestBed.tick();
  switcher.step('down');
  expect(live.channel()?.name).toBe('One');
  TestBed.tick();
  // The user looks at others.
  shown.set(channels.slice(1, 3));
  TestBed.tick();
  // The whole list would lead from One to Shop 1. Two follows only because the reversed news list
  // is still remembered and wraps round.
  switcher.step('down');
  expect(live.channel()?.name).toBe('Two');
  switcher.select(2);
  TestBed.tick();
  switcher.step('down');
  expect(live.channel()?.name).toBe('Shop 2');
});
