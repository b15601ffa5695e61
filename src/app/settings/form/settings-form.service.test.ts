/*
 * Runs the settings form service against a real settings store and a real browser database,
 * replacing only the source of playlist guides. Each test starts from a stored record with the
 * player html5 and one guide, opens the form, changes controls by hand and compares three places:
 * the form, the store and the database. The database is one instance for the whole run, so its
 * record is written anew before each test. Failing reads and writes are made by spying on that
 * instance.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AppSettings } from '~common/settings/app-settings';
import { PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { SettingsStore } from '~/core/settings/settings.store';
import { BrowserDatabase } from '~/core/storage/browser-database';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { createGuideControl } from '~/sources/forms/source-fields';
import { SettingsFormService } from './settings-form.service';

const database = new BrowserDatabase();
const write = (settings: Partial<AppSettings>): Promise<unknown> =>
  database.change(['values'], ({ store }) => store.put(settings, 'settings'));
const stored = (): Promise<AppSettings> =>
  database.read(['values'], ({ store }) => store.get('settings')) as Promise<AppSettings>;

/**
 * Call it once per test, after any spy on reading is in place, because the form is filled from the
 * database here.
 */
async function openForm(): Promise<SettingsFormService> {
  TestBed.configureTestingModule({
    providers: [
      SettingsFormService,
      provideTranslateService(),
      { provide: BROWSER_DATABASE, useValue: database },
      { provide: PLAYLIST_EPG_URLS, useValue: () => Promise.resolve([]) },
    ],
  });
  const form = TestBed.inject(SettingsFormService);
  await form.load();
  // Runs the service's effect once, so that following the store is under way before a test changes
  // anything.
  TestBed.tick();
  return form;
}

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Replaces the whole record, so no field that an earlier test stored is left over.
  await write({ player: 'html5', epgUrl: ['http://tv/guide.xml'] });
});
afterEach(() => vi.restoreAllMocks());

it('stores what was changed, tidied, and nothing of what another window has changed', async () => {
  const form = await openForm();
  const { controls } = form.form;
  controls.mpvPlayerArguments.setValue(' --ontop\n\n--mute ');
  controls.tmdb.controls.apiKey.setValue(' key ');
  controls.epgUrl.push(createGuideControl(' /tv/guide.xml '));
  // A blank row is dropped when the form is read: three rows here, two addresses stored.
  controls.epgUrl.push(createGuideControl());
  // Goes past the settings store, as another window would. The form still holds html5, so a save
  // of all its fields would undo this player.
  await write({ ...(await stored()), player: 'artplayer', tmdb: { enabled: true, apiKey: '' } });
  await form.save();
  expect(await stored()).toMatchObject({
    player: 'artplayer',
    mpvPlayerArguments: '--ontop\n--mute',
    tmdb: { enabled: true, apiKey: 'key' },
    epgUrl: ['http://tv/guide.xml', '/tv/guide.xml'],
  });
  expect(form.hasChanges()).toBe(false);
  // Saving fills the list anew from the store, which also takes the blank row off the page.
  expect(controls.epgUrl.length).toBe(2);
});

it('writes no defaults over settings that could not be read', async () => {
  // Only the first read fails. The form then holds defaults, and saving it whole would put videojs
  // over the stored html5.
  const reading = vi.spyOn(database, 'read').mockRejectedValueOnce(new Error('locked'));
  const form = await openForm();
  expect(form.value().player).toBe('videojs');
  reading.mockRestore();
  form.form.controls.showCaptions.setValue(true);
  await form.save();
  // The save passed on showCaptions alone; afterwards the form takes over the fields that the user
  // left alone, and so shows html5 at last.
  expect(form.value().player).toBe('html5');
  form.form.controls.showCaptions.setValue(false);
  await form.save();
  expect(await stored()).toMatchObject({ player: 'html5', showCaptions: false });
});

it('keeps what is changed while it saves', async () => {
  const form = await openForm();
  form.form.controls.player.setValue('artplayer');
  const saving = form.save();
  // The save has reached the store but its promise is still open, so the next change falls into
  // the middle of it.
  await vi.waitFor(() => expect(TestBed.inject(SettingsStore).player()).toBe('artplayer'));
  form.form.controls.player.setValue('videojs');
  await saving;
  // The form is compared with what was saved, artplayer. As videojs differs from that, it is kept
  // and counts as unsaved.
  expect([form.value().player, form.hasChanges()]).toEqual(['videojs', true]);
});

it('takes back what could not be stored, also when the form was set back by hand', async () => {
  const form = await openForm();
  const store = TestBed.inject(SettingsStore);
  const writing = vi.spyOn(database, 'change').mockRejectedValue(new Error('full'));
  form.form.controls.player.setValue('artplayer');
  await expect(form.save()).rejects.toThrow('full');
  // Now the form equals the record it was filled from and has no change of its own; only the list
  // of refused fields still tells that artplayer is in effect.
  form.form.controls.player.setValue('html5');
  expect([store.player(), form.hasChanges()]).toEqual(['artplayer', true]);
  writing.mockRestore();
  // Writes html5 through the store again, which needs a database that works, hence the restore
  // before it.
  await form.discard();
  expect([store.player(), form.hasChanges()]).toEqual(['html5', false]);
  expect((await stored()).player).toBe('html5');
});

it('follows what is changed beside the page, around unsaved changes', async () => {
  const form = await openForm();
  form.form.controls.showCaptions.setValue(true);
  await TestBed.inject(SettingsStore).updateSettings({ player: 'artplayer' });
  // The form follows the store in an effect, which runs with this tick.
  TestBed.tick();
  expect(form.value()).toMatchObject({ player: 'artplayer', showCaptions: true });
  expect(form.hasChanges()).toBe(true);
  expect((await stored()).showCaptions).not.toBe(true);
});

it('names the section with a mistake, and has none in a field that is hidden', async () => {
  const form = await openForm();
  const { remoteControl, remoteControlPort, epgUrl } = form.form.controls;
  remoteControl.setValue(true);
  // An emptied number field gives null, which the type of the control does not allow for.
  remoteControlPort.setValue(null as unknown as number);
  expect(form.sectionToCorrect()).toBe('remote-control');
  epgUrl.push(createGuideControl('guide'));
  // Both fields are wrong now, and the guide is named because it is checked before the port.
  expect(form.sectionToCorrect()).toBe('epg');
  epgUrl.removeAt(1);
  remoteControl.setValue(false);
  // Switching the remote control off puts an invalid port back to that of the loaded record, here
  // 8765, so no hidden mistake blocks saving.
  expect([form.isValid(), form.value().remoteControlPort]).toEqual([true, 8765]);
});
