import { computed, inject } from '@angular/core';
import {
  patchState,
  signalStoreFeature,
  withComputed,
  withMethods,
  withProps,
  withState,
} from '@ngrx/signals';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { DataService } from '~/core/data/data.service';
import { createLogger } from '~/core/logging/logger';
import { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import { sendStalkerPortalRequest, type StalkerRequestDeps } from '../protocol/stalker-request';
import { stalkerConfigurationFingerprint } from '../session/stalker-fingerprints';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import { StalkerSession } from '../session/stalker-session';

interface StalkerPortalState {
  /** The open portal, at the address where it was found. */
  currentPlaylist: PlaylistMeta | undefined;
}

/** The portal that is open. */
export function withStalkerPortal() {
  return signalStoreFeature(
    withState<StalkerPortalState>({ currentPlaylist: undefined }),
    withProps(() => ({
      _requests: {
        dataService: inject(DataService),
        stalkerSession: inject(StalkerSession),
        portalRepair: inject(StalkerPortalRepair),
      } satisfies StalkerRequestDeps,
    })),
    withComputed(({ currentPlaylist }) => ({
      playlistId: computed(() => currentPlaylist()?._id ?? null),
      /** Changes when what was read of the portal no longer holds; undefined while none is open. */
      portalKey: computed(() => {
        const playlist = currentPlaylist();
        return (
          playlist?.portalUrl && JSON.stringify([playlist._id, stalkerConfigurationFingerprint(playlist)])
        );
      }),
    })),
    withMethods((store) => {
      const logger = createLogger('withStalkerPortal');
      const session = inject(StalkerSession);
      const repair = inject(StalkerPortalRepair);
      const runtime = inject(RuntimeService);

      return {
        /** Asks the open portal. Rejects without one. */
        async askPortal(params: Record<string, string>, options?: StalkerRequestOptions): Promise<unknown> {
          const playlist = store.currentPlaylist();
          if (!playlist) throw new Error('No portal is open');
          return sendStalkerPortalRequest(store._requests, playlist, params, options);
        },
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
