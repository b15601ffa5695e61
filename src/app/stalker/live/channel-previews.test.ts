/*
 * Checks, with a fake clock and a portal that records its requests, that channels are asked for
 * one by one only where the guide of all channels has nothing, and only once the list has come to
 * rest.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { StalkerChannelPreviews } from './channel-previews';
import { openLivePage } from './live-page-fixture';

afterEach(() => void vi.useRealTimers());

it('asks what is on for the channels in sight that the guide of all channels leaves out', async () => {
  const runtime = { provide: RuntimeService, useValue: { supportsEpg: true } };
  const { portal, guide, lists } = await openLivePage([StalkerChannelPreviews, runtime]);
  vi.useFakeTimers();
  guide.add('1');
  const channels = lists.shown();
  const inSight = signal(channels.slice(0, 3));
  const previews = TestBed.inject(StalkerChannelPreviews);
  TestBed.runInInjectionContext(() => previews.follow(inSight));
  /** What is asked for until the list has come to rest. */
  const asked = async (): Promise<string[]> => {
    portal.requests.length = 0;
    // Each step of 400 ms outlasts the 300 ms of rest that a load waits for, and the further steps
    // leave time for requests that follow an answer.
    for (let step = 0; step < 6; step++) {
      TestBed.tick();
      await vi.advanceTimersByTimeAsync(400);
    }
    const questions = portal.requests.filter(({ params }) => params['action'].includes('epg'));
    // The guide of all channels is asked for without a channel id, so its action stands in for
    // one.
    return questions.map(({ params }) => params['ch_id'] ?? params['action']);
  };
  expect(await asked()).toEqual(['get_epg_info', '2', '3']);
  expect(channels.map((channel) => previews.programOf(channel)?.title)).toEqual([
    ...['Film 1', 'Film 2', 'Film 3'],
    ...[undefined, undefined, undefined],
  ]);
  // Those that fly past are not asked for, nor what is known already.
  inSight.set(channels.slice(3, 5));
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(100);
  // Channels 4 and 5 were in sight for only 100 ms, so they started nothing. Of 3 and 4, the first
  // is known.
  inSight.set(channels.slice(2, 4));
  expect(await asked()).toEqual(['4']);
});
