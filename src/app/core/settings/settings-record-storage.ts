import { inject, Injectable } from '@angular/core';
import { type AppSettings } from '~common/settings/app-settings';
import { normalizeSettings } from '~common/settings/settings-rules';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { type SettingsChanges, withChanges } from './settings-changes';

export const SETTINGS_KEY = 'settings';

/** The settings as the browser keeps them. Fails with a `BrowserStorageError`. */
@Injectable({ providedIn: 'root' })
export class SettingsRecordStorage {
  private readonly database = inject(BROWSER_DATABASE);

  async read(): Promise<AppSettings> {
    return normalizeSettings(await this.database.read(['values'], ({ store }) => store.get(SETTINGS_KEY)));
  }

  /**
   * Lays the changes over the record as it is at this moment, so that what another tab stored stays. A record that
   * can't be read is never written over. Where there is none, all settings are stored.
   */
  write(settings: AppSettings, changes: SettingsChanges): Promise<void> {
    return this.database.change(['values'], async ({ store }) => {
      const stored: unknown = await store.get(SETTINGS_KEY);
      const record = stored === undefined ? settings : withChanges(normalizeSettings(stored), changes);
      await store.put(record, SETTINGS_KEY);
    });
  }
}
