import { type Provider, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { WatchedChannel } from '~/player/live/watched-channel';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerChannelSwitch } from './channel-switch';
import { StalkerWatchedChannel } from './watched-channel';
import { StalkerLiveChannels } from './live-channels';
import { StalkerLiveProgrammes } from './live-programmes';

const SOURCE: PlaylistMeta = {
  _id: 'home',
  portalUrl: PORTAL,
  macAddress: '00:1A:79:00:00:01',
  isFullStalkerPortal: false,
};

/** The services of a live page, over a portal with three channels each in two categories. For tests. */
export async function openLivePage(providers: Provider[] = []) {
  const { portal } = setUpStalkerClient(SOURCE);
  portal.portals.set(PORTAL, 'simple');
  const channels = [1, 2, 3, 4, 5, 6].map((id) => ({
    id: String(id),
    name: `Channel ${id}`,
    cmd: `ffrt http://localhost/ch/${id}`,
    tv_genre_id: id < 4 ? '10' : '20',
    use_http_tmp_link: '1',
  }));
  const links: string[] = [];
  /** What the portal answers in place of an address. */
  const refusals = new Map<string, unknown>();
  /** The channels of which the guide of the whole week knows what is on. */
  const guide = new Set<string>();
  const programsOf = (id: string): unknown[] => {
    const seconds = Math.floor(Date.now() / 1000);
    return [{ name: `Film ${id}`, start_timestamp: seconds - 600, stop_timestamp: seconds + 600 }];
  };
  portal.interrupt = ({ params: { action, cmd = '', ch_id: channelId } }) => {
    if (action === 'get_all_channels') return { js: { data: channels } };
    if (action === 'get_epg_info')
      return { js: { data: Object.fromEntries([...guide].map((id) => [id, programsOf(id)])) } };
    if (action === 'get_short_epg') return { js: programsOf(channelId) };
    if (action !== 'create_link') return undefined;
    const [id = ''] = /\d+$/.exec(cmd) ?? [];
    links.push(id);
    return refusals.get(id) ?? { js: { cmd: `ffmpeg http://tv.example/${id}?link=${links.length}` } };
  };

  const lockedIds = signal<string[]>([]);
  const playsInPage = signal(true);
  const openResolvedPlayback = vi.fn<(playback: ResolvedPlayback) => Promise<undefined>>(
    async () => undefined,
  );
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: PORTAL_PLAYER, useValue: { isEmbeddedPlayer: playsInPage, openResolvedPlayback } },
      {
        provide: ParentalLockService,
        useValue: {
          active: () => lockedIds().length > 0,
          withholdsEverything: () => false,
          lockedStalkerIds: lockedIds,
          isStalkerCategoryLocked: (_playlistId: string, _type: string, id: string) =>
            lockedIds().includes(id),
        },
      },
      { provide: WatchedChannel, useExisting: StalkerWatchedChannel },
      ...[StalkerChannelSwitch, StalkerLiveChannels, StalkerLiveProgrammes, StalkerWatchedChannel],
      ...providers,
    ],
  });
  const store = TestBed.inject(StalkerStore);
  store.setCurrentPlaylist(SOURCE);
  store.selectSection('itv', null);
  await store.preloadItvChannels();
  const live = TestBed.inject(StalkerWatchedChannel);
  return {
    portal,
    guide,
    store,
    links,
    refusals,
    lockedIds,
    playsInPage,
    openResolvedPlayback,
    live,
    lists: TestBed.inject(StalkerLiveChannels),
    switcher: TestBed.inject(StalkerChannelSwitch),
    /** The address that plays, without its server. */
    address: () => live.playback()?.streamUrl.replace('http://tv.example/', ''),
  };
}
