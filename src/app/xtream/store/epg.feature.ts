/*
 * Keeps the guide listings of the selected live channel in the store, with whether they are
 * loading and whether the load failed. loadEpg empties the state, settles the credentials and lets
 * ask fetch the listings through the XMLTV fallback service, then writes what came back. Loads and
 * clears draw on one request tracker, so an answer that has been overtaken is dropped. The store
 * must already have the selected item, the playlist id and the credentials when this feature is
 * added.
 */
import { inject, type Signal } from '@angular/core';
import { patchState, signalStoreFeature, type, withMethods, withState } from '@ngrx/signals';
import type { XtreamCredentials, XtreamEpgListing } from '~common/portals/xtream-answers';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { XtreamXmltvFallback } from '~/epg/previews/xtream-xmltv-fallback.service';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';

interface EpgState {
  /** In the order of their beginning. */
  epgItems: readonly XtreamEpgListing[];
  isLoadingEpg: boolean;
  hasEpgFailed: boolean;
}

interface OpenSource {
  playlistId: Signal<string | null>;
  credentials: Signal<XtreamCredentials | null>;
}

/**
 * Also the state from which a load begins, so that programmes of the previous channel do not stand
 * under the new one.
 */
const NO_PROGRAMMES: EpgState = { epgItems: [], isLoadingEpg: false, hasEpgFailed: false };

/** The programmes of the selected channel. */
export function withEpg() {
  return signalStoreFeature(
    {
      state: type<{ selectedItem: XtreamContentRow | null }>(),
      props: type<OpenSource>(),
      methods: type<{ getStreamCredentials(): Promise<XtreamCredentials | null> }>(),
    },
    withState(NO_PROGRAMMES),
    withMethods((store) => {
      const api = inject(XtreamApiService);
      const chosen = inject(ChosenGuideChannels);
      const imported = inject(XtreamXmltvFallback);
      const runtime = inject(RuntimeService);
      const settings = inject(SettingsStore);
      const logger = createLogger('withEpg');
      const loads = createLatestRequestTracker();

      /** Null where the provider gave no answer. */
      async function ask(
        channel: XtreamContentRow,
        credentials: XtreamCredentials,
      ): Promise<XtreamEpgListing[] | null> {
        // An error becomes null and not an empty list, so that loadEpg can tell a failed load from
        // a channel without programmes.
        try {
          return await imported.resolveCurrentEpg({
            epgChannelId: chosen.keyOf(store.playlistId(), channel.xtream_id) ?? channel.epg_channel_id,
            preferUploaded: settings.preferUploadedEpgOverXtream(),
            fetchProvider: () => api.getFullEpg(credentials, channel.xtream_id, { suppressErrorLog: true }),
          });
        } catch (error) {
          logger.error('Error loading EPG', error);
          return null;
        }
      }

      return {
        /** Never rejects. To be called again when the guide sources or the channel's mapping have changed. */
        async loadEpg(): Promise<void> {
          // Started before the check below, so that selecting a film also outdates an answer still
          // on its way for a channel.
          const load = loads.start();
          // Read before any waiting, so that the load stays with this channel even if the
          // selection changes.
          const [channel, credentials] = [store.selectedItem(), store.credentials()];
          const canLoad = runtime.supportsEpg && channel?.type === 'live' && credentials !== null;
          patchState(store, { ...NO_PROGRAMMES, isLoadingEpg: canLoad });
          if (!canLoad) return;
          // Without the server's time zone its guide may be hours off.
          const account = credentials.serverTimezone ? credentials : await store.getStreamCredentials();
          // Where no fuller credentials come back, the login read at the start has to do.
          const epgItems = await ask(channel, account ?? credentials);
          // The newer load or clear owns the state by now, the loading flag included.
          if (!loads.isLatest(load)) return;
          patchState(store, {
            epgItems: epgItems ?? [],
            isLoadingEpg: false,
            hasEpgFailed: epgItems === null,
          });
        },
        clearEpg(): void {
          // Nothing is loaded here; the new start only outdates a load that is still running.
          loads.start();
          patchState(store, NO_PROGRAMMES);
        },
      };
    }),
  );
}
