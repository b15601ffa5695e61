import {
  computed,
  DestroyRef,
  DOCUMENT,
  effect,
  inject,
  Injectable,
  linkedSignal,
  type Provider,
  type Signal,
  signal,
  untracked,
} from '@angular/core';
import type { ParentalLockMap } from '~common/bridge/bridge-records';
import type { StalkerCategoryType } from '~common/content-place';
import type { CategoryType } from '~common/portals/xtream-records';
import type { AppSettings } from '~common/settings/app-settings';
import { normalizeRelockMinutes } from '~common/settings/settings-rules';
import { createLatestRequestTracker, createSerialQueue } from '~/core/async/request-order';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { type DeleteCleanup, PLAYLIST_DELETE_CLEANUP } from '~/playlists/records/delete-cleanup';
import { IdleRelock } from './idle-relock';
import {
  editLockMap,
  hasLocks,
  lockedIdsOf,
  type LockList,
  m3uGroups,
  NO_LOCKS,
  stalkerCategories,
  withoutPlaylist,
  xtreamCategories,
} from './lock-map';
import { LockMirror } from './lock-mirror';
import { lockStateOf } from './lock-state';
import { PARENTAL_LOCK_PROMPT, type ParentalLockPromptOptions } from './parental-lock-pin-prompt.service';
import { ParentalLockStorage } from './parental-lock-storage';
import { hashPin, type PinRecord, verifyPin } from './pin/pin-hash';

/** The new list of locked ids, or a function that makes it of the current one. */
export type LockUpdate<Id> = readonly Id[] | ((current: readonly Id[]) => readonly Id[]);

const TEXTS = 'PARENTAL_LOCK.PIN_DIALOG';
const UNLOCK = { titleKey: `${TEXTS}.UNLOCK_TITLE`, actionKey: `${TEXTS}.UNLOCK` };
const CHOOSE = { titleKey: `${TEXTS}.SET_TITLE`, actionKey: `${TEXTS}.SAVE` };
const CONFIRM = {
  titleKey: `${TEXTS}.CONFIRM_TITLE`,
  descriptionKey: `${TEXTS}.CONFIRM_DESCRIPTION`,
  actionKey: `${TEXTS}.CONFIRM`,
};
const TURN_OFF = { ...CONFIRM, actionKey: `${TEXTS}.TURN_OFF` };

/** Sent to the other windows when the PIN or a lock has changed; with a value also when the lock was switched. */
interface LockMessage {
  isSwitchedOn?: boolean;
}

/**
 * Locks categories behind a PIN. While it is active, they and all that is in them are to be left out everywhere.
 *
 * It begins locked, and until `initialize` has ended everything counts as locked. Unlocking lasts until the page goes.
 */
@Injectable({ providedIn: 'root' })
export class ParentalLockService {
  private readonly settings = inject(SettingsStore);
  private readonly storage = inject(ParentalLockStorage);
  private readonly prompt = inject(PARENTAL_LOCK_PROMPT, { optional: true });
  private readonly logger = createLogger('ParentalLockService');
  private readonly mirror = new LockMirror();
  private readonly enqueueEdit = createSerialQueue();
  private readonly unlockings = createLatestRequestTracker();
  private readonly busyProbes = new Set<() => boolean>();
  private readonly idleRelock = new IdleRelock(
    inject(DOCUMENT),
    () => [...this.busyProbes].some((isBusy) => isBusy()),
    () => this.lock(),
  );
  private readonly otherWindows = new BroadcastChannel('tivox:parental-lock');
  private initializing?: Promise<void>;
  private unlocking?: Promise<boolean>;

  // What is known. Null: not read yet, or not readable.
  private readonly areSettingsRead = signal(false);
  private readonly isPinStored = signal<boolean | null>(null);
  private readonly locks = signal<ParentalLockMap | null>(null);
  private readonly isUnlocked = signal(false);
  private readonly state = computed(() =>
    lockStateOf({
      isSwitchedOn: this.areSettingsRead() ? this.settings.parentalLockEnabled() : null,
      hasPin: this.isPinStored(),
      knowsLocks: this.locks() !== null,
      hostFilters: this.mirror.answer().isFiltered,
      isUnlocked: this.isUnlocked(),
    }),
  );

  readonly enabled = computed(() => this.state().enabled);
  readonly unlocked = computed(() => this.state().unlocked);
  readonly active = computed(() => this.state().active);
  readonly withholdsEverything = computed(() => this.state().withholdsEverything);
  readonly hasPin = computed(() => this.isPinStored() === true);
  /** Minutes without interaction after which the program locks itself; 0 for never. */
  readonly relockMinutes = this.settings.parentalLockRelockMinutes;
  /** Another number whenever something may be withheld that was not, or the other way round. */
  readonly version: Signal<number> = linkedSignal<unknown, number>({
    source: () => [this.active(), this.withholdsEverything(), this.locks(), this.mirror.answer()],
    computation: (_state, previous) => (previous?.value ?? 0) + 1,
  }).asReadonly();

