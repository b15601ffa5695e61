/*
 * Checks that the search entries of the settings and the rows on the page match. Each section is
 * rendered by itself and taken through several form values, since some rows appear only with
 * certain choices. After each change the entries of that section must lead to a row on screen,
 * directly or through their fallback. At the end the rows seen in all rounds must be exactly the
 * entries of the section.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideStore } from '@ngrx/store';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import type { EditableSettings } from '../form/settings-form';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { DataService } from '~/core/data/data.service';
import { PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { BrowserDatabase } from '~/core/storage/browser-database';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { SettingsAboutSectionComponent } from '../about/settings-about-section.component';
import { SettingsDashboardSectionComponent } from '../dashboard/settings-dashboard-section.component';
import { SettingsEpgSectionComponent } from '../epg/settings-epg-section.component';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsGeneralSectionComponent } from '../general/settings-general-section.component';
import { SettingsTmdbSectionComponent } from '../metadata/settings-tmdb-section.component';
import { SettingsParentalLockSectionComponent } from '../parental-lock/settings-parental-lock-section.component';
import { SettingsPlaybackSectionComponent } from '../playback/settings-playback-section.component';
import { SettingsRemoteControlSectionComponent } from '../remote-control/settings-remote-control-section.component';
import { SettingsResetSectionComponent } from '../reset/settings-reset-section.component';
import { SETTINGS_SEARCH_ENTRIES } from './settings-search-entries';
import { standInHost } from '../../../testing/desktop-host';

/**
 * The keys have to equal the section ids of the search entries, as the test filters the entries by
 * them. A new section is tested only once it is added here.
 */
const SECTIONS: Record<string, Type<unknown>> = {
  general: SettingsGeneralSectionComponent,
  playback: SettingsPlaybackSectionComponent,
  epg: SettingsEpgSectionComponent,
  dashboard: SettingsDashboardSectionComponent,
  'remote-control': SettingsRemoteControlSectionComponent,
  tmdb: SettingsTmdbSectionComponent,
  parental: SettingsParentalLockSectionComponent,
  reset: SettingsResetSectionComponent,
  about: SettingsAboutSectionComponent,
};

/** Choices that show further rows. */
const CHOICES: Partial<EditableSettings>[] = [
  {},
  { player: 'mpv' },
  { player: 'vlc' },
  { player: 'embedded-mpv' },
  { remoteControl: true, tmdb: { enabled: true, apiKey: '' } },
];

/**
 * Enabled, unlocked and with a PIN, so the section is rendered with the lock open. Plain functions
 * are enough where the code reads signals, because both are read by a call.
 */
const OPEN_LOCK = {
  enabled: () => true,
  unlocked: () => true,
  hasPin: () => true,
  relockMinutes: () => 15,
  initialize: () => Promise.resolve(),
};

it.each(Object.entries(SECTIONS))('each setting of %s leads to a row', async (id, section) => {
  const update = { status: 'idle', channel: 'stable', currentVersion: '1', supportedSelfUpdate: true };
  // The host reports recording support, one address and an update state, so the rows that depend
  // on these answers can appear.
  standInHost({
    getEmbeddedMpvSupport: async () => ({ supported: true, capabilities: { recording: true } }),
    getLocalIpAddresses: async () => ['192.168.1.20'],
    getAppUpdateStatus: async () => update,
    installAppUpdate: async () => update,
  });
  TestBed.configureTestingModule({
    providers: [
      SettingsFormService,
      provideRouter([]),
      provideStore({ playlistState: playlistReducer }),
      provideTranslateService(),
      { provide: DataService, useValue: { getAppVersion: () => '1.0.0' } },
      { provide: PlaylistsService, useValue: {} },
      { provide: ParentalLockService, useValue: OPEN_LOCK },
      { provide: BROWSER_DATABASE, useValue: new BrowserDatabase() },
      { provide: PLAYLIST_EPG_URLS, useValue: () => Promise.resolve([]) },
    ],
  });
  // The support has to be known before the first round, as the playback section derives its
  // players and the recording option from it.
  await TestBed.inject(EmbeddedMpvSupportService).ensureLoaded();
  const form = TestBed.inject(SettingsFormService).form;
  const fixture = TestBed.createComponent(section);
  const entries = SETTINGS_SEARCH_ENTRIES.filter((entry) => entry.section === id);
  const rows = new Set<string | null>();
  for (const choice of CHOICES) {
    // Only the named fields change, so the choices add up. In the last round the player is still
    // embedded-mpv from the round before.
    form.patchValue(choice);
    // The rows follow the form through signals and are in the page only after this rendering.
    await fixture.whenStable();
    const shown = [...(fixture.nativeElement as HTMLElement).querySelectorAll('[data-setting-id]')].map(
      (row) => row.getAttribute('data-setting-id'),
    );
    shown.forEach((row) => rows.add(row));
    // An entry whose own row is shown passes by itself. For a hidden one the fallback row has to
    // be there, as that is where the search leads instead.
    for (const entry of entries) {
      expect(shown, entry.id).toContain(shown.includes(entry.id) ? entry.id : entry.fallbackId);
    }
  }
  // Works in both directions: a row without an entry fails, and so does an entry whose row never
  // appeared. The set removes the repeats from the rounds, but the entries are not reduced, so an
  // id used twice in a section fails too.
  expect([...rows].sort()).toEqual(entries.map((entry) => entry.id).sort());
});
