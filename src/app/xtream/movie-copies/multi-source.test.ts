/*
 * Drives the service for film copies through its public methods, with the host, the provider's
 * answers and the page's bindings replaced by mocks. Before each test the film Heat is opened from
 * the playlist "home", and a search finds copies in "a" and "b". The tests then change the film,
 * the lock or the player state, often while an answer is held back, and look at the list of copies
 * and at what was handed to startPlayback.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { ResolvedPlayback, TitleSourceRow, VodSourcePin } from '~common/playback-records';
import type { XtreamCredentials, XtreamVodInfo } from '~common/portals/xtream-answers';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type { MultiSourceMovie } from '~/player/movie-copies/vod-source';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { MultiSourceService } from './multi-source.service';
import { standInHost } from '../../../testing/desktop-host';

/**
 * The service tells films apart by playlist and content id. Another contentId therefore begins
 * everything anew, while another title only starts a new search for the same film.
 */
const HEAT: MultiSourceMovie = {
  ...{ playlistId: 'home', playlistName: 'Home', contentId: 1, title: 'Heat', year: 1995 },
  ...{ tmdbId: 949, categoryName: null },
};
const row = (playlistId: string, xtreamId: number): TitleSourceRow => ({
  ...{ playlistId, playlistName: `List ${playlistId}`, xtreamId, title: 'Heat 720p' },
  ...{ matchConfidence: 'exact', year: 1995, categoryNames: [] },
});
/**
 * Without a language the tag stays undefined, so such a copy says nothing about its audio.
 */
const details = (stream_id: number, language?: string): XtreamVodInfo => ({
  movie_data: { stream_id, container_extension: 'mkv' },
  info: { audio: { codec_name: 'aac', tags: { language } } },
});

/** An answer that comes when the test wants it. */
function later<T>(): { answer: Promise<T>; give: (value: T) => void } {
  // The promise runs its executor at once, so this placeholder is already replaced when the
  // function returns.
  let give: (value: T) => void = () => undefined;
  const answer = new Promise<T>((resolve) => (give = resolve));
  return { answer, give };
}

const movie = signal<MultiSourceMovie | null>(null);
const playbackLive = signal(false);
const playbackStartBlocked = signal(false);
/**
 * Not reset between tests. The service compares it only with the value it saw itself, and its
 * first look counts as a change.
 */
const lockVersion = signal(1);
const getVodInfo = vi.fn<(account: XtreamCredentials, id: number) => Promise<XtreamVodInfo>>();
const startPlayback = vi.fn<(playback: ResolvedPlayback, isCurrent: () => boolean) => Promise<boolean>>();
const dbFindTitleSources = vi.fn();
const probeStreamUrl = vi.fn();
/**
 * The host's pin storage: the same pin may lie under several match keys.
 */
const pins = new Map<string, VodSourcePin>();
let copies: MultiSourceService;

/**
 * Playlist ids in list order, the active copy in brackets.
 */
const shown = (): string[] =>
  copies.sources().map(({ playlistId, isActive }) => (isActive ? `[${playlistId}]` : playlistId));
const idOf = (playlistId: string): string =>
  copies.sources().find((copy) => copy.playlistId === playlistId)?.id ?? 'none';
const probeOf = (playlistId: string): string | undefined =>
  copies.sources().find((copy) => copy.playlistId === playlistId)?.probe.status;
/**
 * Lists every start that was asked for, whether it succeeded or not.
 */
const played = (): string[] => startPlayback.mock.calls.map(([{ contentInfo }]) => contentInfo!.playlistId);

async function open(film: MultiSourceMovie | null): Promise<void> {
  movie.set(film);
  // Runs the effect made by bind, which takes up the new film.
  TestBed.tick();
  // A turn of the timer lets promises that are already answered run through, so the search has
  // ended unless a test holds it back.
  await new Promise((resolve) => setTimeout(resolve));
}