  constructor() {
    this.otherWindows.onmessage = ({ data }: MessageEvent<LockMessage>) => void this.followOtherWindow(data);
    inject(DestroyRef).onDestroy(() => {
      this.idleRelock.stop();
      this.otherWindows.close();
    });
    // Somebody else may have managed to read the settings after all.
    effect(() => {
      if (this.settings.storageFailure() !== 'load') untracked(() => void this.retrySettings());
    });
  }

  /** Reads everything, once for all callers, and never rejects: what can't be read counts as locked. */
  initialize(): Promise<void> {
    return (this.initializing ??= this.load());
  }

  /** Tells when the user is busy without touching anything. Answers how to take the probe away. */
  registerBusyProbe(isBusy: () => boolean): () => void {
    this.busyProbes.add(isBusy);
    return () => this.busyProbes.delete(isBusy);
  }

  lock(): void {
    this.unlockings.start();
    this.idleRelock.stop();
    this.isUnlocked.set(false);
    void this.synchronize();
  }

  /** Asks for the PIN when the lock is active. Answers whether it is open; all callers share one dialog. */
  requestUnlock(): Promise<boolean> {
    this.unlocking ??= this.askToUnlock().finally(() => (this.unlocking = undefined));
    return this.unlocking;
  }

  /**
   * The same for what gives away all of a source, such as its file or its address: who adds that anew has it without
   * locks. Nobody is asked where nothing is locked.
   */
  async requestFullAccess(playlistId: string): Promise<boolean> {
    await this.initialize();
    const isOpen = !this.withholdsEverything() && !hasLocks(this.locks()?.playlists[playlistId] ?? {});
    return isOpen || this.requestUnlock();
  }

  // The PIN and the settings

  /** Lets the user choose a PIN and switches the lock on, still unlocked. */
  async setupPin(): Promise<boolean> {
    await this.initialize();
    if (!(await this.ensureSettingsRead())) return false;
    const wasEnabled = this.enabled();
    if (wasEnabled && !(await this.confirmIfPinExists(CONFIRM))) return false;
    if (!(await this.choosePin())) return false;
    await this.unlock();
    if (wasEnabled || (await this.switchLock(true))) return true;
    this.lock();
    return false;
  }

  /** Switches the lock off after the PIN was entered. What is locked stays noted. */
  async disable(): Promise<boolean> {
    await this.initialize();
    if (!this.enabled()) return true;
    if (!(await this.confirmIfPinExists(TURN_OFF)) || !(await this.switchLock(false))) return false;
    this.lock();
    return true;
  }

  async changePin(): Promise<boolean> {
    await this.initialize();
    return this.hasPin() && (await this.confirmPin(CONFIRM)) && (await this.choosePin());
  }

  /** Answers false while the lock is active. */
  async setRelockMinutes(minutes: number): Promise<boolean> {
    await this.initialize();
    if (this.active() || !(await this.ensureSettingsRead())) return false;
    const isStored = await this.storeSettings(
      { parentalLockRelockMinutes: normalizeRelockMinutes(minutes) },
      { parentalLockRelockMinutes: this.relockMinutes() },
    );
    if (isStored && this.unlocked()) this.idleRelock.start(this.relockMinutes());
    return isStored;
  }

  // What is locked. These lists are the same whether the lock is active or not.

  lockedXtreamIds(playlistId: string, type: CategoryType): readonly number[] {
    return this.lockedIds(playlistId, xtreamCategories(type));
  }

  lockedStalkerIds(playlistId: string, type: StalkerCategoryType): readonly string[] {
    return this.lockedIds(playlistId, stalkerCategories(type));
  }

  lockedGroupTitles(playlistId: string): readonly string[] {
    return this.lockedIds(playlistId, m3uGroups);
  }

  // What is to be left out now

  /** Takes the provider's id, which is not the one of the category's row. */
  isXtreamCategoryLocked(playlistId: string, type: CategoryType, categoryId: unknown): boolean {
    return this.isLocked(playlistId, xtreamCategories(type), categoryId);
  }

  isStalkerCategoryLocked(playlistId: string, type: StalkerCategoryType, categoryId: unknown): boolean {
    return this.isLocked(playlistId, stalkerCategories(type), categoryId);
  }

  /** Channels without a group are in the group "". */
  isM3uGroupLocked(playlistId: string, groupTitle: string): boolean {
    return this.isLocked(playlistId, m3uGroups, groupTitle);
  }

  // Changes. They answer whether the new list is stored; while the lock is active it can only grow.

