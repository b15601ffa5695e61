/*
 * Builds the live page's services for tests without a component, a server or a database. The real
 * store, channel lists, switch and archive run on top of stubs for the data source, the account,
 * the player and the parental lock. It opens one source and waits for its live content, then hands
 * back the services along with the arrays, signals and mocks that the stubs read. A test changes
 * those to change what the provider, the lock or the player does.
 */
import { type Provider, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import { provideRouter } from '@angular/router';
import { vi } from 'vitest';
import { provideTranslateService } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { DataService } from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { WatchedChannel } from '~/player/live/watched-channel';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelSwitch } from './channel-switch';
import { XtreamArchive } from './live-archive';
import { XtreamWatchedChannel } from './watched-channel';
import { XtreamLiveChannels } from './live-channels';
import { XtreamLiveProgrammes } from './live-programmes';

/**
 * Just the fields that these tests need; the cast stands for the rest of the row.
 */
const channel = (xtream_id: number, category_id: number): XtreamContentRow =>
  ({
    xtream_id,
    category_id,
    type: 'live',
    title: `Channel ${xtream_id}`,
    name: `Channel ${xtream_id}`,
  }) as never;

/** The services of a live page with two categories, and a third one that is hidden. For tests. */
export async function openLivePage(providers: Provider[] = []) {
  // Channels 10 and 2 are in category 1 and channel 3 is in category 2. Channel 4 names category
  // 9, which the list below lacks, and so counts as hidden.
  const channels = [channel(10, 1), channel(2, 1), channel(3, 2), channel(4, 9)];
  const categories = [1, 2].map(
    (id) => ({ id, xtream_id: id * 10, name: `Category ${id}` }) as XtreamCategoryRow,
  );
  // Records the notices, so a test can check what the user was told.
  const notify = vi.fn();
  const lockedIds = signal<number[]>([]);
  // Set to false, it makes the player stub report that it does not play within the page.
  const playsInPage = signal(true);
  const openResolvedPlayback = vi.fn<(playback: ResolvedPlayback) => Promise<undefined>>(
    async () => undefined,
  );
  // An active account that allows a single connection, so one playing stream already takes up all
  // of it.
  const account = {
    user_info: { auth: 1, status: 'Active', allowed_output_formats: ['ts'], max_connections: 1 },
  };
  // Has to come before the first inject, because TestBed takes no more providers once it has
  // created a service.
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ChosenGuideChannels, useValue: { keyOf: () => undefined } },
      {
        provide: XtreamDataSource,
        useValue: {
          // A copy on each call: the store gets an array of its own, and changes that a test makes
          // show up with the next load only.
          getCategories: async () => [...categories],
          // The provider's category id is ten times the local one, as in the categories above:
          // category 2 gives 20. Mixing the two ids up therefore shows in a test.
          placeOf: async (playlistId: string, { type, category_id }: XtreamContentRow) => ({
            ...{ source: 'xtream', playlistId, type, providerCategoryId: Number(category_id) * 10 },
          }),
          getContent: async () => [...channels],
          isImported: async () => true,
          getRecentItems: async () => [],
          getFavorites: async () => [],
        },
      },
      provideTranslateService(),
      { provide: PlaylistsService, useValue: {} },
      { provide: XtreamApiService, useValue: { getAccountInfo: async () => account } },
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: { getAllPlaybackPositions: async () => [] } },
      { provide: PORTAL_PLAYER, useValue: { isEmbeddedPlayer: playsInPage, openResolvedPlayback } },
      { provide: DataService, useValue: {} },
      { provide: Store, useValue: {} },
      { provide: NoticesService, useValue: { show: notify } },
      {
        provide: ParentalLockService,
        useValue: {
          // Plain functions that read the signal, so a computed or an effect calling them runs
          // again when a test sets other locked ids.
          active: () => lockedIds().length > 0,
          version: () => lockedIds().length,
          withholdsEverything: () => false,
          lockedXtreamIds: lockedIds,
          // Source and type are ignored: a locked id is locked in every source that a test opens.
          isXtreamCategoryLocked: (_playlistId: string, _type: string, id: number) =>
            lockedIds().includes(id),
        },
      },
      { provide: WatchedChannel, useExisting: XtreamWatchedChannel },
      ...[XtreamArchive, XtreamChannelSwitch, XtreamWatchedChannel, XtreamLiveChannels, XtreamLiveProgrammes],
      ...providers,
    ],
  });
  const store = TestBed.inject(XtreamStore);
  // Also returned, so that a test can switch to another source by calling it with another id. The
  // source is opened first, since the content that is then loaded belongs to it.
  const open = async (id: string): Promise<void> => {
    store.openPlaylist({
      id,
      name: id,
      type: 'xtream',
      serverUrl: 'http://tv.example',
      username: 'u',
      password: 'p',
    });
    store.setSelectedContentType('live');
    await store.openContent('live');
  };
  await open('home');
  return {
    store,
    open,
    notify,
    categories,
    channels,
    lockedIds,
    playsInPage,
    openResolvedPlayback,
    live: TestBed.inject(XtreamWatchedChannel),
    switcher: TestBed.inject(XtreamChannelSwitch),
  };
}
