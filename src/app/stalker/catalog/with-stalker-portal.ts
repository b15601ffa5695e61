/*
 * Holds the open portal and sends requests to it. setCurrentPlaylist is the one place here that
 * writes the state; askPortal, examinePortal and the computed signals read it. The features for
 * live channels and series build on portalKey and askPortal, and the player uses _requests, the
 * bundle of services that a request needs.
 */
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
import { DataService } from '~/core/data/data.service';
import { AccountStreams } from '~/player/external/account-streams.service';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { EmptyPortalCheck } from '../connection/empty-portal-check';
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
        connections: inject(AccountConnections),
        streams: inject(AccountStreams),
      } satisfies StalkerRequestDeps,
    })),
    withComputed(({ currentPlaylist }) => ({
      playlistId: computed(() => currentPlaylist()?._id ?? null),
      /** Changes when what was read of the portal no longer holds; undefined while none is open. */
      portalKey: computed(() => {
        // Signals compare strings by value, so a new playlist object with the same id and
        // fingerprint leaves the key as it was, and what depends on the key doesn't run again.
        const playlist = currentPlaylist();
        return (
          playlist?.portalUrl && JSON.stringify([playlist._id, stalkerConfigurationFingerprint(playlist)])
        );
      }),
    })),
    withMethods((store) => {
      const session = inject(StalkerSession);
      const repair = inject(StalkerPortalRepair);
      const emptyPortals = inject(EmptyPortalCheck);

      return {
        /** Asks the open portal. Rejects without one. */
        async askPortal(params: Record<string, string>, options?: StalkerRequestOptions): Promise<unknown> {
          // Read once, so the request goes to the portal that is open at the call, even if another
          // is opened before the answer.
          const playlist = store.currentPlaylist();
          if (!playlist) throw new Error('No portal is open');
          return sendStalkerPortalRequest(store._requests, playlist, params, options);
        },
        /** Rejects with the reason if the open portal has nothing at all. True when it was found elsewhere. */
        async examinePortal(): Promise<boolean> {
          const playlist = store.currentPlaylist();
          // False without an open portal. A true result doesn't change currentPlaylist here.
          return playlist !== undefined && emptyPortals.examine(playlist);
        },
        setCurrentPlaylist(playlist: PlaylistMeta | undefined): void {
          // The stored playlist may differ from the one passed in: requests and portalKey work
          // with the result of the override. Undefined skips that step and closes the portal.
          const current = playlist && repair.applyOverride(playlist);
          // Comes before the patch, so whatever reacts to the new state finds the session already
          // switched.
          session.setActiveWatchdogPlaylist(current);
          patchState(store, { currentPlaylist: current });
        },
      };
    }),
  );
}
