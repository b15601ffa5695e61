/*
 * Builds a test bed in which the services of the live page run on a parsed list, with neither a
 * page nor a desktop host. The settings, the lock and the open playlist are plain signals, so a
 * test changes one through the returned object and the services react as they would on the page.
 * The store runs the real playlist reducer and is filled before the watched channel is injected.
 * What a test passes in `providers` can replace what stands here.
 */
import { type EnvironmentProviders, type Provider, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { parseM3u } from '~common/playlists/parse-m3u';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { VideoPlayer } from '~common/settings/app-settings';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { ChannelActions, PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { WatchedChannel } from '~/player/live/watched-channel';
import { ListedChannels } from '../channels/listed-channels';
import { M3uChannelSwitch } from './channel-switch';
import { M3uLiveProgrammes } from './live-programmes';
import { M3uWatchedChannel } from './watched-channel';

/** The services of a live page that shows this list, for tests. */
export function openLivePage(list: string, providers: (Provider | EnvironmentProviders)[] = []) {
  // Ids are positions that begin with 1, so tests can write them down: the second entry of a list
  // has id '2', also where two entries share a tvg-id or an address.
  const channels: M3uChannel[] = parseM3u(list).items.map((channel, index) => ({
    ...channel,
    id: `${index + 1}`,
  }));
  const player = signal<VideoPlayer>('html5');
  // Reads the signal at each call, so `player.set('mpv')` changes the answer for services that
  // already exist.
  const isEmbeddedPlayer = (): boolean => player() !== 'mpv' && player() !== 'vlc';
  const isLocked = signal(false);
  const playlist = signal<PlaylistMeta>({ _id: 'home', title: 'Home' });
  const settings = {
    player,
    m3uVodDetails: signal(true),
    stripCountryPrefix: signal(false),
    epgUrl: signal<string[]>([]),
    resolvedEpgOffsetMinutes: signal(0),
    openStreamOnDoubleClick: signal(false),
  };
  // The group 'Locked' counts as locked here even while `active` is false. `isLocked` alone
  // switches the lock on and off for a test.
  const lock = {
    active: isLocked,
    withholdsEverything: signal(false),
    lockedGroupTitles: () => ['Locked'],
    isM3uGroupLocked: (_playlistId: string, title: string) => title === 'Locked',
  };
  // For one token the last provider wins, so `providers` has to stay at the end: that is how a
  // test puts its own M3uLiveProgrammes in place of the empty one.
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      { provide: SettingsStore, useValue: settings },
      { provide: ParentalLockService, useValue: lock },
      { provide: TmdbEnrichmentService, useValue: { isEnabled: signal(true) } },
      {
        provide: PlaylistContextService,
        useValue: { activePlaylist: playlist, resolvedPlaylistId: () => playlist()._id },
      },
      { provide: M3uLiveProgrammes, useValue: {} },
      { provide: PORTAL_PLAYER, useValue: { isEmbeddedPlayer, openResolvedPlayback: async () => undefined } },
      { provide: NoticesService, useValue: { show: () => undefined } },
      { provide: PlaylistsService, useValue: {} },
      ListedChannels,
      M3uWatchedChannel,
      { provide: WatchedChannel, useExisting: M3uWatchedChannel },
      M3uChannelSwitch,
      ...providers,
    ],
  });
  const store = TestBed.inject(Store);
  // The store gets the playlist as it is now. A later `playlist.update` reaches the services that
  // read the context, not the store.
  store.dispatch(PlaylistActions.playlistAdded({ playlist: playlist() }));
  store.dispatch(PlaylistActions.setActivePlaylist({ playlistId: 'home' }));
  store.dispatch(ChannelActions.setChannels({ channels }));
  const live = TestBed.inject(M3uWatchedChannel);
  return {
    channels,
    live,
    playlist,
    player,
    isLocked,
    store,
    // Plays the first entry with this name, and does nothing for an unknown one. `play` is called
    // before the first await, so a test may go on without waiting if it needs no more than that
    // call.
    watch: async (name: string): Promise<void> => {
      const channel = channels.find((one) => one.name === name);
      if (channel) await live.play(channel, true);
    },
  };
}
