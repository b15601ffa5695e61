import { computed, inject, untracked } from '@angular/core';
import { getState, patchState, signalStore, withComputed, withMethods, withState } from '@ngrx/signals';
import type { EpgTrustOptions } from '~common/bridge/bridge-records';
import { type AppSettings, DEFAULT_SETTINGS } from '~common/settings/app-settings';
import { clampEpgOffsetMinutes, normalizeSettings } from '~common/settings/settings-rules';
import { createLatestRequestTracker, createSerialQueue } from '~/core/async/request-order';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { hasUrlListChanged } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { changesBetween, withChanges } from './settings-changes';
import { SettingsRecordStorage } from './settings-record-storage';

interface SettingsState extends AppSettings {
  /** What the browser's storage refused last: reading the settings, or keeping a change. */
  storageFailure: 'load' | 'save' | null;
}

const logger = createLogger('SettingsStore');

/** The settings in effect. Until they are loaded these are the defaults. */
export const SettingsStore = signalStore(
  { providedIn: 'root' },
  withState<SettingsState>({ ...DEFAULT_SETTINGS, storageFailure: null }),
  withComputed((store) => ({
    resolvedEpgOffsetMinutes: computed(() => clampEpgOffsetMinutes(store.epgOffsetMinutes())),
    resolvedEpgViewMode: computed(() => (store.epgViewMode() === 'list' ? 'list' : 'timeline')),
  })),
  withMethods((store) => {
    const storage = inject(SettingsRecordStorage);
    const epgSources = inject(EpgSourcesService);
    const embeddedMpv = inject(EmbeddedMpvSupportService);
    const getSettings = (): AppSettings => normalizeSettings(getState(store));
    const currentSettings = (): AppSettings => untracked(getSettings);

    /** What this page read from or gave to the storage. Where the settings in effect differ, they are to be stored. */
    let stored: AppSettings = DEFAULT_SETTINGS;
    let loading: Promise<void> | undefined;
    let reading: Promise<void> | undefined;
    const enqueueSave = createSerialQueue();
    const epgUrlChanges = createLatestRequestTracker();

    /** One reading for everybody; after a failure the next caller tries again. */
    function readOnce(): Promise<void> {
      reading ??= read().catch((error: unknown) => {
        reading = undefined;
        throw error;
      });
      return reading;
    }

    async function read(): Promise<void> {
      const record = await storage.read();
      const changedMeanwhile = changesBetween(stored, currentSettings());
      stored = record;
      patchState(store, withChanges(record, changedMeanwhile));
      if (store.player() === 'embedded-mpv') void verifyEmbeddedMpv();
    }

    /** Goes over to a web player for now; the stored choice stays, as the reason may pass. */
    async function verifyEmbeddedMpv(): Promise<void> {
      await embeddedMpv.ensureLoaded();
      if (embeddedMpv.isSupported()) {
        embeddedMpv.prepareWhenIdle();
      } else if (store.player() === 'embedded-mpv') {
        stored = { ...stored, player: DEFAULT_SETTINGS.player };
        patchState(store, { player: DEFAULT_SETTINGS.player });
      }
    }

    async function load(): Promise<void> {
      patchState(store, { storageFailure: null });
      try {
        await readOnce();
      } catch (error) {
        logger.error('Failed to load settings:', error);
        patchState(store, { storageFailure: 'load' });
        loading = undefined;
        return;
      }
      try {
        await epgSources.synchronize(store.epgUrl());
      } catch (error) {
        logger.warn('Could not reconcile cached EPG sources on startup.', error);
      }
    }

    async function save(): Promise<void> {
      await readOnce();
      const settings = currentSettings();
      const changes = changesBetween(stored, settings);
      await storage.write(settings, changes);
      stored = withChanges(stored, changes);
      patchState(store, { storageFailure: null });
    }

    return {
      /** A complete copy. */
      getSettings,

      getTrustOptions: (): EpgTrustOptions => ({
        trustedPrivateNetworkEpgUrls: store.trustedPrivateNetworkEpgUrls(),
        trustedInsecureTlsHosts: store.trustedInsecureTlsHosts(),
      }),

      /** Never rejects: `storageFailure` tells of a failure, and the next call tries again. */
      loadSettings: (): Promise<void> => (loading ??= load()),

      /**
       * Puts the given fields into effect at once, then stores them. Rejects when they could not be stored, and with
       * an `EpgSourcesReconcileError` when they are stored but the guide did not take over its new sources.
       */
      async updateSettings(
        patch: Partial<AppSettings>,
        { retryEpgCleanup = false }: { retryEpgCleanup?: boolean } = {},
      ): Promise<void> {
        const before = currentSettings();
        const given = Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined));
        const after = normalizeSettings({ ...before, ...given });
        const changed = Object.keys(changesBetween(before, after)) as (keyof AppSettings)[];
        patchState(store, Object.fromEntries(changed.map((field) => [field, after[field]])));

        const hasNewEpgSources = hasUrlListChanged(stored.epgUrl, patch.epgUrl);
        const epgUrlTicket = patch.epgUrl && epgUrlChanges.start();
        try {
          await enqueueSave(save);
        } catch (error) {
          logger.error('Failed to save settings:', error);
          patchState(store, { storageFailure: 'save' });
          // The host goes by the stored list.
          if (epgUrlTicket && epgUrlChanges.isLatest(epgUrlTicket))
            patchState(store, { epgUrl: stored.epgUrl });
          throw error;
        }
        if (store.player() === 'embedded-mpv') embeddedMpv.prepareWhenIdle();
        if (hasNewEpgSources || retryEpgCleanup) await epgSources.synchronize(store.epgUrl());
      },
    };
  }),
);
export type SettingsStore = InstanceType<typeof SettingsStore>;
