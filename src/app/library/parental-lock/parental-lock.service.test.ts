import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { SettingsStore } from '~/core/settings/settings.store';
import { BrowserDatabase } from '~/core/storage/browser-database';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { ParentalLockService } from './parental-lock.service';
import { PARENTAL_LOCK_PROMPT, type ParentalLockPrompt } from './parental-lock-pin-prompt.service';
import { standInHost } from '../../../testing/desktop-host';

/**
 * Lives as long as the test run. `openPage` hands the same instance to page after page, which is
 * why records have to be cleared before a test.
 */
const database = new BrowserDatabase();
/**
 * Writes past the service, so an open page gets no message and keeps what it has read.
 */
const store = (key: string, value: unknown): Promise<unknown> =>
  database.change(['values'], ({ store: values }) => values.put(value, key));
const stored = (key: string): Promise<unknown> =>
  database.read(['values'], ({ store: values }) => values.get(key));

/** Types this PIN into every dialog; null goes back. */
let typed: string | null;
/**
 * Has to run `verify` as a dialog would: the service notes the right PIN inside that callback and
 * opens nothing on the answer alone. Where a new PIN is chosen there is no `verify`, and `typed`
 * is taken as it is.
 */
const prompt: ParentalLockPrompt = {
  open: vi.fn<ParentalLockPrompt['open']>(async ({ verify }) => {
    return typed !== null && (!verify || (await verify(typed))) ? typed : null;
  }),
  reportLostPin: vi.fn(),
};

/** The lock after a start or a reload. */
function openPage(): ParentalLockService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: BROWSER_DATABASE, useValue: database },
      { provide: PLAYLIST_EPG_URLS, useValue: () => Promise.resolve([]) },
      { provide: PARENTAL_LOCK_PROMPT, useValue: prompt },
    ],
  });
  return TestBed.inject(ParentalLockService);
}

/** A page whose lock is on, with the PIN 1234 and the group "Adults" locked. */
async function openLockedPage(): Promise<ParentalLockService> {
  // The setup leaves this first page unlocked, so the list may be set freely. The second page
  // starts with nothing unlocked and knows the lock from the records alone.
  const lock = openPage();
  await lock.setupPin();
  await lock.setM3uLocks('a', ['Adults']);
  const reloaded = openPage();
  await reloaded.initialize();
  return reloaded;
}

/**
 * Reads as [Adults, News]: after `openLockedPage`, [true, false] means that just the stored lock
 * counts, [true, true] that everything is withheld, and [false, false] that the lock is open.
 */
const groups = (lock: ParentalLockService): boolean[] =>
  ['Adults', 'News'].map((group) => lock.isM3uGroupLocked('a', group));

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  typed = '1234';
  await database.change(['values'], ({ store: values }) => values.clear());
});
afterEach(() => {
  // Some tests leave `read` or `change` of the shared database replaced; without this the next
  // test would begin with a storage that rejects.
  vi.restoreAllMocks();
  TestBed.resetTestingModule();
});

