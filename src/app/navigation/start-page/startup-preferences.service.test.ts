import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SettingsStore } from '~/core/settings/settings.store';
import { saveLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { StartupPreferencesService } from './startup-preferences.service';

const getAllPlaylists = vi.fn();

/** The settings are the defaults until they are loaded. */
function start(
  settings: { showDashboard?: boolean; startupBehavior?: string; bootToLastChannel?: boolean } = {},
): StartupPreferencesService {
  // Holds the defaults until `loadSettings` runs, so a service that read its signals before
  // loading would decide by the defaults and fail the cases with other settings.
  const store = {
    showDashboard: signal(true),
    startupBehavior: signal('first-view'),
    bootToLastChannel: signal(false),
    loadSettings: () => {
      store.showDashboard.set(settings.showDashboard ?? true);
      store.startupBehavior.set(settings.startupBehavior ?? 'first-view');
      store.bootToLastChannel.set(settings.bootToLastChannel ?? false);
      return Promise.resolve();
    },
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: SettingsStore, useValue: store },
      { provide: PlaylistsService, useValue: { getAllPlaylists } },
    ],
  });
  return TestBed.inject(StartupPreferencesService);
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Set again before each test, so that the rejection one test sets up does not reach the next.
  // The only known source is 12.
  getAllPlaylists.mockResolvedValue([{ _id: '12' }]);
});
afterEach(() => {
  vi.restoreAllMocks();
  // The storage outlives a test, and a path or channel left in it would change the next start.
  localStorage.clear();
});

describe('the page to remember', () => {
  // Ids of opened items and the query are cut off, while pages that are no place to start from
  // give null. A bare `/workspace` gives null too, although the parser takes it for the dashboard.
  it.each([
    ['/workspace/xtreams/12/vod/345?q=x', '/workspace/xtreams/12/vod'],
    ['/workspace/downloads/recording/3', '/workspace/downloads'],
    ['/workspace/dashboard', '/workspace/dashboard'],
    ['/workspace/', null],
    ['/workspace?q=x', null],
    ['/workspace/xtreams/12/actor/4', null],
    ['/workspace/settings/general', null],
    ['/workspace/search?q=x', null],
  ])('at %s is %s', (url, expected) => {
    expect(start().getRestorablePath(url)).toBe(expected);
  });
});

describe('the page at the start', () => {
  const restore = { startupBehavior: 'restore-last-view' };

  it.each([
    ['by default', {}, '/workspace/stalker/12/vod', '/workspace/dashboard'],
    ['without a dashboard', { showDashboard: false }, null, '/workspace/sources'],
    ['the last view', restore, '/workspace/stalker/12/vod', '/workspace/stalker/12/vod'],
    ['of a source that is gone', restore, '/workspace/stalker/4/vod', '/workspace/dashboard'],
    [
      'the dashboard, now off',
      { ...restore, showDashboard: false },
      '/workspace/dashboard',
      '/workspace/sources',
    ],
    ['no last view', restore, null, '/workspace/dashboard'],
    ['an unreadable last view', restore, 'javascript:alert(1)', '/workspace/dashboard'],
  ])('%s', async (_, settings, lastUrl, expected) => {
    const preferences = start(settings);
    // Written straight to the storage, because `persistLastRestorablePath` would drop an unusable
    // text before the reading side could be tested with it.
    if (lastUrl) localStorage.setItem('workspace-last-restorable-route-v1', lastUrl);
    expect(await preferences.resolveInitialWorkspacePath()).toBe(expected);
  });

  it.each([
    ['xtreams', '/workspace/xtreams/12/live'],
    ['stalker', '/workspace/stalker/12/itv'],
    ['playlists', '/workspace/playlists/12/all'],
  ] as const)('is the live page of the last channel, of %s', async (provider, expected) => {
    const preferences = start({ ...restore, bootToLastChannel: true });
    preferences.persistLastRestorablePath('/workspace/sources');
    saveLastWatchedChannel({ provider, sourceId: '12', contentId: 1 });
    expect(await preferences.resolveInitialWorkspacePath()).toBe(expected);
    // Source `gone` is not in the list, so the channel is passed over and the remembered page
    // comes next. That page belongs to no source and needs no match in the list.
    saveLastWatchedChannel({ provider, sourceId: 'gone', contentId: 1 });
    expect(await preferences.resolveInitialWorkspacePath()).toBe('/workspace/sources');
  });

  it('is the first one when the sources cannot be read', async () => {
    // A failed read counts as an empty list. Both the channel and the remembered page belong to
    // source 12, so neither is found and the dashboard is left.
    getAllPlaylists.mockRejectedValue(new Error('disk'));
    const preferences = start({ ...restore, bootToLastChannel: true });
    preferences.persistLastRestorablePath('/workspace/xtreams/12/vod');
    saveLastWatchedChannel({ provider: 'xtreams', sourceId: '12', contentId: 1 });
    expect(await preferences.resolveInitialWorkspacePath()).toBe('/workspace/dashboard');
  });
});
