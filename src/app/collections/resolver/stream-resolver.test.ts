/*
 * Runs StreamResolver with its real channel resolvers and the real playlist reducer, while
 * requests, sessions, settings and stored playlists are stubs. Before each test the stubs are
 * reset and given their usual answers, the store is filled with one playlist list, one Xtream
 * account and two portals, and only then is dispatch replaced by a spy. The tests check what is
 * played per kind of source, what happens when a source is gone, and how often portals are asked
 * for programmes.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { parseM3u } from '~common/playlists/parse-m3u';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { DataService } from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { StalkerPortalRepair } from '~/stalker/connection/stalker-portal-repair';
import { StalkerSession } from '~/stalker/session/stalker-session';
import { StreamResolver } from './stream-resolver.service';

/**
 * Its user agent is expected again in the playback of its channels.
 */
const list: PlaylistMeta = { _id: 'list', userAgent: 'Box', updateDate: 1 };
/**
 * It names no stream formats, so they have to come from getAccountInfo.
 */
const account: PlaylistMeta = {
  ...{ _id: 'account', serverUrl: 'http://tv.example', username: 'u', password: 'p' },
};
/**
 * The id becomes the host name, so "one" lives at one.example and the two portals never share an
 * address.
 */
const portal = (_id: string): PlaylistMeta => ({
  ...{
    _id,
    portalUrl: `http://${_id}.example/stalker_portal/server/load.php`,
    macAddress: '00:1A:79:00:00:01',
  },
});

/**
 * The given fields are spread last and win over the defaults. Without a uid of its own, an item of
 * "list" gets "list::12".
 */
const item = (playlistId: string, fields: Partial<UnifiedCollectionItem>): UnifiedCollectionItem => ({
  ...{ uid: `${playlistId}::12`, playlistId, playlistName: '', name: 'News', contentType: 'live' },
  ...{ sourceType: 'm3u', ...fields },
});
/**
 * The genre id 7 is the category expected in the place, while category_id only holds the type.
 */
const stalkerItem = (playlistId: string): UnifiedCollectionItem =>
  item(playlistId, {
    ...{ sourceType: 'stalker', stalkerId: '12', tvgId: '12', stalkerCmd: 'ffmpeg http://localhost/ch/12' },
    stalkerItem: { id: '12', category_id: 'itv', tv_genre_id: '7' },
  });

/**
 * These mocks live as long as the module, so answers and call counts would leak from test to test
 * without the reset in beforeEach.
 */
const getPlaylist = vi.fn();
const getAccountInfo = vi.fn();
const getShortEpg = vi.fn();
const makeAuthenticatedRequest = vi.fn();
const dispatched = vi.fn();
const runtime = { supportsEpg: true };
let resolver: StreamResolver;

beforeEach(() => {
  // Has to come first, since it also wipes the answers that are set below.
  vi.resetAllMocks();
  // One test switches this off on the shared object, so it is switched on again here.
  runtime.supportsEpg = true;
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // Both channels have the same address on purpose: the address alone can't tell which of them was
  // watched.
  const { items } = parseM3u(
    [
      '#EXTM3U',
      '#EXTINF:-1 group-title="A",Other',
      'http://x/1',
      '#EXTINF:-1 group-title="B",News',
      'http://x/1',
    ].join('\n'),
  );
  // Ids are the positions in the list, so "Other" is 0 and "News" is 1.
  getPlaylist.mockResolvedValue({ playlist: { items: items.map((one, id) => ({ ...one, id: `${id}` })) } });
  // The account allows only ts while the settings below prefer m3u8, which shows that the account
  // has the last word.
  getAccountInfo.mockResolvedValue({ user_info: { allowed_output_formats: ['ts'] } });
  makeAuthenticatedRequest.mockResolvedValue({ js: { cmd: 'ffmpeg /ch/12.ts' } });
  // With an offset of 0 the Xtream resolver takes its short request, which is the one that is
  // mocked.
  const settings = {
    ...{ resolvedEpgOffsetMinutes: signal(0), streamFormat: signal('m3u8'), epgUrl: signal([]) },
  };
  // A repair that changes nothing: portals keep the address they were given.
  const repair = {
    waitForPendingRepair: async () => undefined,
    applyOverride: (playlist: PlaylistMeta) => playlist,
    shouldAttemptRepair: () => false,
  };
  const session = { makeAuthenticatedRequest, ensureToken: async () => ({ token: 'secret' }) };
  // The stored playlists are empty, so a playlist that is not in the store isn't found by the
  // second lookup either.
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      { provide: SettingsStore, useValue: settings },
      { provide: RuntimeService, useValue: runtime },
      { provide: PlaylistsService, useValue: { getPlaylist, getAllPlaylists: () => Promise.resolve([]) } },
      { provide: DataService, useValue: {} },
      { provide: NoticesService, useValue: {} },
      { provide: XtreamApiService, useValue: { getAccountInfo, getShortEpg } },
      { provide: XtreamDataSource, useValue: { findPlace: async () => ({ providerCategoryId: 5 }) } },
      { provide: StalkerSession, useValue: session },
      { provide: StalkerPortalRepair, useValue: repair },
    ],
  });
  const store = TestBed.inject(Store);
  // Must happen before dispatch is replaced, or the playlists would never reach the reducer.
  for (const playlist of [list, account, portal('one'), portal('two')])
    store.dispatch(PlaylistActions.playlistAdded({ playlist }));
  // From here on actions are only recorded and no longer change the store.
  vi.spyOn(store, 'dispatch').mockImplementation(dispatched);
  resolver = TestBed.inject(StreamResolver);
});
afterEach(() => {
  vi.restoreAllMocks();
});

