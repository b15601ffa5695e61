/*
 * Checks which channel starts when the live page opens with one handed over, either through the
 * history entry's state or as the one watched last. Both tests prepare that state first, then call
 * `openArrivingChannel` and let the effects run with `tick`.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, it } from 'vitest';
import { saveLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { HistoryEntry } from '~/navigation/history-entry';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import type { ChannelListView } from '../channels/channel-list-view';
import { openArrivingChannel } from './channel-hand-over';
import { openLivePage } from './live-page-fixture';

const LIST = `#EXTM3U
#EXTINF:-1,One
http://tv/1.m3u8
#EXTINF:-1 group-title="Locked",Two
http://tv/2.m3u8`;

const enter = (state: object): void => TestBed.inject(HistoryEntry).replace({ ...state });

// Only the first row plays. The others fail for one reason each: the view of groups, a locked
// group, and an address that isn't in the list.
it.each<[string, ChannelListView, string | undefined]>([
  ['http://tv/1.m3u8', 'all', 'One'],
  ['http://tv/1.m3u8', 'groups', undefined],
  ['http://tv/2.m3u8', 'all', undefined],
  ['http://tv/gone.m3u8', 'all', undefined],
])('with %s handed over, the list %s begins with %s', (url, view, name) => {
  const { live, isLocked } = openLivePage(LIST, [provideRouter([])]);
  isLocked.set(true);
  // The address serves as `itemId` here, while the test below finds its channel by id;
  // `openArrivingChannel` accepts both.
  enter({ openChannel: { sourceType: 'm3u', playlistId: 'home', itemId: url } });
  TestBed.runInInjectionContext(() => openArrivingChannel(signal(view)));
  TestBed.tick();
  expect(live.channel()?.name).toBe(name);
  // Else it would play again after a reload.
  expect(TestBed.inject(HistoryEntry).state()['openChannel'] === undefined).toBe(name !== undefined);
});

it('begins with the channel watched last when the program starts with its list, once', () => {
  const { live } = openLivePage(LIST, [provideRouter([])]);
  saveLastWatchedChannel({ provider: 'playlists', sourceId: 'home', contentId: '1' });
  const lastWatched = TestBed.inject(LastWatchedChannelService);
  lastWatched.resolveBootToLastChannelPath([{ _id: 'home', title: 'Home' }]);
  TestBed.runInInjectionContext(() => openArrivingChannel(signal('all')));
  TestBed.tick();
  expect(live.channel()?.name).toBe('One');
  // Stopping leaves no channel, which would let a hand-over that isn't used up start it again on
  // the next tick.
  live.stop();
  TestBed.tick();
  expect(live.channel()).toBeNull();
});
