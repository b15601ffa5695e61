import { computed, DestroyRef, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  patchState,
  signalStoreFeature,
  type,
  withComputed,
  withHooks,
  withMethods,
  withState,
} from '@ngrx/signals';
import type { EpgProgram } from '~common/guide-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import { stalkerIdString } from '../items/stalker-ids';
import type { StalkerChannel } from '../items/stalker-records';
import { readShortEpg, StalkerBulkGuide } from './stalker-guide-rows';

const HOUR_MS = 3_600_000;
const WEEK_HOURS = 168;
/** The host takes no longer answer than the week of about so many. */
const MOST_CHANNELS = 800;

interface OpenPortal {
  state: { currentPlaylist: PlaylistMeta | undefined };
  props: {
    portalKey: Signal<string | undefined>;
    selectedItvId: Signal<string>;
    itvFullChannelList: Signal<readonly StalkerChannel[]>;
  };
  methods: { askPortal(params: Record<string, string>, options?: StalkerRequestOptions): Promise<unknown> };
}

interface GuideState {
  /** What the portal has for all its channels; null where it couldn't give that. */
  _bulk: { portal: string; readAt: number; guide: StalkerBulkGuide | null } | null;
  isLoadingBulkItvEpg: boolean;
  /** Programmes of guide channels that the user chose, by channel; null for a channel without a choice. */
  _mapped: { portal: string; programs: ReadonlyMap<string, readonly EpgProgram[] | null> } | null;
}

/** Programmes of live channels. Nothing here rejects, and without a guide in the host nothing is asked. */
export function withStalkerEpg() {
  return signalStoreFeature(
    {
      state: type<OpenPortal['state']>(),
      props: type<OpenPortal['props']>(),
      methods: type<OpenPortal['methods']>(),
    },
    withState<GuideState>({ _bulk: null, isLoadingBulkItvEpg: false, _mapped: null }),
    withComputed((store) => {
      const bulk = computed(() =>
        store._bulk()?.portal === store.portalKey() ? (store._bulk()?.guide ?? null) : null,
      );
      const mapped = computed(() =>
        store._mapped()?.portal === store.portalKey() ? store._mapped()?.programs : undefined,
      );
      const programsOf = computed(() => {
        const [guide, chosen] = [bulk(), mapped()];
        return (channelId: unknown): readonly EpgProgram[] => {
          const id = stalkerIdString(channelId);
          return chosen?.get(id) ?? guide?.programsOf(id) ?? [];
        };
      });
      return {
        /** The programmes known of a channel, in order. */
        itvProgramsOf: programsOf,
        selectedItvEpgPrograms: computed(() => programsOf()(store.selectedItvId())),
      };
    }),
    withMethods((store) => {
      const runtime = inject(RuntimeService);
      const chosen = inject(ChosenGuideChannels);
      const logger = createLogger('withStalkerEpg');

      /** How often `clearMappedItvEpg` was called: what was being read then is of before. */
      let forgotten = 0;

      const programsOfGuideChannel = async (key: string, channel: string): Promise<EpgProgram[]> => {
        const programs = await askDesktopHost('getChannelPrograms', key);
        return programs.map((program) => ({ ...program, channel }));
      };

      return {
        /** The next programmes of one channel, as the portal has them now; null when it gives no answer. */
        async fetchChannelEpg(
          channelId: string | number,
          size = 10,
          options?: StalkerRequestOptions,
        ): Promise<EpgProgram[] | null> {
          if (!runtime.supportsEpg || !store.portalKey()) return [];
          const channel = stalkerIdString(channelId);
          const params = { action: 'get_short_epg', type: 'itv', ch_id: channel, size: String(size) };
          try {
            return readShortEpg(await store.askPortal(params, options), channel);
          } catch (error) {
            logger.error('Error loading short Stalker EPG', channel, size, error);
            return null;
          }
        },
        /** The week of all channels, at most once an hour. Large portals are not asked: their answer never arrives. */
        async ensureBulkItvEpg(): Promise<void> {
          const portal = store.portalKey();
          if (!runtime.supportsEpg || !portal || store.itvFullChannelList().length > MOST_CHANNELS) return;
          const known = store._bulk();
          if (known?.portal === portal && Date.now() - known.readAt < HOUR_MS) return;
          const reading = {
            portal,
            readAt: Date.now(),
            guide: known?.portal === portal ? known.guide : null,
          };
          patchState(store, { _bulk: reading, isLoadingBulkItvEpg: true });
          let guide = reading.guide;
          try {
            const params = { action: 'get_epg_info', type: 'itv', period: String(WEEK_HOURS) };
            guide = new StalkerBulkGuide(await store.askPortal(params, { background: true }));
          } catch (error) {
            logger.warn('Bulk Stalker EPG unavailable', error);
          }
          if (store._bulk() === reading)
            patchState(store, { _bulk: { ...reading, guide }, isLoadingBulkItvEpg: false });
        },
        /** Whether the user chose a guide channel for this one. */
        hasItvEpgMappingOverride(channelId: unknown): boolean {
          const mapped = store._mapped();
          return mapped?.portal === store.portalKey() && !!mapped?.programs.get(stalkerIdString(channelId));
        },
        /** Reads the programmes of guide channels that the user chose for any of these. */
        async applyMappedItvEpg(channelIds: readonly (string | number)[]): Promise<void> {
          const portal = store.portalKey();
          const playlistId = store.currentPlaylist()?._id;
          if (!runtime.supportsEpg || !portal || !playlistId) return;
          const known = store._mapped()?.portal === portal ? store._mapped()?.programs : undefined;
          const wanted = [...new Set(channelIds.map(stalkerIdString))].filter((id) => id && !known?.has(id));
          if (wanted.length === 0) return;
          const forgottenBefore = forgotten;
          try {
            const reading = wanted.map(async (id): Promise<[string, EpgProgram[] | null]> => {
              const key = chosen.keyOf(playlistId, id);
              return [id, key ? await programsOfGuideChannel(key, id) : null];
            });
            // A channel that fails is read again the next time.
            const found = (await Promise.allSettled(reading)).flatMap((result) =>
              result.status === 'fulfilled' ? [result.value] : [],
            );
            if (forgottenBefore !== forgotten || portal !== store.portalKey()) return;
            const others = store._mapped()?.portal === portal ? store._mapped()?.programs : undefined;
            patchState(store, { _mapped: { portal, programs: new Map([...(others ?? []), ...found]) } });
          } catch (error) {
            logger.warn('Stalker EPG mapping lookup failed', error);
          }
        },
        /** To be called when the user has chosen another guide channel. */
        clearMappedItvEpg(): void {
          forgotten += 1;
          patchState(store, { _mapped: null });
        },
      };
    }),
    withHooks((store) => ({
      onInit() {
        inject(EpgSourcesService)
          .changed$.pipe(takeUntilDestroyed(inject(DestroyRef)))
          .subscribe(() => {
            const channels = [...(store._mapped()?.programs.keys() ?? [])];
            store.clearMappedItvEpg();
            void store.applyMappedItvEpg(channels);
          });
      },
    })),
  );
}
