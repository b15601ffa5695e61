/*
 * Lets the previews follow a list of channels with a mocked guide and a fake clock. It checks the
 * programme, progress and logo they give, and the moments at which the guide is asked again. The
 * signals below stand for settings, source and guide; tests change them, run the effects with a
 * tick and then move the clock. The number of calls to the guide shows whether a change led to a
 * new request.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { ChannelListPreviews } from './channel-list-previews';

const channelOf = (id: string, logo = ''): M3uChannel =>
  ({ name: id, tvg: { id, name: '', logo } }) as M3uChannel;
/**
 * Lasts one hour, so at 20:30, where the clock starts, it is half over.
 */
const NEWS = { start: '2026-01-01T20:00:00Z', stop: '2026-01-01T21:00:00Z' } as EpgProgram;

const offset = signal(0);
const globalUrls = signal<string[]>([]);
const playlist = signal<{ epgUrls?: string[] }>({});
const changes = signal(0);
/**
 * Answers the same whatever is asked: a programme for 'one', and an explicit null for 'two'. The
 * parameters are there so that tests can check what was passed.
 */
const getCurrentProgramsForChannels = vi.fn(
  async (_ids: string[], _sourceUrls: string[]) =>
    new Map([
      ['one', NEWS],
      ['two', null],
    ]),
);
/**
 * Only 'one' has a logo in the guide. The blanks around it show whether it gets trimmed.
 */
const getChannelMetadataForChannels = vi.fn(async () => new Map([['one', { iconUrl: ' guide.png ' }]]));

/**
 * `follow` is called in an injection context, as it would be from a component's constructor. No
 * component is rendered here, so the tick is needed to run the effects.
 */
function follow(channels = signal([channelOf('one'), channelOf('two', ' own.png ')])): ChannelListPreviews {
  TestBed.configureTestingModule({
    providers: [
      ChannelListPreviews,
      { provide: RuntimeService, useValue: { supportsEpg: true } },
      { provide: SettingsStore, useValue: { resolvedEpgOffsetMinutes: offset, epgUrl: globalUrls } },
      { provide: PlaylistContextService, useValue: { activePlaylist: playlist } },
      {
        provide: EpgService,
        useValue: { changes, getCurrentProgramsForChannels, getChannelMetadataForChannels },
      },
    ],
  });
  const previews = TestBed.inject(ChannelListPreviews);
  TestBed.runInInjectionContext(() => previews.follow(channels));
  TestBed.tick();
  return previews;
}

beforeEach(() => {
  // Comes before the service is created, so that its timers and its clock are the fake ones.
  vi.useFakeTimers({ now: Date.parse('2026-01-01T20:30:00Z') });
  // Forgets the calls but keeps the answers given above.
  vi.clearAllMocks();
  offset.set(0);
  playlist.set({});
});
afterEach(() => void vi.useRealTimers());

it('tells what is on, how much of it is over, and the logo', async () => {
  const previews = follow();
  // No time passes, but the pending promises get to deliver their answers.
  await vi.advanceTimersByTimeAsync(0);
  const program = previews.programOf(channelOf('one'));
  expect(program).toBe(NEWS);
  expect(previews.progressOf(program)).toBe(50);
  // The guide is shown an hour later.
  offset.set(60);
  // Moved by 60 minutes, the programme runs from 21:00 to 22:00 and has not begun at 20:30.
  expect(previews.progressOf(program)).toBe(0);
  // Now it is 21:30, again the middle of the moved programme.
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(previews.progressOf(program)).toBe(50);

  // The channel's own logo goes before that of the guide, both are trimmed, and a channel with
  // neither gets an empty text.
  expect(
    [channelOf('one'), channelOf('one', ' own.png '), channelOf('two')].map((one) => previews.logoOf(one)),
  ).toEqual(['guide.png', 'own.png', '']);
  expect(previews.programOf(channelOf('two'))).toBeNull();
});

it('asks again when the answer may be another one', async () => {
  // Runs the effects, gives delayed requests 200 ms, and returns the number of calls since the
  // test began, not since the last question. Each step below therefore expects a running total.
  const asked = async (): Promise<number> => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(200);
    return getCurrentProgramsForChannels.mock.calls.length;
  };
  const channels = signal([channelOf('one')]);
  follow(channels);
  expect(await asked()).toBe(1);

  playlist.set({ epgUrls: ['guide.xml'] });
  TestBed.tick();
  // Checked right after the tick, before the clock moves: a new guide address is asked for without
  // delay.
  expect(getCurrentProgramsForChannels).toHaveBeenLastCalledWith(['one'], ['guide.xml']);
  // Another field of the source has changed.
  playlist.set({ epgUrls: ['guide.xml'] });
  TestBed.tick();
  // Still 2, because the new array holds the same address. Addresses must be compared by content,
  // or every change to the source would cause a request.
  expect(await asked()).toBe(2);
  channels.set([channelOf('two')]);
  TestBed.tick();
  expect(await asked()).toBe(3);

  // Stands for new data in the guide, with the same channels and addresses.
  changes.set(1);
  expect(await asked()).toBe(4);
  // Nothing has changed but the time: a minute is enough for another request.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await asked()).toBe(5);
});

it('asks again as soon as a programme has ended', async () => {
  // Ten seconds before the end. The second request comes at exactly 10,000 ms and not at 9999,
  // well before a minute is over.
  vi.setSystemTime(Date.parse(NEWS.stop) - 10_000);
  follow();
  await vi.advanceTimersByTimeAsync(9999);
  expect(getCurrentProgramsForChannels).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(getCurrentProgramsForChannels).toHaveBeenCalledTimes(2);
});