describe('with a PIN', () => {
  it('is open after the setup, and locked again after a reload', async () => {
    const lock = openPage();
    expect(await lock.setupPin()).toBe(true);
    expect([lock.enabled(), lock.unlocked(), lock.hasPin()]).toEqual([true, true, true]);
    expect(await lock.setM3uLocks('a', (titles) => [...titles, 'Adults'])).toBe(true);
    expect(groups(lock)).toEqual([false, false]);

    const reloaded = openPage();
    // Nothing is read yet, so "News" counts as locked too, although no record names it.
    expect([reloaded.withholdsEverything(), ...groups(reloaded)]).toEqual([true, true, true]);
    await reloaded.initialize();
    expect([reloaded.withholdsEverything(), ...groups(reloaded)]).toEqual([false, true, false]);
  });

  it('opens for the right PIN only, with one dialog for all who ask', async () => {
    const lock = await openLockedPage();
    typed = '4321';
    expect(await lock.requestUnlock()).toBe(false);
    // Answers a text without ever calling `verify`. The answer is not null, yet the lock stays
    // closed because no PIN was found right.
    vi.mocked(prompt.open).mockResolvedValueOnce('');
    expect(await lock.requestUnlock()).toBe(false);
    // The setup and the two failed attempts have called the prompt already; the count below is to
    // cover the two simultaneous requests alone.
    vi.mocked(prompt.open).mockClear();
    typed = '1234';
    expect(await Promise.all([lock.requestUnlock(), lock.requestUnlock()])).toEqual([true, true]);
    expect(prompt.open).toHaveBeenCalledOnce();
    expect(groups(lock)).toEqual([false, false]);
  });

  it('asks for the old PIN before it takes a new one or goes off', async () => {
    const lock = await openLockedPage();
    typed = '9999';
    expect([await lock.setupPin(), await lock.changePin(), await lock.disable()]).toEqual([
      false,
      false,
      false,
    ]);
    expect(lock.active()).toBe(true);
    typed = '1234';
    expect(await lock.disable()).toBe(true);
    // The list of locked titles does not depend on the lock being on, so "Adults" is still noted
    // for the next time it is switched on.
    expect([lock.enabled(), ...lock.lockedGroupTitles('a')]).toEqual([false, 'Adults']);
  });

  it('is asked for before a source with locks is given away whole', async () => {
    const lock = await openLockedPage();
    typed = null;
    // Source "b" has no locks and is given without a dialog; "a" has one, and going back from the
    // dialog refuses it.
    expect([await lock.requestFullAccess('a'), await lock.requestFullAccess('b')]).toEqual([false, true]);
    typed = '1234';
    expect([await lock.requestFullAccess('a'), lock.unlocked()]).toEqual([true, true]);
  });

  it('tells when the PIN got lost, and can then be switched off without', async () => {
    // The setting says on while no PIN is stored. Asking for one would shut the user out for good,
    // so `disable` skips the question in this state.
    await store('settings', { parentalLockEnabled: true });
    const lock = openPage();
    expect(await lock.requestUnlock()).toBe(false);
    expect(prompt.reportLostPin).toHaveBeenCalled();
    expect(await lock.disable()).toBe(true);
    expect(lock.enabled()).toBe(false);
  });

  it('stays off when the setting could not be stored', async () => {
    const lock = openPage();
    await lock.initialize();
    // By the time this rejects, the new PIN is stored and the page unlocked. `setupPin` must
    // therefore lock again, or `unlocked` would stay true.
    vi.spyOn(TestBed.inject(SettingsStore), 'updateSettings').mockRejectedValue(new Error('disk'));
    expect(await lock.setupPin()).toBe(false);
    expect([lock.enabled(), lock.unlocked()]).toEqual([false, false]);
  });
});

describe('changes of locks', () => {
  it('only add locks while it is active; a deleted source takes its own away all the same', async () => {
    const lock = await openLockedPage();
    const { version } = lock;
    const before = version();
    // This list would drop "Adults", which an active lock refuses; the next one keeps it and adds
    // "News", so it passes.
    expect(await lock.setM3uLocks('a', ['News'])).toBe(false);
    expect(await lock.setM3uLocks('a', ['Adults', 'News'])).toBe(true);
    expect(groups(lock)).toEqual([true, true]);
    expect(version()).not.toBe(before);
    await lock.removePlaylistLocks('a');
    expect(groups(lock)).toEqual([false, false]);
  });

  it('keep what another window locked', async () => {
    const lock = await openLockedPage();
    // The open page still remembers "Adults" for "a", but the change is made on the stored map.
    // There "a" has no titles, so the function gets an empty list and gives ["News"], while "b" is
    // kept.
    await store('parental-lock-map', { version: 1, playlists: { b: { m3u: ['XXX'] } } });
    await lock.setM3uLocks('a', (titles) => [...titles, 'News']);
    expect(await stored('parental-lock-map')).toEqual({
      version: 1,
      playlists: { a: { m3u: ['News'] }, b: { m3u: ['XXX'] } },
    });
  });

  it('fail when they are not stored', async () => {
    const lock = await openLockedPage();
    // The failing write comes before the new list is put into effect, so the page goes on with
    // "Adults" alone.
    vi.spyOn(database, 'change').mockRejectedValueOnce(new Error('disk'));
    expect(await lock.setM3uLocks('a', ['Adults', 'News'])).toBe(false);
    expect(groups(lock)).toEqual([true, false]);
  });
});

