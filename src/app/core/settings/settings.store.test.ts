/*
 * Runs the settings store on one browser database that all tests share, so that what one page
 * stores another can read. A page is a new store from a reset test bed, with its own settings in
 * effect. The tests put a record into the database, open a page, load and change settings, and
 * compare what is in effect with what is stored. Storage failures are injected for a single call,
 * and the desktop host is simulated where guide sources or the embedded player need it.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type AppSettings, DEFAULT_SETTINGS } from '~common/settings/app-settings';
import { EpgSourcesReconcileError, PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { BrowserDatabase } from '~/core/storage/browser-database';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { SettingsStore } from './settings.store';
import { standInHost } from '../../../testing/desktop-host';

const database = new BrowserDatabase();
/**
 * Goes past the settings store, so the record can be partial, as { theme: 'DARK_THEME' } is.
 */
const store = (settings: unknown): Promise<unknown> =>
  database.change(['values'], ({ store: values }) => values.put(settings, 'settings'));
const stored = (): Promise<unknown> =>
  database.read(['values'], ({ store: values }) => values.get('settings'));

/** The settings as another tab or the next start has them. */
function openPage(): SettingsStore {
  // The reset makes the next injection build a new store. One handed out earlier stays usable,
  // which lets a test hold two pages at once.
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      { provide: BROWSER_DATABASE, useValue: database },
      { provide: PLAYLIST_EPG_URLS, useValue: () => Promise.resolve([]) },
    ],
  });
  return TestBed.inject(SettingsStore);
}

/**
 * Rejects the next call only; those after it reach the database again.
 */
const failOnce = (operation: 'read' | 'change'): unknown =>
  vi.spyOn(database, operation).mockRejectedValueOnce(new Error('disk'));

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  // The database outlives each test, so its records have to be cleared.
  await database.change(['values'], ({ store: values }) => values.clear());
});
afterEach(() => {
  vi.restoreAllMocks();
});

describe('loading', () => {
  it('reads what the last page stored, and fills in the rest', async () => {
    await openPage().updateSettings({ theme: 'DARK_THEME' });
    const settings = openPage();
    await settings.loadSettings();
    expect(settings.getSettings()).toEqual({ ...DEFAULT_SETTINGS, theme: 'DARK_THEME' });
    // There was no record at the first save, so all settings were stored and not just the theme.
    expect(await stored()).toEqual(settings.getSettings());
  });

  it('tries again after a failure', async () => {
    await store({ theme: 'DARK_THEME' });
    failOnce('read');
    const settings = openPage();
    await settings.loadSettings();
    // A failed load does not reject; the defaults stay in effect and only storageFailure tells of
    // it.
    expect([settings.theme(), settings.storageFailure()]).toEqual(['SYSTEM_THEME', 'load']);
    await settings.loadSettings();
    expect([settings.theme(), settings.storageFailure()]).toEqual(['DARK_THEME', null]);
  });

  it('keeps what is changed before the record has arrived', async () => {
    await store({ theme: 'DARK_THEME', coverSize: 'small' });
    const settings = openPage();
    // Not awaited, so that the change takes effect while the read is under way. The read then lays
    // the change over the record it brings.
    const loading = settings.loadSettings();
    const saving = settings.updateSettings({ coverSize: 'large' });
    await Promise.all([loading, saving]);
    expect([settings.theme(), settings.coverSize()]).toEqual(['DARK_THEME', 'large']);
    expect(await stored()).toMatchObject({ theme: 'DARK_THEME', coverSize: 'large' });
  });
});

describe('saving', () => {
  it('never writes over a record that it could not read', async () => {
    await store({ parentalLockEnabled: true });
    const settings = openPage();
    failOnce('read');
    await settings.loadSettings();
    // The first failure hits the load. A failed read is forgotten, so the save starts another one,
    // which has to fail too.
    failOnce('read');
    // A form hands over all fields, here mostly defaults for want of a record. Only the theme
    // differs from them and counts as a change.
    const form: AppSettings = { ...settings.getSettings(), theme: 'DARK_THEME' };
    await expect(settings.updateSettings(form)).rejects.toThrow('disk');
    expect([settings.theme(), settings.storageFailure()]).toEqual(['DARK_THEME', 'save']);
    expect(await stored()).toEqual({ parentalLockEnabled: true });

    // This time the read succeeds. The dark theme is still in effect but not stored, so it goes
    // into the record together with the new cover size.
    await settings.updateSettings({ coverSize: 'small' });
    const expected = { parentalLockEnabled: true, theme: 'DARK_THEME', coverSize: 'small' };
    expect(settings.getSettings()).toMatchObject(expected);
    expect(await stored()).toMatchObject(expected);
  });

  it('leaves the changes of another tab in place', async () => {
    // Both pages load before either saves, so the second one saves without knowing the changes of
    // the first.
    const [one, other] = [openPage(), openPage()];
    await Promise.all([one.loadSettings(), other.loadSettings()]);
    const rails = DEFAULT_SETTINGS.dashboardRails;
    const key = { enabled: false, apiKey: 'key' };
    const hidden = { ...rails, hero: false };
    await one.updateSettings({
      ...one.getSettings(),
      theme: 'DARK_THEME',
      tmdb: key,
      dashboardRails: hidden,
    });
    // Only members that differ from what this page loaded are written: enabled comes from here,
    // the key of the other tab stays, and the two hidden rails add up.
    await other.updateSettings({
      ...other.getSettings(),
      coverSize: 'small',
      tmdb: { enabled: true, apiKey: '' },
      dashboardRails: { ...rails, recentSources: false },
    });
    expect(await stored()).toMatchObject({
      theme: 'DARK_THEME',
      coverSize: 'small',
      tmdb: { enabled: true, apiKey: 'key' },
      dashboardRails: { ...rails, hero: false, recentSources: false },
    });
  });

  it('stores the latest of several changes at once', async () => {
    const settings = openPage();
    // Both patches are in effect before the first save writes. Normalizing cuts the offset of 9000
    // minutes to 720.
    await Promise.all([
      settings.updateSettings({ theme: 'DARK_THEME' }),
      settings.updateSettings({ theme: 'LIGHT_THEME', epgOffsetMinutes: 9000 }),
    ]);
    expect(await stored()).toMatchObject({ theme: 'LIGHT_THEME', epgOffsetMinutes: 720 });
  });
});

