/*
 * Builds the dependency injection providers that connect playlists to the rest of the app: one
 * picks the storage by platform, the other hands out a function that collects guide addresses.
 */
import { inject, type Provider } from '@angular/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { PlaylistsService } from './records/playlists.service';
import { BrowserPlaylistStorage } from './storage/browser-playlist-storage';
import { DesktopPlaylistStorage } from './storage/desktop-playlist-storage';
import { PlaylistStorage } from './storage/playlist-storage';

/** Chooses once where sources are stored. */
export function providePlaylistStorage(): Provider {
  return {
    provide: PlaylistStorage,
    useFactory: (): PlaylistStorage =>
      inject(RuntimeService).isDesktopShell ? inject(DesktopPlaylistStorage) : inject(BrowserPlaylistStorage),
  };
}

/** The guide sources in use by the M3U lists. */
export function providePlaylistEpgUrls(): Provider {
  return {
    provide: PLAYLIST_EPG_URLS,
    useFactory: () => {
      // Injected here because inject works only while the factory runs, not later inside the async
      // function.
      const service = inject(PlaylistsService);
      // Reads the playlists on each call, so sources added later are included.
      return async (): Promise<string[]> => {
        const playlists = await service.getAllPlaylists();
        return playlists.flatMap(({ epgUrls }) => epgUrls ?? []);
      };
    },
  };
}
