import { inject, Injectable } from '@angular/core';
import type { ParentalLockMap } from '~common/bridge/bridge-records';
import type { AppSettings } from '~common/settings/app-settings';
import { SETTINGS_KEY } from '~/core/settings/settings-record-storage';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { isNewerLockMap, NO_LOCKS, readLockMap } from './lock-map';
import { isNewerPinRecord, type PinRecord, readPinRecord } from './pin/pin-hash';

const PIN_KEY = 'parental-lock-pin';
const LOCKS_KEY = 'parental-lock-map';

/** PIN and locked categories in the browser's database. Every method rejects when the record can't be read or written. */
@Injectable({ providedIn: 'root' })
export class ParentalLockStorage {
  private readonly database = inject(BROWSER_DATABASE);

  /** Null when there is no PIN, or a record that none could be checked against. */
  async readPin(): Promise<PinRecord | null> {
    const value: unknown = await this.database.read(['values'], ({ store }) => store.get(PIN_KEY));
    if (isNewerPinRecord(value)) throw new Error('The stored PIN belongs to a newer version of the program');
    return readPinRecord(value);
  }

  /**
   * Whether there is a PIN, but no record of the settings that tells of the lock. With such a record lost or damaged
   * the lock would seem to be off.
   */
  isSwitchLost(): Promise<boolean> {
    return this.database.read(['values'], async ({ store }) => {
      const settings = (await store.get(SETTINGS_KEY)) as Partial<AppSettings> | null | undefined;
      const isKnown = typeof settings?.parentalLockEnabled === 'boolean';
      return !isKnown && (await store.get(PIN_KEY)) !== undefined;
    });
  }

  async writePin(record: PinRecord): Promise<void> {
    await this.database.change(['values'], ({ store }) => store.put(record, PIN_KEY));
  }

  async readLocks(): Promise<ParentalLockMap> {
    return toLockMap(await this.database.read(['values'], ({ store }) => store.get(LOCKS_KEY)));
  }

  /**
   * Stores what the function makes of the locks as they are at this moment, so that what another window locked stays.
   * Changes nothing when the function gives null.
   */
  changeLocks(
    change: (locks: ParentalLockMap) => ParentalLockMap | null,
  ): Promise<{ before: ParentalLockMap; after: ParentalLockMap | null }> {
    return this.database.change(['values'], async ({ store }) => {
      const before = toLockMap(await store.get(LOCKS_KEY));
      const after = change(before);
      if (after) await store.put(after, LOCKS_KEY);
      return { before, after };
    });
  }

  async writeLocks(locks: ParentalLockMap): Promise<void> {
    await this.database.change(['values'], ({ store }) => store.put(locks, LOCKS_KEY));
  }

  /** Puts an empty map in the place of one that can't be read, unless a newer version of the program can. */
  replaceDamagedLocks(): Promise<ParentalLockMap> {
    return this.database.change(['values'], async ({ store }) => {
      const value: unknown = await store.get(LOCKS_KEY);
      const locks = readLockMap(value) ?? (isNewerLockMap(value) ? null : NO_LOCKS);
      if (!locks) throw new Error('The locked categories belong to a newer version of the program');
      await store.put(locks, LOCKS_KEY);
      return locks;
    });
  }
}

function toLockMap(value: unknown): ParentalLockMap {
  const locks = readLockMap(value);
  if (!locks) throw new Error('The stored list of locked categories has an unknown form');
  return locks;
}
