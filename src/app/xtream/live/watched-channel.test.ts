/*
 * Runs the live page's watched channel against the page fixture and reads what it exposes as
 * signals: channel, playback, request and programme. The tests choose channels in quick
 * succession, confirm a session to the history gate, lock categories, open another source and ask
 * for past programmes. Each test opens its own page first, because the lock, the store and the
 * notices it works with come from that fixture.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { SettingsStore } from '~/core/settings/settings.store';
import { HistoryGate } from '~/library/history/history-gate';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';
import { openLivePage } from './live-page-fixture';

const addressOf = (live: { playback(): { streamUrl: string } | null }): string =>
  live.playback()?.streamUrl.replace('http://tv.example/', '') ?? '';
const program = { title: 'News', startTimestamp: 100, stopTimestamp: 700 } as EpgProgram;

it('plays what was chosen last, and lets it play on when it is chosen again', async () => {
  const { live, channels } = await openLivePage();
  // The second choice is made without waiting for the first, so the result must not depend on
  // which stream is found last.
  await Promise.all([live.play(channels[0]), live.play(channels[1])]);
  expect(addressOf(live)).toBe('live/u/p/2.ts');
  const { playback, request } = live;
  const [before, firstRequest] = [playback(), request()];
  await live.play(channels[1]);
  // Identity is compared: the playback object stays the very same, and only the request is new.
  expect(playback()).toBe(before);
  expect(request()).not.toBe(firstRequest);
});

it('enters the history once its stream has played', async () => {
  const { live, channels, store } = await openLivePage();
  const record = vi.spyOn(store, 'addRecentItem').mockResolvedValue();
  await live.play(channels[0]);
  await live.play(channels[1]);
  // The gate gets the session key of the second channel, so the first one, never confirmed, leaves
  // no entry.
  TestBed.inject(HistoryGate).confirm({ sessionKey: live.sessionKey(), streamUrls: [] });
  expect(record.mock.calls.map(([{ xtreamId, type }]) => [xtreamId, type])).toEqual([[2, 'live']]);
});

it('ends with the lock and with the source', async () => {
  const { live, channels, lockedIds, open } = await openLivePage();
  await live.play(channels[2]);
  lockedIds.set([10]);
  expect(live.channel()).toBe(channels[2]);
  lockedIds.set([20]);
  expect([live.channel(), live.playback()]).toEqual([null, null]);
  // Lets the effects see the lock before it is lifted; lifting it must not bring the channel back.
  TestBed.tick();
  lockedIds.set([]);
  expect(live.channel()).toBeNull();
  await live.play(channels[2]);
  await open('other');
  expect(live.channel()).toBeNull();
});

it('plays a past programme, and returns to the channel when there is none', async () => {
  const { live, channels, notify } = await openLivePage();
  const urls = TestBed.inject(XtreamUrlService);
  vi.spyOn(urls, 'isCatchupKnown').mockResolvedValue(true);
  const resolve = vi.spyOn(urls, 'resolveCatchupUrl').mockResolvedValue('http://tv.example/past');
  // The guide is an hour early; the archive goes by the real time.
  await TestBed.inject(SettingsStore).updateSettings({ epgOffsetMinutes: 60 });
  await live.play(channels[0]);
  await live.playProgram(program);
  // 60 minutes are 3600 seconds, so 100 to 700 becomes 3700 to 4300.
  expect(resolve.mock.lastCall?.slice(2, 5)).toEqual([10, 3700, 4300]);
  expect(live.playback()).toMatchObject({ title: 'Channel 10 - News', isLive: false });
  expect([addressOf(live), live.program()]).toEqual(['past', program]);

  await live.play(channels[0]);
  resolve.mockResolvedValue(null);
  await live.playProgram(program);
  expect(notify).toHaveBeenCalledOnce();
  expect([addressOf(live), live.program()]).toEqual(['live/u/p/10.ts', null]);
});