it('finds a watched channel in its list, also beside another one with its address', async () => {
  // Channel id 1 picks the second entry, so the name News and the group B prove that the first one
  // with this address was passed over.
  const watched = item('list', { streamUrl: 'http://x/1', channelId: '1' });
  const { playback, channel } = await resolver.resolveLiveDetail(watched);
  expect(channel?.name).toBe('News');
  expect(playback).toMatchObject({ streamUrl: 'http://x/1', userAgent: 'Box', place: { groupTitle: 'B' } });

  // No entry has this address, so the item's own address, name and group are played.
  const gone = await resolver.resolveLiveDetail(item('list', { streamUrl: 'http://x/2', groupTitle: 'C' }));
  expect(gone.playback).toMatchObject({ streamUrl: 'http://x/2', title: 'News', place: { groupTitle: 'C' } });
  // Two channels were resolved, but their list was read once.
  expect(getPlaylist).toHaveBeenCalledOnce();
});

it('plays an Xtream channel in a format that its account allows', async () => {
  const channel = item('account', { sourceType: 'xtream', xtreamId: 12, categoryId: 5 });
  // Resolved twice so that the count below shows the account's answer being reused.
  for (let time = 1; time <= 2; time++) {
    const { playback } = await resolver.resolveLiveDetail(channel);
    expect(playback.streamUrl).toBe('http://tv.example/live/u/p/12.ts');
    expect(playback.place).toMatchObject({ providerCategoryId: 5 });
  }
  expect(getAccountInfo).toHaveBeenCalledOnce();
});

it('plays a Stalker channel with what its portal asks for, and says why it refuses one', async () => {
  const { playback } = await resolver.resolveLiveDetail(stalkerItem('one'));
  // The player name in front of the command is gone, and the relative path has been placed under
  // the portal's own address.
  expect(playback.streamUrl).toBe('http://one.example/stalker_portal/ch/12.ts');
  // The stream is on the portal's host, so the session token goes with it.
  expect(playback.headers?.['Authorization']).toBe('Bearer secret');
  expect(playback.place).toMatchObject({ types: ['itv'], categoryId: '7' });

  // Replaces the usual answer; the portal's own words are expected as the error.
  makeAuthenticatedRequest.mockResolvedValue({ js: { error: 'limit' } });
  await expect(resolver.resolveLiveDetail(stalkerItem('one'))).rejects.toThrow('limit');
});

it('tells of a source that has been removed', async () => {
  await expect(resolver.resolveLiveDetail(stalkerItem('gone'))).rejects.toThrow('source_removed');
  expect(dispatched).toHaveBeenCalledWith(PlaylistActions.playlistFoundMissing({ playlistId: 'gone' }));
});

it('asks no portal for programmes where there is no guide', async () => {
  runtime.supportsEpg = false;
  expect(await resolver.loadImportedPrograms([stalkerItem('one')])).toEqual(new Map());
  expect(await resolver.loadPortalProgram(stalkerItem('one'))).toBeNull();
  expect(makeAuthenticatedRequest).not.toHaveBeenCalled();
});

it('keeps the programmes of two portals apart, whatever else fails, and asks each once', async () => {
  // The portal's timestamps are in seconds. The programme began a minute ago and ends in ten, so
  // it is on air and is kept until its end in both rounds.
  const nowSeconds = Math.floor(Date.now() / 1000);
  getShortEpg.mockRejectedValue(new Error('offline'));
  // The title carries the id of the portal asked, so a mixed-up answer would show.
  makeAuthenticatedRequest.mockImplementation(async ({ _id }: PlaylistMeta) => ({
    js: [{ name: `On ${_id}`, start_timestamp: nowSeconds - 60, stop_timestamp: nowSeconds + 600 }],
  }));
  // An account that fails, two portals that answer, one that is not in the store, and a station,
  // which has no programmes.
  const channels = [
    item('account', { sourceType: 'xtream', xtreamId: 12 }),
    ...['one', 'two', 'gone'].map(stalkerItem),
    { ...stalkerItem('one'), uid: 'radio', radio: 'true' },
  ];
  // The second round has to give the same titles out of the memory.
  for (let time = 1; time <= 2; time++) {
    const programs = await Promise.all(channels.map((channel) => resolver.loadPortalProgram(channel)));
    expect(programs.map((program) => program?.title)).toEqual([
      undefined,
      'On one',
      'On two',
      undefined,
      undefined,
    ]);
  }
  // One request for each of the two portals. The removed source and the station cause none.
  expect(makeAuthenticatedRequest).toHaveBeenCalledTimes(2);
  // The failure is remembered too, so the second round does not ask the account again.
  expect(getShortEpg).toHaveBeenCalledOnce();
});