describe('with something unreadable', () => {
  // The last column tells whether locks can be set again after unlocking. A damaged map is
  // replaced by an empty one, but a newer version's map is left untouched, so edits keep failing.
  it.each([
    ['locks of another form', { 'parental-lock-map': 'damaged' }, true],
    ['locks of a newer program', { 'parental-lock-map': { version: 2, groups: [] } }, false],
  ])('withholds everything for %s until the PIN is entered', async (_name, records, isRepaired) => {
    await openLockedPage();
    for (const [key, value] of Object.entries(records)) await store(key, value);
    const lock = openPage();
    await lock.initialize();
    expect([lock.withholdsEverything(), ...groups(lock)]).toEqual([true, true, true]);
    // The lock is still active here, so the unreadable map may not be replaced yet: otherwise
    // anyone could empty the list without the PIN.
    expect(await lock.setM3uLocks('a', ['News'])).toBe(false);

    expect(await lock.requestUnlock()).toBe(true);
    expect(groups(lock)).toEqual([false, false]);
    expect(await lock.setM3uLocks('a', ['News'])).toBe(isRepaired);
  });

  it('withholds only what is locked once the storage can be read after all', async () => {
    await openLockedPage();
    const read = vi.spyOn(database, 'read').mockRejectedValue(new Error('disk'));
    const lock = openPage();
    await lock.initialize();
    expect(groups(lock)).toEqual([true, true]);
    read.mockRestore();
    // A successful load ends the store's load failure, and the service's effect then reads locks
    // and settings again.
    await TestBed.inject(SettingsStore).loadSettings();
    await vi.waitFor(() => expect(groups(lock)).toEqual([true, false]));
  });

  it('counts as on when neither settings nor PIN can be read, until they can', async () => {
    await openLockedPage();
    await store('settings', { parentalLockEnabled: false });
    const read = vi.spyOn(database, 'read').mockRejectedValue(new Error('disk'));
    const lock = openPage();
    await lock.initialize();
    expect([lock.enabled(), lock.withholdsEverything()]).toEqual([true, true]);
    // Even the right PIN fails: a record that can't be read is unknown, not lost, so there is
    // nothing to check against and no way round the question.
    expect(await lock.requestUnlock()).toBe(false);

    read.mockRestore();
    await TestBed.inject(SettingsStore).updateSettings({ theme: 'DARK_THEME' });
    await vi.waitFor(() => expect(lock.enabled()).toBe(false));
  });

  it.each([['lost'], ['damaged']])('stays on when the record of the settings is %s', async (state) => {
    await openLockedPage();
    // Neither case leaves a boolean for the switch, and a PIN is stored, so the lock is switched
    // on again rather than taken for off.
    if (state === 'damaged') await store('settings', 'damaged');
    else await database.change(['values'], ({ store: values }) => values.delete('settings'));
    const lock = openPage();
    await lock.initialize();
    expect([lock.active(), ...groups(lock)]).toEqual([true, true, false]);
    expect(await lock.disable()).toBe(true);
  });

  it('says that a PIN is lost whose record is damaged', async () => {
    await openLockedPage();
    await store('parental-lock-pin', { version: 1, salt: '', iterations: 1, hash: '' });
    const lock = openPage();
    expect([await lock.requestUnlock(), lock.active()]).toEqual([false, true]);
    expect(prompt.reportLostPin).toHaveBeenCalled();
    expect(await lock.setupPin()).toBe(true);
  });

  it('lets no PIN in when its record is that of a newer version', async () => {
    await openLockedPage();
    // Unlike a damaged record, this one makes reading throw. The PIN then counts as unknown
    // instead of lost, so neither `disable` nor `setupPin` may skip asking for the old one.
    await store('parental-lock-pin', { version: 2 });
    const lock = openPage();
    expect([await lock.requestUnlock(), await lock.disable(), await lock.setupPin()]).toEqual([
      false,
      false,
      false,
    ]);
    expect(lock.active()).toBe(true);
  });
});

