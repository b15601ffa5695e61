import { computed, inject } from '@angular/core';
import { patchState, signalStoreFeature, withComputed, withMethods, withState } from '@ngrx/signals';
import type { XtreamCredentials, XtreamPortalStatus } from '~common/portals/xtream-answers';
import type { XtreamPlaylistRecord } from '~common/portals/xtream-records';
import { createLogger } from '~/core/logging/logger';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamAccounts } from '~/playlists/xtream/xtream-accounts.service';

/** The open source: how it is reached, and what its server says of the account. */
export function withPortal() {
  return signalStoreFeature(
    withState<{ currentPlaylist: XtreamPlaylistRecord | null }>({ currentPlaylist: null }),
    withComputed(({ currentPlaylist }) => {
      const accounts = inject(XtreamAccounts);
      const account = computed(() => xtreamAccountOf(currentPlaylist()));
      return {
        playlistId: computed(() => currentPlaylist()?.id ?? null),
        /** With what the server has said so far. Null for a source without a login. */
        credentials: computed(
          (): XtreamCredentials | null => {
            const login = account();
            return login && accounts.known(login);
          },
          { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
        ),
        /** `active` also until the server has answered. */
        portalStatus: computed((): XtreamPortalStatus => {
          const login = account();
          return login ? accounts.statusOf(login) : 'active';
        }),
        /** Of `unavailable`. */
        portalFailure: computed((): unknown => {
          const login = account();
          return login && accounts.failureOf(login);
        }),
      };
    }),
    withMethods((store) => {
      const accounts = inject(XtreamAccounts);
      const playlists = inject(PlaylistsService);
      const logger = createLogger('withPortal');

      /** The guide of a source that is opened again does not have to wait for it. */
      async function rememberTimezone(
        { id, serverTimezone: before }: XtreamPlaylistRecord,
        account: XtreamCredentials,
      ): Promise<void> {
        const { serverTimezone } = accounts.known(account);
        if (!serverTimezone || serverTimezone === before) return;
        await playlists.updatePlaylistMetaIfCurrent(
          { _id: id, serverTimezone },
          ({ serverUrl, username, password }) =>
            serverUrl === account.serverUrl && username === account.username && password === account.password,
        );
      }

      return {
        setCurrentPlaylist(currentPlaylist: XtreamPlaylistRecord | null): void {
          patchState(store, { currentPlaylist });
        },

        /** Asks the server for the state of the account. Never rejects. */
        async checkPortalStatus(): Promise<void> {
          const playlist = store.currentPlaylist();
          const account = xtreamAccountOf(playlist);
          if (!playlist || !account) return;
          await accounts.check(account);
          await rememberTimezone(playlist, account).catch((error: unknown) =>
            logger.error('The time zone of a server could not be stored:', error),
          );
        },

        /** As `portalStatus`, after a moment where the server is being asked. */
        async getSettledPortalStatus(): Promise<XtreamPortalStatus> {
          const account = xtreamAccountOf(store.currentPlaylist());
          return account ? accounts.settledStatusOf(account) : 'active';
        },

        /** The login with the formats that the account allows, for which it waits a moment. */
        async getStreamCredentials(): Promise<XtreamCredentials | null> {
          const account = xtreamAccountOf(store.currentPlaylist());
          return account && accounts.complete(account);
        },
      };
    }),
  );
}
