import { computed, inject } from '@angular/core';
import { patchState, signalStoreFeature, withComputed, withMethods, withState } from '@ngrx/signals';
import { xtreamAccountStatus } from '~common/portals/xtream-account-status';
import type {
  XtreamAccountInfo,
  XtreamCredentials,
  XtreamPortalStatus,
} from '~common/portals/xtream-answers';
import type { XtreamPlaylistRecord } from '~common/portals/xtream-records';
import { createLogger } from '~/core/logging/logger';
import { portalTimeZone } from '~/core/portals/portal-time';
import { readAllowedFormats } from '~/playlists/xtream/stream-addresses';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';

interface PortalState {
  currentPlaylist: XtreamPlaylistRecord | null;
  /** `active` also until the server has answered. */
  portalStatus: XtreamPortalStatus;
  /** What only the server can tell of the account. */
  serverFacts: Pick<XtreamCredentials, 'allowedOutputFormats' | 'serverTimezone'>;
}

const CLOSED: PortalState = { currentPlaylist: null, portalStatus: 'active', serverFacts: {} };

/** A stream is not kept waiting longer for what the server says of the account. */
const LONGEST_WAIT_MS = 3000;

/** The open source: how it is reached, and what its server says of the account. */
export function withPortal() {
  return signalStoreFeature(
    withState(CLOSED),
    withComputed(({ currentPlaylist, serverFacts }) => ({
      playlistId: computed(() => currentPlaylist()?.id ?? null),
      /** Null for a source without a login. */
      credentials: computed((): XtreamCredentials | null => {
        const { serverUrl, username, password, userAgent, serverTimezone } = currentPlaylist() ?? {};
        if (!serverUrl || !username || !password) return null;
        return { serverUrl, username, password, userAgent, serverTimezone, ...serverFacts() };
      }),
    })),
    withMethods((store) => {
      const api = inject(XtreamApiService);
      const dataSource = inject(XtreamDataSource);
      const logger = createLogger('withPortal');
      let check: Promise<void> | undefined;

      async function askServer(
        playlist: XtreamPlaylistRecord,
        credentials: XtreamCredentials,
      ): Promise<void> {
        // Of a source that was left, or has another login by now, only the time zone is kept.
        const isCurrent = (): boolean => store.currentPlaylist() === playlist;
        try {
          const answer = await api.getAccountInfo(credentials, { suppressErrorLog: true });
          const zone = portalTimeZone(answer.server_info);
          if (isCurrent()) {
            patchState(store, {
              portalStatus: xtreamAccountStatus(answer),
              serverFacts: { allowedOutputFormats: formatsOf(answer), ...(zone && { serverTimezone: zone }) },
            });
          }
          if (zone) await dataSource.rememberServerTimezone(playlist.id, credentials, zone);
        } catch (error) {
          logger.error('Error checking portal status', error);
          if (isCurrent() && !store.serverFacts().allowedOutputFormats)
            patchState(store, { portalStatus: 'unavailable' });
        }
      }

      return {
        setCurrentPlaylist(currentPlaylist: XtreamPlaylistRecord | null): void {
          check = undefined;
          patchState(store, { ...CLOSED, currentPlaylist });
        },

        /** Asks the server for the state of the account. Never rejects. */
        async checkPortalStatus(): Promise<XtreamPortalStatus> {
          const [playlist, credentials] = [store.currentPlaylist(), store.credentials()];
          if (!playlist || !credentials) return 'unavailable';
          await (check = askServer(playlist, credentials));
          return store.portalStatus();
        },

        /** The login with the formats that the account allows, for which it waits a moment. */
        async getStreamCredentials(): Promise<XtreamCredentials | null> {
          let timer: ReturnType<typeof setTimeout> | undefined;
          const limit = new Promise<void>((resolve) => (timer = setTimeout(resolve, LONGEST_WAIT_MS)));
          await Promise.race([check, limit]);
          clearTimeout(timer);
          return store.credentials();
        },
      };
    }),
  );
}

function formatsOf({ user_info }: XtreamAccountInfo): string[] | undefined {
  const formats = readAllowedFormats(user_info?.allowed_output_formats);
  return formats.length > 0 ? formats : undefined;
}
