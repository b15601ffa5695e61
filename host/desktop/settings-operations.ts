/*
 * Keeps a copy of the settings in memory over those in the database, and answers the page's
 * requests to change them. Loading and changing take the same path: the database answers, the
 * answer is normalised and replaces the copy, and only then is `onChange` called. A change of the
 * phone settings also waits for the remote control, so that its problem reaches the page as the
 * result.
 */
import type { OpResult } from '../../common/bridge/bridge-records.ts';
import type { SettingsOperations, UpdateOperations } from '../../common/bridge/shell-operations.ts';
import type { AppSettings } from '../../common/settings/app-settings.ts';
import { normalizeSettings } from '../../common/settings/settings-rules.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import type { HostOperations, Push } from './bridge/host-operation.ts';
import type { RemoteControl } from './remote-control/remote-control.ts';
import { appUpdateStatus } from './update-operations.ts';

/** The host's copy of the settings. Whoever needs one reads it when it acts. */
export class HostSettings {
  readonly #database: DatabaseThreads;
  /**
   * Until `load` has finished, readers get what the rules make of no settings at all.
   */
  #current = normalizeSettings({});
  /** Called when they have been loaded, and after each change. */
  onChange: (settings: Readonly<AppSettings>) => void = () => {};

  constructor(database: DatabaseThreads) {
    this.#database = database;
  }

  get current(): Readonly<AppSettings> {
    return this.#current;
  }

  async load(): Promise<void> {
    this.#take(await this.#database.ask('readSettings'));
  }

  /** Rejects when the fields could not be stored. */
  async change(patch: Partial<AppSettings>): Promise<void> {
    this.#take(await this.#database.ask('changeSettings', patch));
  }

  /**
   * The copy is built from the answer alone; nothing is carried over from the former one.
   */
  #take(settings: Partial<AppSettings>): void {
    this.#current = normalizeSettings(settings);
    this.onChange(this.#current);
  }
}

type Operations = SettingsOperations & Pick<UpdateOperations, 'getAppUpdateStatus'>;

export function settingsOperations(
  settings: HostSettings,
  remoteControl: Pick<RemoteControl, 'problem'>,
  push: Push,
): HostOperations<Operations> {
  async function change(patch: Partial<AppSettings>): Promise<OpResult> {
    // Taken before the change: `#take` puts a new object in place of this one, which therefore
    // keeps the old values to compare with.
    const before = settings.current;
    await settings.change(patch);
    const { updateChannel, remoteControl: isForPhones, remoteControlPort } = settings.current;
    if (updateChannel !== before.updateChannel)
      push('onAppUpdateStatusChange', appUpdateStatus(updateChannel));
    // Others take their change back when they hear of a failure.
    const isNewForPhones =
      isForPhones !== before.remoteControl || remoteControlPort !== before.remoteControlPort;
    // By now the settings are stored, and an error here doesn't undo that. With only
    // `updateChannel` changed, the port isn't tried and the answer is success.
    const error = isNewForPhones ? await remoteControl.problem() : undefined;
    return error === undefined ? { success: true } : { success: false, error };
  }
  return {
    updateSettings: change,
    getAppUpdateStatus: () => appUpdateStatus(settings.current.updateChannel),
  };
}
