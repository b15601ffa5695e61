import type { ExternalPlayerOperations } from '../../common/bridge/player-operations.ts';
import type { SettingsOperations, UpdateOperations } from '../../common/bridge/shell-operations.ts';
import type { AppSettings } from '../../common/settings/app-settings.ts';
import { normalizeSettings } from '../../common/settings/settings-rules.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import type { HostOperations, Push } from './bridge/host-operation.ts';
import { appUpdateStatus } from './update-operations.ts';

/** The host's copy of the settings. Whoever needs one reads it when it acts. */
export class HostSettings {
  readonly #database: DatabaseThreads;
  #current = normalizeSettings({});

  constructor(database: DatabaseThreads) {
    this.#database = database;
  }

  get current(): Readonly<AppSettings> {
    return this.#current;
  }

  async load(): Promise<void> {
    this.#current = normalizeSettings(await this.#database.ask('readSettings'));
  }

  /** Rejects when the fields could not be stored. */
  async change(patch: Partial<AppSettings>): Promise<void> {
    this.#current = normalizeSettings(await this.#database.ask('changeSettings', patch));
  }
}

type Operations = SettingsOperations &
  Pick<UpdateOperations, 'getAppUpdateStatus'> &
  Pick<ExternalPlayerOperations, 'setMpvPlayerPath' | 'setVlcPlayerPath'>;

export function settingsOperations(settings: HostSettings, push: Push): HostOperations<Operations> {
  async function change(patch: Partial<AppSettings>) {
    const { updateChannel: previous } = settings.current;
    await settings.change(patch);
    const { updateChannel } = settings.current;
    if (updateChannel !== previous) push('onAppUpdateStatusChange', appUpdateStatus(updateChannel));
    return { success: true };
  }
  return {
    updateSettings: change,
    getAppUpdateStatus: () => appUpdateStatus(settings.current.updateChannel),
    setMpvPlayerPath: (mpvPlayerPath) => change({ mpvPlayerPath }),
    setVlcPlayerPath: (vlcPlayerPath) => change({ vlcPlayerPath }),
  };
}
