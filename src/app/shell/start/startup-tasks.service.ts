import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import { firstValueFrom, interval } from 'rxjs';
import type { AppLanguage, AppSettings } from '~common/settings/app-settings';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { AUTO_UPDATE, DataService } from '~/core/data/data.service';
import { EpgService } from '~/core/epg/epg.service';
import { DateLocalesService } from '~/core/locale/date-locales.service';
import { readPreferredLanguage } from '~/core/locale/preferred-language';
import { createDebugLogger, createLogger } from '~/core/logging/logger';
import { SettingsRecordStorage } from '~/core/settings/settings-record-storage';
import { SettingsService } from '~/core/settings/settings.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';

/** The host passes over guides that are fresh. */
const NEXT_GUIDES_MS = 6 * 3_600_000;

const debug = createDebugLogger('AppComponent');

/** What happens once after the page has loaded: language, theme, stale guides, and lists that refresh by themselves. */
@Injectable({ providedIn: 'root' })
export class StartupTasksService {
  private readonly store = inject(Store);
  private readonly actions = inject(Actions);
  private readonly dateLocales = inject(DateLocalesService);
  private readonly settings = inject(SettingsService);
  private readonly settingsStore = inject(SettingsStore);
  private readonly settingsRecord = inject(SettingsRecordStorage);
  private readonly epg = inject(EpgService);
  private readonly data = inject(DataService);
  private readonly logger = createLogger('AppComponent');

  constructor() {
    // A window may stay open for weeks.
    interval(NEXT_GUIDES_MS)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.epg.fetchEpg(this.settingsStore.epgUrl()));
  }

  /** Resolves when theme, texts and icons are there. Rejects when there are no texts in any language. */
  async run(): Promise<void> {
    // Browsers load a font when it is drawn first, and the page would stand there without icons.
    const icons = document.fonts?.load('24px "Material Icons Round"').catch(() => undefined);
    void this.triggerAutoUpdatePlaylists();
    this.store.dispatch(PlaylistActions.loadPlaylists());
    const language = await this.initSettings();
    const hasTexts = (await this.dateLocales.use(language)) || (await this.dateLocales.use('en'));
    if (!hasTexts) throw new Error('The texts of the program could not be loaded');
    await icons;
  }

  /** Reads the stored record itself, so that language and theme don't wait for the settings' checks. */
  private async initSettings(): Promise<AppLanguage> {
    let settings: AppSettings;
    try {
      settings = await this.settingsRecord.read();
    } catch {
      // The settings store reports it; theme and language are those of the last time.
      return readPreferredLanguage();
    }
    const { theme, language, epgUrl } = settings;
    this.settings.changeTheme(theme);
    void this.tellHost(settings);
    void this.epg.fetchEpg(epgUrl);
    return language;
  }

  /** A crash may have come between storing a change here and there. Folder and parental lock are told by their owners. */
  private async tellHost({
    downloadFolder: _folder,
    parentalLockEnabled: _isLockOn,
    parentalLockRelockMinutes: _minutes,
    ...settings
  }: AppSettings): Promise<void> {
    try {
      await desktopBridge()?.updateSettings(settings);
    } catch (error) {
      this.logger.warn('The host could not take over the settings:', error);
    }
  }

  private async triggerAutoUpdatePlaylists(): Promise<void> {
    await firstValueFrom(this.actions.pipe(ofType(PlaylistActions.loadPlaylistsSuccess)));
    const playlists = await firstValueFrom(this.store.select(selectAllPlaylists));
    const refreshing = playlists.filter(({ autoRefresh }) => autoRefresh === true);
    if (refreshing.length === 0) return;
    debug(`Auto-updating ${refreshing.length} playlist(s) on startup`);
    await this.data.sendIpcEvent(AUTO_UPDATE, refreshing);
  }
}