  setXtreamLocks(playlistId: string, type: CategoryType, update: LockUpdate<number>): Promise<boolean> {
    return this.edit(playlistId, xtreamCategories(type), update);
  }

  setStalkerLocks(
    playlistId: string,
    type: StalkerCategoryType,
    update: LockUpdate<string>,
  ): Promise<boolean> {
    return this.edit(playlistId, stalkerCategories(type), update);
  }

  setM3uLocks(playlistId: string, update: LockUpdate<string>): Promise<boolean> {
    return this.edit(playlistId, m3uGroups, update);
  }

  /** Right after a change the host may still answer as before; who asks it for a list then awaits this first. */
  hostFollows(): Promise<void> {
    return this.mirror.settled();
  }

  /** Answers whether it is known what is locked, after trying once more. */
  async ensureLocksReadable(): Promise<boolean> {
    await this.initialize();
    if (!this.locks()) await this.readLocks();
    if (!this.locks() && !this.active()) await this.replaceDamagedLocks();
    if (!this.mirror.answer().isFiltered) await this.synchronize();
    return this.locks() !== null;
  }

  /** For a program without sources: works while the lock is active too, and also on locks that can't be read. */
  clearAllLocks(): Promise<boolean> {
    return this.enqueueEdit(async () => {
      await this.initialize();
      try {
        await this.storage.writeLocks(NO_LOCKS);
      } catch (error) {
        this.logger.error('The parental lock store could not be rewritten.', error);
        return false;
      }
      await this.publishLocks(NO_LOCKS);
      return true;
    });
  }

  /** For a source that is gone: works while the lock is active too. Rejects when the locks can't be stored. */
  removePlaylistLocks(playlistId: string): Promise<void> {
    return this.enqueueEdit(async () => {
      await this.initialize();
      const { after } = await this.storage.changeLocks((locks) =>
        playlistId in locks.playlists ? withoutPlaylist(locks, playlistId) : null,
      );
      if (after) await this.publishLocks(after);
    });
  }

  private async load(): Promise<void> {
    await Promise.all([this.readSettings(), this.readPin(), this.readLocks()]);
    await this.synchronize();
  }

  private async readSettings(): Promise<void> {
    await this.settings.loadSettings();
    if (this.settings.storageFailure() !== null) return;
    try {
      if (await this.storage.isSwitchLost())
        await this.settings.updateSettings({ parentalLockEnabled: true });
      this.areSettingsRead.set(true);
    } catch (error) {
      this.logger.error('Failed to load the parental lock state.', error);
    }
  }

  private async ensureSettingsRead(): Promise<boolean> {
    if (!this.areSettingsRead()) {
      await this.readSettings();
      // They may say that the lock is off.
      await this.synchronize();
    }
    return this.areSettingsRead();
  }

  private async retrySettings(): Promise<void> {
    if (!this.initializing) return;
    await this.initializing;
    if (!this.locks()) await this.readLocks();
    await this.ensureSettingsRead();
  }

  /** Read anew for each check: another window may have changed it. */
  private async readPin(): Promise<PinRecord | null> {
    try {
      const record = await this.storage.readPin();
      this.isPinStored.set(record !== null);
      return record;
    } catch (error) {
      this.logger.error('Failed to load the parental lock state.', error);
      this.isPinStored.set(null);
      return null;
    }
  }

  private async isPinLost(): Promise<boolean> {
    await this.readPin();
    return this.isPinStored() === false;
  }

  private async readLocks(): Promise<void> {
    try {
      this.locks.set(await this.storage.readLocks());
    } catch (error) {
      this.logger.error('Failed to load the parental lock state.', error);
      this.locks.set(null);
    }
  }

  private async replaceDamagedLocks(): Promise<void> {
    try {
      this.locks.set(await this.storage.replaceDamagedLocks());
    } catch (error) {
      this.logger.error('The parental lock store could not be rewritten.', error);
    }
  }

  /** The host filters its lists itself. */
  private synchronize(): Promise<boolean> {
    return this.mirror.update({ active: this.active(), locks: this.locks() ?? undefined });
  }

  private async followOtherWindow({ isSwitchedOn }: LockMessage): Promise<void> {
    await this.initialize();
    await Promise.all([this.readPin(), this.readLocks()]);
    if (isSwitchedOn === undefined || isSwitchedOn === this.settings.parentalLockEnabled()) return;
    this.lock();
    // It is stored already; here it comes into effect.
    await this.settings.updateSettings({ parentalLockEnabled: isSwitchedOn }).catch(() => undefined);
  }

  private async askToUnlock(): Promise<boolean> {
    await this.initialize();
    if (!this.active()) return true;
    await this.ensureLocksReadable();
    if (!this.hasPin() && (await this.isPinLost())) {
      this.prompt?.reportLostPin();
      return false;
    }
    return (await this.confirmPin(UNLOCK)) && (await this.unlock());
  }