beforeEach(async () => {
  pins.clear();
  // Resetting also drops one-time answers that an earlier test left unused.
  dbFindTitleSources.mockReset().mockResolvedValue([row('a', 2), row('b', 3)]);
  probeStreamUrl.mockReset().mockResolvedValue({ status: 200, latencyMs: 50 });
  getVodInfo.mockReset().mockImplementation((_account, id) => Promise.resolve(details(id)));
  startPlayback.mockReset().mockResolvedValue(true);
  playbackLive.set(false);
  playbackStartBlocked.set(false);
  standInHost({
    dbFindTitleSources,
    probeStreamUrl,
    // The order of the keys decides: the first one that has a pin wins.
    dbGetVodSourcePin: (keys: string[]) =>
      Promise.resolve(keys.map((key) => pins.get(key)).find(Boolean) ?? null),
    // Stale keys go first, so a key that is also among the new ones is kept.
    dbSetVodSourcePin: (pin: VodSourcePin, staleKeys: string[], aliases: string[]) => {
      staleKeys.forEach((key) => pins.delete(key));
      [pin.matchKey, ...aliases].forEach((matchKey) => pins.set(matchKey, { ...pin, matchKey }));
      return Promise.resolve({ success: true });
    },
    dbClearVodSourcePin: (keys: string[]) => {
      keys.forEach((key) => pins.delete(key));
      return Promise.resolve({ success: true });
    },
  });
  // The referrer equals the playlist id, which lets a test see whose headers went along.
  const getPlaylistById = (_id: string): Promise<object> =>
    Promise.resolve({
      _id,
      serverUrl: `http://${_id}.example`,
      username: 'me',
      password: 'pw',
      referrer: _id,
    });
  const findPlace = (): Promise<object> => Promise.resolve({ providerCategoryId: 7 });
  TestBed.configureTestingModule({
    providers: [
      MultiSourceService,
      { provide: NoticesService, useValue: {} },
      { provide: XtreamDataSource, useValue: { findPlace } },
      { provide: PlaylistsService, useValue: { getPlaylistById } },
      { provide: XtreamApiService, useValue: { getVodInfo } },
      {
        provide: ParentalLockService,
        useValue: { version: lockVersion, withholdsEverything: signal(false) },
      },
    ],
  });
  copies = TestBed.inject(MultiSourceService);
  // Has to come before the first open, since only the effect made here follows the film.
  copies.bind({ movie, playbackLive, playbackStartBlocked, startPlayback });
  await TestBed.inject(SettingsStore).updateSettings({ vodAutoFailover: true });
  await open(HEAT);
});

describe('the list', () => {
  it('has the copy on screen first', async () => {
    expect(shown()).toEqual(['[home]', 'a', 'b']);
    expect(copies.alternativePlaylistCount()).toBe(2);
  });

  it('survives a moment without a film, also when it was not complete yet', async () => {
    const search = later<TitleSourceRow[]>();
    dbFindTitleSources.mockReturnValueOnce(search.answer);
    await open({ ...HEAT, contentId: 7 });
    await open(null);
    // The film is still the one being searched for, so no second search begins. One would get the
    // default answer and list "b" too.
    await open({ ...HEAT, contentId: 7 });
    search.give([row('a', 2)]);
    await vi.waitFor(() => expect(shown()).toEqual(['[home]', 'a']));

    const film = later<XtreamVodInfo>();
    getVodInfo.mockReturnValueOnce(film.answer);
    // A moment without a film keeps the same controller, so the check that began before it can
    // still write its result.
    const check = copies.check(idOf('a'));
    await open(null);
    film.give(details(2));
    await check;
    expect(probeOf('a')).toBe('ok');
  });

  it('learns the details of the film on screen, also while it is being made', async () => {
    const search = later<TitleSourceRow[]>();
    dbFindTitleSources.mockReturnValueOnce(search.answer);
    await open({ ...HEAT, contentId: 7 });
    const metadata = { videoCodec: 'hevc', audioCodec: null, audioLanguage: null, width: null, height: null };
    // Metadata is no part of the film's identity, so the running search goes on and takes the
    // newest details when it ends.
    await open({ ...HEAT, contentId: 7, metadata: { ...metadata, containerExtension: 'mp4' } });
    search.give([]);
    await vi.waitFor(() => expect(copies.sources()[0]?.container?.value).toBe('mp4'));
    await open({ ...HEAT, contentId: 7, metadata: { ...metadata, containerExtension: 'avi' } });
    expect(copies.sources()[0].container?.value).toBe('avi');
    // One search for the film opened before the test and one for contentId 7; the two changes of
    // metadata added none.
    expect(dbFindTitleSources).toHaveBeenCalledTimes(2);
  });

  it('keeps what plays when the film gets another title, and begins anew when the lock changes', async () => {
    await copies.play(idOf('a'));
    // The new search no longer finds "a". It stays in the list because it plays, and comes last
    // because it is added after what was found.
    dbFindTitleSources.mockResolvedValue([row('b', 3)]);
    await open({ ...HEAT, title: 'Heat: Director’s cut' });
    expect(shown()).toEqual(['home', 'b', '[a]']);
    // A new lock version discards the list with its active copy, so "a" is gone and the page's own
    // copy is active again.
    lockVersion.update((version) => version + 1);
    await open({ ...HEAT, title: 'Heat: Director’s cut' });
    expect(shown()).toEqual(['[home]', 'b']);
  });
});

