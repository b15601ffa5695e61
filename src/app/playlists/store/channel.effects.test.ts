/*
 * Runs the channel and guide effects with the real reducer in a real store, while settings, guide,
 * host messages and notices are replaced by mocks. Tests dispatch actions and then look at three
 * things: the selected state, the messages that would open an external player, and the guide
 * addresses asked for. Effects that wait for a promise finish later than the dispatch, so such
 * results are polled.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideEffects } from '@ngrx/effects';
import { provideStore, Store } from '@ngrx/store';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { VideoPlayer } from '~common/settings/app-settings';
import { DataService } from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ChannelEffects } from './channel.effects';
import { ChannelActions, EpgActions, PlaylistActions } from './playlist.actions';
import { PlaylistGuideEffects } from './playlist-guide.effects';
import { playlistReducer } from './playlist.reducer';
import { selectActiveChannel, selectActivePlaybackUrl, selectCurrentEpgProgram } from './playlist.selectors';

/**
 * The name also serves as id and as the end of the address, so an expected launch can be read from
 * the name.
 */
const channel = (name: string, more: Partial<M3uChannel> = {}): M3uChannel =>
  ({ id: name, name, url: `http://tv/${name}`, epgParams: '', ...more }) as M3uChannel;

describe('effects of choosing a channel or a list', () => {
  // These signals outlive a single test, so `beforeEach` sets them back. The effects see changes
  // through the mocked settings, which hold the same signals.
  const player = signal<VideoPlayer>('videojs');
  const openStreamOnDoubleClick = signal(false);
  const epgUrl = signal<string[]>([]);
  const [one, two, three] = ['one', 'two', 'three'].map((name) => channel(name));
  let store: Store;
  let sendIpcEvent: ReturnType<typeof vi.fn>;
  let fetchEpg: ReturnType<typeof vi.fn>;
  let show: ReturnType<typeof vi.fn>;
  beforeEach(() => {
    player.set('videojs');
    openStreamOnDoubleClick.set(false);
    epgUrl.set([]);
    // Every host message fails, as if no player were installed. The calls are still recorded, and
    // the tests show that choosing a channel works all the same.
    sendIpcEvent = vi.fn(() => Promise.reject(new Error('not installed')));
    fetchEpg = vi.fn().mockResolvedValue(undefined);
    show = vi.fn();
    const settings = {
      player,
      openStreamOnDoubleClick,
      epgUrl,
      resolvedEpgOffsetMinutes: signal(60),
      loadSettings: () => Promise.resolve(),
    };
    TestBed.configureTestingModule({
      providers: [
        provideStore({ playlistState: playlistReducer }),
        provideEffects(ChannelEffects, PlaylistGuideEffects),
        { provide: SettingsStore, useValue: settings },
        { provide: EpgService, useValue: { getChannelPrograms: vi.fn(), fetchEpg } },
        { provide: DataService, useValue: { sendIpcEvent } },
        { provide: NoticesService, useValue: { show } },
      ],
    });
    store = TestBed.inject(Store);
    store.dispatch(ChannelActions.setChannels({ channels: [one, two, three] }));
  });
  afterEach(() => vi.unstubAllGlobals());

  const active = (): string | undefined => store.selectSignal(selectActiveChannel)()?.name;
  // Makes one string of each message, its type and address, so that both the order and the number
  // of launches can be compared.
  const launches = (): unknown[] => sendIpcEvent.mock.calls.map(([type, { url }]) => `${type} ${url}`);

  async function watch(chosen: M3uChannel, startPlayback?: boolean): Promise<void> {
    store.dispatch(ChannelActions.setActiveChannel({ channel: chosen, startPlayback }));
    // The channel does not have to be active right after the dispatch, so this waits until it is.
    await expect.poll(active).toBe(chosen.name);
  }

  // The columns are the player, opening by double click, the wish to play, the channel and the
  // expected launches. With single clicks MPV opens even when `startPlayback` is false; with
  // double clicks that flag decides. Radio and the `.mpd` address launch no external player,
  // although MPV is set.
  it.each<[VideoPlayer, boolean, boolean, M3uChannel, string[]]>([
    ['videojs', false, true, one, []],
    ['mpv', false, false, one, ['OPEN_MPV_PLAYER http://tv/one']],
    ['mpv', true, false, one, []],
    ['vlc', true, true, one, ['OPEN_VLC_PLAYER http://tv/one']],
    ['mpv', false, true, channel('radio', { radio: 'true' }), []],
    ['mpv', false, true, channel('dash.mpd'), []],
  ])(
    'with %s, by double click %s, asked to play %s',
    async (name, byDoubleClick, startPlayback, chosen, expected) => {
      player.set(name);
      openStreamOnDoubleClick.set(byDoubleClick);
      await watch(chosen, startPlayback);
      expect(launches()).toEqual(expected);
    },
  );

  it('opens only the latest of several channels chosen quickly, and none after leaving', async () => {
    player.set('mpv');
    let answer: () => void = () => undefined;
    // The host's promise stays open until the test calls `answer`, which keeps the choice of a
    // channel pending for as long as needed.
    const setUserAgent = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)));
    vi.stubGlobal('tivoxDesktop', { setUserAgent });
    store.dispatch(ChannelActions.setActiveChannel({ channel: one }));
    // Kept aside because the next call overwrites `answer`.
    const answerForOne = answer;
    store.dispatch(ChannelActions.setActiveChannel({ channel: two }));
    // The older request is answered first, so a late launch of `one` would show up in the list
    // below.
    answerForOne();
    answer();
    await expect.poll(active).toBe('two');
    expect(launches()).toEqual(['OPEN_MPV_PLAYER http://tv/two']);

    store.dispatch(ChannelActions.setActiveChannel({ channel: three }));
    // Leaves while `three` is still waiting for the host, so it must not become active afterwards.
    store.dispatch(ChannelActions.resetActiveChannel());
    answer();
    // Polling for "nothing active" could pass too early. A timer runs after the promise callbacks
    // that are already waiting, so a wrong activation would have happened by then.
    await new Promise((resolve) => setTimeout(resolve));
    expect(active()).toBeUndefined();
  });

  it('leaves no headers with the host when other channels, or none, are chosen', async () => {
    // Stands for the host's memory: a call with a user agent stores it under the address, and a
    // call without one removes it.
    const headers = new Map<string, string>();
    const setUserAgent = async (userAgent?: string, _referrer?: string, url = ''): Promise<void> => {
      if (userAgent) headers.set(url, userAgent);
      else headers.delete(url);
    };
    vi.stubGlobal('tivoxDesktop', { setUserAgent });
    const http = { 'user-agent': 'Box', referrer: '', origin: '' };
    await watch(channel('one', { http }));
    await watch(channel('two', { http }));
    // The entry of `one` has to be gone by the time `two` is active.
    expect([...headers.keys()]).toEqual(['http://tv/two']);
    store.dispatch(ChannelActions.resetActiveChannel());
    await expect.poll(() => headers.size).toBe(0);
  });

  it('plays a past programme where there is an archive, and else stays with the one on now', async () => {
    const program = { start: '2026-01-01T10:00:00Z', startTimestamp: 1_767_261_600 } as EpgProgram;
    player.set('vlc');
    // This channel has no `timeshift`, so the past programme leads to a notice. The playback
    // address stays null and the current programme remains.
    await watch(one);
    store.dispatch(EpgActions.setCurrentEpgProgram({ program }));
    store.dispatch(EpgActions.setActiveEpgProgram({ program }));
    expect(show).toHaveBeenCalledWith('EPG.TIMELINE.CATCHUP_FAILED', expect.anything());
    expect(store.selectSignal(selectActivePlaybackUrl)()).toBeNull();
    expect(store.selectSignal(selectCurrentEpgProgram)()).toBe(program);

    await watch(channel('archive', { timeshift: '7' }));
    store.dispatch(EpgActions.setActiveEpgProgram({ program }));
    // The guide offset is 60 minutes, so 1767261600 + 3600 gives 1767265200. The value after
    // `lutc` is left open in the check.
    const url = store.selectSignal(selectActivePlaybackUrl)();
    // An hour later than the guide says.
    expect(url).toContain('http://tv/archive?utc=1767265200&lutc=');
    store.dispatch(EpgActions.returnToLivePlayback());
    // Only the last two launches count, since watching each channel live has already opened the
    // player. Returning to live opens the plain address again.
    expect(launches().slice(-2)).toEqual([`OPEN_VLC_PLAYER ${url}`, 'OPEN_VLC_PLAYER http://tv/archive']);
  });

  it("asks for a list's own guide whenever it is opened, without the sources of the settings", async () => {
    epgUrl.set(['http://guide/common']);
    const playlist: PlaylistMeta = { _id: 'a', epgUrls: ['http://guide/common', 'http://guide/own'] };
    // The list is made active before its record is loaded, so its guide can be asked for only once
    // the record arrives. The address that the settings also hold is left out.
    store.dispatch(PlaylistActions.setActivePlaylist({ playlistId: 'a' }));
    store.dispatch(PlaylistActions.loadPlaylistsSuccess({ playlists: [playlist] }));
    await expect.poll(() => fetchEpg.mock.calls).toEqual([[['http://guide/own']]]);

    // A new title alone must not ask for the guide. The check after the next update would
    // otherwise find more than one further call.
    store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist: { _id: 'a', title: 'New' } }));
    const epgUrls = ['http://guide/new'];
    store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist: { _id: 'a', epgUrls } }));
    await expect.poll(() => fetchEpg.mock.calls.slice(1)).toEqual([[epgUrls]]);
    // Loading channels again counts as opening the list again, so the same addresses are asked for
    // a second time.
    store.dispatch(ChannelActions.setChannelsLoading({ loading: true }));
    await expect.poll(() => fetchEpg.mock.calls.slice(1)).toEqual([[epgUrls], [epgUrls]]);
  });
});
