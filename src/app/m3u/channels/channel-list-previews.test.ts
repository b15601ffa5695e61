import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { ChannelListPreviews, EPG_AVAILABLE_REFETCH_DELAY_MS } from './channel-list-previews';

const channelOf = (id: string, logo = ''): M3uChannel =>
  ({ name: id, tvg: { id, name: '', logo } }) as M3uChannel;
const NEWS = { start: '2026-01-01T20:00:00Z', stop: '2026-01-01T21:00:00Z' } as EpgProgram;

const offset = signal(0);
const globalUrls = signal<string[]>([]);
const playlist = signal<{ epgUrls?: string[] }>({});
const epgAvailable$ = new BehaviorSubject(false);
const getCurrentProgramsForChannels = vi.fn((_ids: string[], _options?: unknown) =>
  of(
    new Map([
      ['one', NEWS],
      ['two', null],
    ]),
  ),
);
const getChannelMetadataForChannels = vi.fn(() => of(new Map([['one', { iconUrl: ' guide.png ' }]])));

function follow(channels = signal([channelOf('one'), channelOf('two', ' own.png ')])): ChannelListPreviews {
  TestBed.configureTestingModule({
    providers: [
      ChannelListPreviews,
      { provide: RuntimeService, useValue: { supportsEpg: true } },
      { provide: SettingsStore, useValue: { resolvedEpgOffsetMinutes: offset, epgUrl: globalUrls } },
      { provide: PlaylistContextService, useValue: { activePlaylist: playlist } },
      {
        provide: EpgService,
        useValue: { epgAvailable$, getCurrentProgramsForChannels, getChannelMetadataForChannels },
      },
    ],
  });
  const previews = TestBed.inject(ChannelListPreviews);
  TestBed.runInInjectionContext(() => previews.follow(channels));
  TestBed.tick();
  return previews;
}

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-01-01T20:30:00Z') });
  vi.clearAllMocks();
  offset.set(0);
  playlist.set({});
  epgAvailable$.next(false);
});
afterEach(() => void vi.useRealTimers());

it('tells what is on, how much of it is over, and the logo', () => {
  const previews = follow();
  const program = previews.programOf(channelOf('one'));
  expect(program).toBe(NEWS);
  expect(previews.progressOf(program)).toBe(50);
  // The guide is shown an hour later.
  offset.set(60);
  expect(previews.progressOf(program)).toBe(0);
  vi.advanceTimersByTime(3_600_000);
  expect(previews.progressOf(program)).toBe(50);

  expect(
    [channelOf('one'), channelOf('one', ' own.png '), channelOf('two')].map((one) => previews.logoOf(one)),
  ).toEqual(['guide.png', 'own.png', '']);
  expect(previews.programOf(channelOf('two'))).toBeNull();
});

it('asks again when the answer may be another one', () => {
  const asked = (): number => {
    TestBed.tick();
    vi.advanceTimersByTime(200);
    return getCurrentProgramsForChannels.mock.calls.length;
  };
  const channels = signal([channelOf('one')]);
  follow(channels);
  expect(asked()).toBe(1);

  playlist.set({ epgUrls: ['guide.xml'] });
  TestBed.tick();
  expect(getCurrentProgramsForChannels).toHaveBeenLastCalledWith(['one'], { sourceUrls: ['guide.xml'] });
  // Another field of the source has changed.
  playlist.set({ epgUrls: ['guide.xml'] });
  TestBed.tick();
  expect(asked()).toBe(2);
  channels.set([channelOf('two')]);
  TestBed.tick();
  expect(asked()).toBe(3);

  epgAvailable$.next(true);
  epgAvailable$.next(true);
  vi.advanceTimersByTime(EPG_AVAILABLE_REFETCH_DELAY_MS);
  expect(asked()).toBe(4);
  vi.advanceTimersByTime(60_000);
  expect(asked()).toBe(5);
});

it('asks again as soon as a programme has ended', () => {
  vi.setSystemTime(Date.parse(NEWS.stop) - 10_000);
  follow();
  vi.advanceTimersByTime(9999);
  expect(getCurrentProgramsForChannels).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  expect(getCurrentProgramsForChannels).toHaveBeenCalledTimes(2);
});