  /** The host first, so that lists are read once. Answers false when the lock was closed meanwhile. */
  private async unlock(): Promise<boolean> {
    const ticket = this.unlockings.start();
    await this.mirror.update({ active: false });
    if (!this.unlockings.isLatest(ticket)) return false;
    this.isUnlocked.set(true);
    this.idleRelock.start(this.relockMinutes());
    return true;
  }

  private async confirmPin(texts: ParentalLockPromptOptions): Promise<boolean> {
    if (!this.prompt || this.isPinStored() === false) return false;
    let isRight = false;
    const verify = async (pin: string): Promise<boolean> => {
      const record = await this.readPin();
      isRight = record !== null && (await verifyPin(pin, record));
      return isRight;
    };
    // Whatever a dialog answers, without the right PIN nothing opens.
    return (await this.prompt.open({ ...texts, verify })) !== null && isRight;
  }

  /** Without a PIN nobody could ever open the lock or switch it off. */
  private async confirmIfPinExists(texts: ParentalLockPromptOptions): Promise<boolean> {
    return this.isPinStored() === false || (await this.confirmPin(texts));
  }

  private async choosePin(): Promise<boolean> {
    const pin = (await this.prompt?.open(CHOOSE)) ?? null;
    if (pin === null) return false;
    try {
      await this.storage.writePin(await hashPin(pin));
    } catch (error) {
      this.logger.error('Failed to store the parental lock PIN.', error);
      return false;
    }
    this.isPinStored.set(true);
    this.tellOtherWindows({});
    return true;
  }

  private async switchLock(isSwitchedOn: boolean): Promise<boolean> {
    const isStored = await this.storeSettings(
      { parentalLockEnabled: isSwitchedOn },
      { parentalLockEnabled: !isSwitchedOn },
    );
    if (isStored) this.tellOtherWindows({ isSwitchedOn });
    return isStored;
  }

  /** Stores the settings here and in the host, or neither. */
  private async storeSettings(
    changes: Partial<AppSettings>,
    previous: Partial<AppSettings>,
  ): Promise<boolean> {
    try {
      await this.settings.updateSettings(changes);
      this.areSettingsRead.set(true);
      const answer = await desktopBridge()?.updateSettings(changes);
      if (answer?.success === false) throw new Error(answer.error);
      return true;
    } catch (error) {
      this.logger.error('Failed to store the settings of the parental lock.', error);
      // The store keeps in effect what it could not write.
      await this.settings.updateSettings(previous).catch(() => undefined);
      return false;
    }
  }

  private lockedIds<Id extends string | number>(playlistId: string, list: LockList<Id>): readonly Id[] {
    return lockedIdsOf(this.locks() ?? NO_LOCKS, playlistId, list);
  }

  private isLocked<Id extends string | number>(
    playlistId: string,
    list: LockList<Id>,
    value: unknown,
  ): boolean {
    if (!this.active()) return false;
    if (this.withholdsEverything()) return true;
    const id = list.toId(value);
    return id !== null && this.lockedIds(playlistId, list).includes(id);
  }

  private edit<Id extends string | number>(
    playlistId: string,
    list: LockList<Id>,
    update: LockUpdate<Id>,
  ): Promise<boolean> {
    const change = typeof update === 'function' ? update : (): readonly Id[] => update;
    return this.enqueueEdit(async () => {
      if (!(await this.ensureLocksReadable())) return false;
      try {
        const { before, after } = await this.storage.changeLocks((locks) =>
          editLockMap(locks, playlistId, list, change, !this.active()),
        );
        if (!after) return false;
        if (await this.publishLocks(after)) return true;
        await this.storage.writeLocks(before);
        await this.publishLocks(before);
      } catch (error) {
        this.logger.error('Failed to store the locked categories.', error);
      }
      return false;
    });
  }

  /** Puts stored locks into effect. Answers whether the host filters by them. */
  private async publishLocks(locks: ParentalLockMap): Promise<boolean> {
    const isFiltered = await this.mirror.update({ locks });
    this.locks.set(locks);
    this.tellOtherWindows({});
    return isFiltered;
  }

  private tellOtherWindows(message: LockMessage): void {
    this.otherWindows.postMessage(message);
  }
}

/** Takes the locks of a deleted source away with it. */
export function provideParentalLockDeleteCleanup(): Provider {
  return {
    provide: PLAYLIST_DELETE_CLEANUP,
    multi: true,
    useFactory: (): DeleteCleanup => {
      const lock = inject(ParentalLockService);
      return (playlistId) => lock.removePlaylistLocks(playlistId);
    },
  };
}