describe('playing', () => {
  it('goes on with another copy where the one before was, with the headers of its playlist', async () => {
    // The position is cut to whole seconds: 123.9 starts the next copy at 123.
    copies.reportPosition(123.9);
    expect(await copies.play(idOf('b'))).toBe(true);
    expect(startPlayback.mock.lastCall?.[0]).toMatchObject({
      streamUrl: 'http://b.example/movie/me/pw/3.mkv',
      startTime: 123,
      referer: 'b',
      contentInfo: { playlistId: 'b', contentXtreamId: 3, contentType: 'vod' },
    });
    expect(shown()).toEqual(['home', 'a', '[b]']);
  });

  it('leaves out copies that cannot be played after a failure, and finds the way back', async () => {
    getVodInfo.mockImplementation((_account, id) =>
      id === 2 ? Promise.reject(new Error('Gone')) : Promise.resolve(details(id, id === 1 ? 'eng' : 'rus')),
    );
    vi.spyOn(console, 'warn').mockReturnValue();
    // Playing "home" first gives it the language "eng" from its own details, which then differs
    // from the "rus" of "b".
    await copies.play(idOf('home'));
    // The details of "a" are refused, so it is marked as tried and the loop goes on to "b".
    expect(await copies.failover()).toEqual({ playlistName: 'List b', audioMayDiffer: true });
    await copies.playPrevious();
    expect(played()).toEqual(['home', 'b', 'home']);
    // No untried copy is left by now, so the answer is null.
    expect(await copies.failover()).toBeNull();
  });

  it('changes nothing by itself unless the user wants it, nor while another player is being opened', async () => {
    // A blocked start counts as superseded, which ends the failover at once instead of trying the
    // next copy.
    playbackStartBlocked.set(true);
    expect(await copies.failover()).toBeNull();
    playbackStartBlocked.set(false);
    await TestBed.inject(SettingsStore).updateSettings({ vodAutoFailover: false });
    expect(await copies.failover()).toBeNull();
    expect(startPlayback).not.toHaveBeenCalled();
  });

  // The first case starts a newer switch ticket directly; the others do so by starting anew,
  // through the effect or when the service is destroyed.
  it.each<[string, () => unknown]>([
    ['the page plays its own copy', () => copies.markRouteSourceActive()],
    ['the lock changes', () => lockVersion.update((version) => version + 1)],
    ['another film is opened', () => movie.set({ ...HEAT, contentId: 7 })],
    ['the page goes', () => TestBed.resetTestingModule()],
  ])('gives up when %s meanwhile', async (_case, act) => {
    const film = later<XtreamVodInfo>();
    getVodInfo.mockReturnValueOnce(film.answer);
    const play = copies.play(idOf('a'));
    // Makes sure that the switch is waiting for the details, so the event falls between the
    // request and its answer.
    await vi.waitFor(() => expect(getVodInfo).toHaveBeenCalled());
    act();
    // The cases that only set a signal take effect once the effect has run.
    TestBed.tick();
    film.give(details(2));
    expect(await play).toBe(false);
    expect(startPlayback).not.toHaveBeenCalled();
  });

  it('manages without the details of a provider that gave them before', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    await copies.play(idOf('a'));
    getVodInfo.mockRejectedValue(new Error('Busy'));
    // "a" can use what its first play learned, while "b" was never asked before and has nothing to
    // fall back on.
    expect(await copies.play(idOf('a'))).toBe(true);
    expect(await copies.play(idOf('b'))).toBe(false);
  });
});

