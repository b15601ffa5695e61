/*
 * Runs the arrival logic against the fixture's page, once with a channel left in the history entry
 * and once with one to resume. Both must end with the channel playing and nothing left to resume.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { HistoryEntry } from '~/navigation/history-entry';
import { LastWatchedChannelService } from '~/navigation/start-page/last-watched-channel.service';
import { openArrivingChannel } from './live-auto-open';
import { openLivePage } from './live-page-fixture';

// The history state outlives a test, so a channel handed over in one would be opened again in the
// next.
afterEach(() => history.replaceState(null, ''));

it.each([
  ['another page hands over', { sourceType: 'xtream', itemId: '3', playlistId: 'home' }, null, 3],
  ['was watched last', {}, 2, 2],
])('opens a channel that %s', async (_name, openChannel, lastWatched, expected) => {
  const { live } = await openLivePage();
  TestBed.inject(HistoryEntry).replace({ openChannel });
  const service = TestBed.inject(LastWatchedChannelService);
  // Stands in for the service's memory: ending the resume clears it, which the last expectation
  // checks.
  let toResume: number | null = lastWatched;
  service.channelToResume = () => toResume;
  service.endResume = () => void (toResume = null);
  TestBed.runInInjectionContext(openArrivingChannel);
  TestBed.tick();
  // A timer fires after the pending promise callbacks, by which time the opening has got through.
  await new Promise((resolve) => setTimeout(resolve));
  expect([live.channel()?.xtream_id, toResume]).toEqual([expected, null]);
});