describe('with a host that filters', () => {
  const setState = vi.fn();
  const lastState = (): unknown => setState.mock.lastCall?.[0];

  beforeEach(() => {
    setState.mockReset().mockResolvedValue({ success: true });
    standInHost({ dbSetParentalLockState: setState });
  });

  it('tells it the state before the first lists are read, before opening and after locking', async () => {
    const lock = await openLockedPage();
    const locks = { version: 1, playlists: { a: { m3u: ['Adults'] } } };
    expect(lastState()).toEqual({ active: true, locks });
    // Runs while the host is being told to open. The page must still be active at that moment, as
    // it opens only after the host has answered; otherwise lists would be read from a host that
    // still filters.
    setState.mockImplementationOnce(() => {
      expect(lock.active()).toBe(true);
      return Promise.resolve({ success: true });
    });
    await lock.requestUnlock();
    expect(lastState()).toEqual({ active: false, locks });

    lock.lock();
    const { version } = lock;
    // Taken after the page has locked but before the host has answered. The number has to change
    // once more with that answer, so that lists are read again from a host that filters.
    const whileLocking = version();
    expect([lock.active(), lock.withholdsEverything()]).toEqual([true, false]);
    await vi.waitFor(() => expect(version()).not.toBe(whileLocking));
    expect(lastState()).toEqual({ active: true, locks });
  });

  it.each([
    ['refuses', () => setState.mockResolvedValue({ success: false })],
    ['fails', () => setState.mockRejectedValue(new Error('closed'))],
    ['cannot filter', () => standInHost({})],
  ])('withholds everything when the host %s, and changes no locks', async (_name, breakHost) => {
    const lock = await openLockedPage();
    breakHost();
    // The new list is stored first and then not confirmed by the host, so the service writes the
    // earlier map back; the stored record below shows "Adults" alone.
    expect(await lock.setM3uLocks('a', ['Adults', 'News'])).toBe(false);
    expect(lock.withholdsEverything()).toBe(true);
    expect(await stored('parental-lock-map')).toEqual({ version: 1, playlists: { a: { m3u: ['Adults'] } } });
  });

  it('leaves the host its own locks while the stored ones cannot be read', async () => {
    await openLockedPage();
    await store('parental-lock-map', 'damaged');
    await openPage().initialize();
    expect(lastState()).toEqual({ active: true, locks: undefined });
  });

  it('stays locked when it is locked while it opens', async () => {
    const lock = await openLockedPage();
    // Locking during the host call makes the running unlock outdated. It then answers false, and
    // the host is told last that the lock is active.
    setState.mockImplementationOnce(() => {
      lock.lock();
      return Promise.resolve({ success: true });
    });
    expect(await lock.requestUnlock()).toBe(false);
    expect([lock.active(), (lastState() as { active: boolean }).active]).toEqual([true, true]);
  });
});

it('follows what another window changes', async () => {
  const lock = openPage();
  await lock.initialize();
  // Has its own lock and settings store but shares database and prompt with the page. The two
  // services hear of each other through the broadcast channel, which does not deliver a message to
  // its sender.
  const otherWindow = createEnvironmentInjector(
    [ParentalLockService, SettingsStore],
    TestBed.inject(EnvironmentInjector),
  );
  const other = otherWindow.get(ParentalLockService);
  await other.setupPin();
  await other.setM3uLocks('a', ['Adults']);
  await vi.waitFor(() => expect(groups(lock)).toEqual([true, false]));
  // Unlocking is not shared: the other window stays open while this one has to ask for the PIN
  // itself.
  expect(other.unlocked()).toBe(true);
  expect(await lock.requestUnlock()).toBe(true);

  await other.disable();
  await vi.waitFor(() => expect(lock.enabled()).toBe(false));
  expect(lock.unlocked()).toBe(false);
  // Stops the second service's idle timer and closes its channel, so that it does not answer
  // messages of later tests.
  otherWindow.destroy();
});
