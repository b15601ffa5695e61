/*
 * Checks that any stored value turns into a complete record of settings. Valid fields survive,
 * wrong ones fall back one by one, and the result can be edited without touching the defaults.
 */
import { expect, it } from 'vitest';
import { DEFAULT_SETTINGS } from './app-settings.ts';
import { clampEpgOffsetMinutes, normalizeSettings } from './settings-rules.ts';

it.each([undefined, null, 'text', [], {}])('makes the defaults of %j', (stored) => {
  expect(normalizeSettings(stored)).toEqual(DEFAULT_SETTINGS);
});

it('keeps what is valid and replaces the rest', () => {
  const valid = {
    player: 'mpv',
    webPlayerSharedControls: false,
    language: 'zhtw',
    remoteControlPort: 9000,
    epgUrl: ['http://host/guide.xml'],
    tmdb: { enabled: true, apiKey: 'key' },
    parentalLockEnabled: true,
    parentalLockRelockMinutes: 0,
    downloadFolder: '/films',
  };
  // Each of these must give way to its default. 'constructor' is a name that every plain object
  // inherits, so it would slip through if choices were looked up as object keys.
  const invalid = {
    streamFormat: 'avi',
    theme: null,
    startupWindowMode: 'minimized',
    updateChannel: 'beta',
    showCoverTitles: null,
    portalConnectivityGuard: 'false',
    mpvPlayerPath: 7,
    coverSize: 'constructor',
    unknownField: true,
  };
  // Partly usable values: '-900.5' is cut to -900 and then limited to -720, the number 5 drops out
  // of the hosts, and the unknown row vanishes.
  const mended = {
    dashboardRails: { hero: false, recentSources: null, unknownRail: false },
    epgOffsetMinutes: '-900.5',
    trustedInsecureTlsHosts: [' [FE80::1] ', 5],
  };
  expect(normalizeSettings({ ...valid, ...invalid, ...mended })).toEqual({
    ...DEFAULT_SETTINGS,
    ...valid,
    dashboardRails: { ...DEFAULT_SETTINGS.dashboardRails, hero: false },
    epgOffsetMinutes: -720,
    trustedInsecureTlsHosts: ['fe80::1'],
  });
});

it('hands out no part of the defaults', () => {
  const settings = normalizeSettings({});
  // Changes the nested parts, since a shallow copy of the defaults would pass on exactly those.
  settings.epgUrl.push('http://host/guide.xml');
  settings.tmdb.apiKey = 'key';
  settings.dashboardRails.hero = false;
  expect(normalizeSettings({})).toMatchObject({
    epgUrl: [],
    tmdb: { apiKey: '' },
    dashboardRails: { hero: true },
  });
});

// Infinity gives 0 and not the limit of 720, and `true` does not count as 1.
it.each([
  ['90', 90],
  [-1.9, -1],
  [1000, 720],
  [' ', 0],
  ['soon', 0],
  [Infinity, 0],
  [true, 0],
])('takes %j as an offset of %j minutes', (value, minutes) => {
  expect(clampEpgOffsetMinutes(value)).toBe(minutes);
});