describe('guide sources', () => {
  const reconcileEpgSources = vi.fn();
  let settings: SettingsStore;
  beforeEach(async () => {
    reconcileEpgSources.mockReset().mockResolvedValue({ success: true });
    standInHost({ reconcileEpgSources });
    await store({ epgUrl: ['old'] });
    settings = openPage();
    // Loading already sends the stored list to the host, so each test begins with one recorded
    // call.
    await settings.loadSettings();
  });

  it('go to the host at the start and when they change', async () => {
    // Trimmed, ' old' is the address already stored, so the host is not asked again.
    await settings.updateSettings({ epgUrl: [' old'], theme: 'DARK_THEME' });
    expect(reconcileEpgSources.mock.calls).toEqual([[['old']]]);
    await settings.updateSettings({ epgUrl: ['new'] });
    // The empty patch changes nothing; the option alone sends the current list once more.
    await settings.updateSettings({}, { retryEpgCleanup: true });
    expect(reconcileEpgSources.mock.calls).toEqual([[['old']], [['new']], [['new']]]);
  });

  it('are stored also when the host does not take them', async () => {
    reconcileEpgSources.mockResolvedValue({ success: false });
    // The record is written before the host is asked, so a refusal leaves the new list stored and
    // is no storage failure.
    await expect(settings.updateSettings({ epgUrl: ['new'] })).rejects.toBeInstanceOf(
      EpgSourcesReconcileError,
    );
    expect(await stored()).toMatchObject({ epgUrl: ['new'] });
    expect(settings.storageFailure()).toBeNull();
  });

  it('go back to the stored ones when they could not be stored', async () => {
    failOnce('change');
    await expect(settings.updateSettings({ epgUrl: ['new'], theme: 'DARK_THEME' })).rejects.toThrow('disk');
    // Only the address list is taken back. The theme stays in effect and, still differing from the
    // stored one, goes along with the next save.
    expect([settings.epgUrl(), settings.theme()]).toEqual([['old'], 'DARK_THEME']);
    // The one call is that of loading; after a failed save the host is not asked.
    expect(reconcileEpgSources).toHaveBeenCalledOnce();
  });

  // Both changes carry the same list, so the value can't tell which is the latest. If the earlier
  // failure took the list back, the second save would find nothing to store.
  it('keep a later change when an earlier one could not be stored', async () => {
    failOnce('change');
    const earlier = settings.updateSettings({ epgUrl: ['new'] });
    const later = settings.updateSettings({ epgUrl: ['new'] });
    await expect(earlier).rejects.toThrow('disk');
    await later;
    expect(await stored()).toMatchObject({ epgUrl: ['new'] });
    expect(reconcileEpgSources).toHaveBeenLastCalledWith(['new']);
  });
});

describe('the embedded player', () => {
  const open = async (support: () => Promise<unknown>): Promise<SettingsStore> => {
    standInHost({ getEmbeddedMpvSupport: support });
    await store({ player: 'embedded-mpv' });
    const settings = openPage();
    await settings.loadSettings();
    return settings;
  };

  it.each([
    ['stays when it works', () => Promise.resolve({ supported: true }), 'embedded-mpv'],
    ['gives way when it does not', () => Promise.resolve({ supported: false }), 'videojs'],
    ['gives way when nobody can tell', () => Promise.reject(new Error('gone')), 'videojs'],
  ])('%s, and stays the stored choice', async (_, support, expected) => {
    const settings = await open(support);
    // Loading does not wait for the support check, so the player in effect may change only
    // afterwards.
    await vi.waitFor(() => expect(settings.player()).toBe(expected));
    // The form hands back the player in effect, which may be the fallback. It must not count as a
    // change, or it would replace the stored choice.
    await settings.updateSettings({ ...settings.getSettings(), theme: 'DARK_THEME' });
    expect(await stored()).toMatchObject({ player: 'embedded-mpv', theme: 'DARK_THEME' });
  });

  it('does not take back a choice made during the check', async () => {
    let answer: (support: { supported: boolean }) => void = () => undefined;
    // The check stays open until answer is called, which leaves room for a choice in between.
    const settings = await open(() => new Promise((resolve) => (answer = resolve)));
    await settings.updateSettings({ player: 'vlc' });
    answer({ supported: false });
    // Lets the rest of the check run first; otherwise the expectation could pass before the check
    // had a chance to change the player.
    await new Promise((resolve) => setTimeout(resolve));
    expect(settings.player()).toBe('vlc');
  });
});
