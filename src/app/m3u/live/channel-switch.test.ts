import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { M3uChannelSwitch } from './channel-switch';
import { openLivePage } from './live-page-fixture';

const LIST = ['One,News', 'Shop 1,Shopping', 'Shop 2,Shopping', 'Two,News']
  .map((entry) => entry.split(','))
  .map(([name, group]) => `#EXTINF:-1 group-title="${group}",${name}\nhttp://tv/${name}\n`)
  .join('');

it.each([
  ['One', 'down', 'Two'],
  ['One', 'up', 'Two'],
  // Chosen in the list of all channels.
  ['Shop 1', 'down', 'Two'],
  ['Shop 2', 'up', 'One'],
] as const)('goes from %s %s to %s while shopping is hidden', (from, direction, to) => {
  const { live, playlist, watch } = openLivePage(`#EXTM3U\n${LIST}`);
  playlist.set({ _id: 'home', hiddenGroupTitles: ['Shopping'] });
  watch(from);
  TestBed.inject(M3uChannelSwitch).step(direction);
  expect(live.channel()?.name).toBe(to);
});
