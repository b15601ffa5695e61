import { inject } from '@angular/core';
import { patchState, signalStoreFeature, withMethods, withState } from '@ngrx/signals';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import { StalkerSession } from '../session/stalker-session';

interface StalkerPortalState {
  /** The open portal, at the address where it was found. */
  currentPlaylist: PlaylistMeta | undefined;
}

/** The portal that is open. */
export function withStalkerPortal() {
  return signalStoreFeature(
    withState<StalkerPortalState>({ currentPlaylist: undefined }),
    withMethods((store) => {
      const logger = createLogger('withStalkerPortal');
      const session = inject(StalkerSession);
      const repair = inject(StalkerPortalRepair);
      const runtime = inject(RuntimeService);

      return {
        async setCurrentPlaylist(playlist: PlaylistMeta | undefined): Promise<void> {
          const current = playlist && repair.applyOverride(playlist);
          session.setActiveWatchdogPlaylist(current);
          patchState(store, { currentPlaylist: current });
          if (!current || !isStalkerPlaylist(current) || !runtime.supportsStalkerPlaylistSqliteSync) return;
          try {
            await addToDatabase(current);
          } catch (error) {
            logger.error('Error syncing Stalker playlist to SQLite', error);
          }
        },
      };
    }),
  );
}

/** The host keeps the lists of a portal by its row. */
async function addToDatabase({ _id: id, title = '', macAddress, portalUrl }: PlaylistMeta): Promise<void> {
  const bridge = desktopBridge();
  if (await bridge?.dbGetPlaylist?.(id)) return;
  await bridge?.dbCreatePlaylist?.({ id, name: title, macAddress, url: portalUrl, type: 'stalker' });
}