describe('the preferred copy', () => {
  it('is played once it is found, from its own position, unless it plays already', async () => {
    await copies.togglePin(idOf('b'));
    // This position belongs to the film open now and is dropped with it. The 70 below comes from
    // the callback.
    copies.reportPosition(50);
    const search = later<TitleSourceRow[]>();
    dbFindTitleSources.mockReturnValueOnce(search.answer);
    await open({ ...HEAT, contentId: 7 });
    const play = copies.playPinnedSource(() => Promise.resolve(70));
    // The new title starts a second search while the first is held back. The pending play must
    // wait for both, or it would look for the pin in an unfinished list.
    await open({ ...HEAT, contentId: 7, title: 'HEAT' });
    search.give([]);
    expect(await play).toBe('played');
    expect(startPlayback.mock.lastCall?.[0]).toMatchObject({ startTime: 70, title: 'Heat 720p' });
    // The preferred copy is active and now also runs, so there is nothing to switch to.
    playbackLive.set(true);
    expect(await copies.playPinnedSource()).toBe('unavailable');
  });

  it('is one for all titles that the film had', async () => {
    const pin = { playlistId: 'a', contentId: 2, portalType: 'xtream' } as const;
    // A pin stored under the title without a year is still found, and gives way to the two fuller
    // keys when another copy is preferred.
    pins.set('title:heat:', { ...pin, matchKey: 'title:heat:' });
    await open({ ...HEAT, contentId: 7 });
    expect(copies.sources().find((copy) => copy.isPinned)?.playlistId).toBe('a');
    await copies.togglePin(idOf('b'));
    expect([...pins.keys()]).toEqual(['tmdb:949', 'title:heat:1995']);
    // Title and year no longer match, but the tmdb key still leads to the pin.
    await open({ ...HEAT, contentId: 7, title: 'Heat 2', year: null });
    // Three toggles of a preferred copy mean off, on, off. Nothing may remain, not even under the
    // key of the earlier title.
    await Promise.all([
      copies.togglePin(idOf('b')),
      copies.togglePin(idOf('b')),
      copies.togglePin(idOf('b')),
    ]);
    expect(pins.size).toBe(0);
  });

  it('is looked for in the playlist on screen too', async () => {
    const pin = { playlistId: 'home', contentId: 9, portalType: 'xtream' } as const;
    // The pin points to another entry of the playlist on screen. The search leaves that playlist
    // out, so the pinned id has to be passed along as an exception.
    pins.set('tmdb:949', { ...pin, matchKey: 'tmdb:949' });
    await open({ ...HEAT, contentId: 7 });
    expect(dbFindTitleSources.mock.lastCall?.[0]).toMatchObject({
      excludePlaylistId: 'home',
      keepContentId: 9,
    });
  });
});

describe('checks', () => {
  it('run four at a time, and tell what the provider says about the file', async () => {
    dbFindTitleSources.mockResolvedValue([2, 3, 4, 5, 6].map((id) => row(`list${id}`, id)));
    await open({ ...HEAT, contentId: 7 });
    const films = [2, 3, 4, 5, 6].map(() => later<XtreamVodInfo>());
    // One-time answers are used up in the order of the calls, so the first check gets the first
    // film.
    films.forEach(({ answer }) => getVodInfo.mockReturnValueOnce(answer));
    const checks = copies.alternatives().map(({ id }) => copies.check(id));
    await vi.waitFor(() => expect(getVodInfo).toHaveBeenCalledTimes(4));
    // The fifth copy shows as probing too, although its request has not been sent yet.
    expect(copies.alternatives().map(({ probe }) => probe.status)).toEqual(Array(5).fill('probing'));
    films.forEach(({ give }, index) => give(details(index + 2)));
    await Promise.all(checks);
    // The fifth check got its turn after others had ended, and its result is complete.
    expect(copies.alternatives()[4]).toMatchObject({
      probe: { status: 'ok', latencyMs: 50 },
      container: { value: 'mkv', provenance: 'api' },
    });
  });

  it('are known when the film is opened again', async () => {
    await copies.check(idOf('a'));
    // An answer without details leaves nothing to probe, so "b" ends as unknown and the only probe
    // is that of "a".
    getVodInfo.mockResolvedValue({});
    await copies.check(idOf('b'));
    expect([probeOf('a'), probeOf('b')]).toEqual(['ok', 'unknown']);
    await open({ ...HEAT, contentId: 7 });
    // The new list takes over the result "ok", while "unknown" is not remembered and "b" can be
    // checked afresh.
    expect([probeOf('a'), probeOf('b')]).toEqual(['ok', 'idle']);
    expect(probeStreamUrl).toHaveBeenCalledOnce();
  });
});
