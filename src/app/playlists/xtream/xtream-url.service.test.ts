import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { SettingsStore } from '~/core/settings/settings.store';
import { XtreamUrlService } from './xtream-url.service';
import { standInHost } from '../../../testing/desktop-host';

const ACCOUNT = {
  serverUrl: 'http://tv.example.org',
  username: 'me',
  password: 'secret',
  allowedOutputFormats: ['ts', ' M3U8'],
};
const KEY = 'xtream-catchup-variant:v4:a:formats:m3u8,ts';

const appState = new Map<string, string>();
const probe =
  vi.fn<(url: string) => Promise<{ status: number; isStream: boolean; longestSeconds?: number }>>();
let urls: XtreamUrlService;
beforeEach(() => {
  appState.clear();
  probe.mockReset();
  standInHost({
    xtreamProbeUrl: probe,
    dbGetAppState: async (key: string) => appState.get(key) ?? null,
    dbSetAppState: async (key: string, value: string) => void appState.set(key, value),
  });
  TestBed.configureTestingModule({
    providers: [{ provide: SettingsStore, useValue: { streamFormat: () => 'auto' } }],
  });
  urls = TestBed.inject(XtreamUrlService);
});

const catchup = (): Promise<string | null> =>
  urls.resolveCatchupUrl('a', ACCOUNT, 7, 1767290400, 1767294000, 'UTC');

it('finds once how a source wants to be asked for past programmes', async () => {
  probe.mockImplementation(async (url) => ({ status: 200, isStream: url.endsWith('.m3u8') }));
  const [first, second] = await Promise.all([catchup(), catchup()]);
  expect(first).toBe('http://tv.example.org/timeshift/me/secret/60/2026-01-01:18-00/7.m3u8');
  expect(second).toBe(first);
  expect(probe).toHaveBeenCalledTimes(3);
  expect(appState.get(KEY)).toBe('rest:m3u8');
});

it('does not take a clip for a past programme', async () => {
  probe.mockImplementation(async (url) => ({
    ...{ status: 200, isStream: true, longestSeconds: url.endsWith('.m3u8') ? undefined : 30 },
  }));
  expect(await catchup()).toMatch(/\.m3u8$/);
});

it('tries again after a time without network', async () => {
  probe.mockRejectedValue(new Error('offline'));
  expect(await catchup()).toBeNull();
  expect(await urls.isCatchupKnown('a', ACCOUNT)).toBe(false);
  probe.mockImplementation(async (url) => ({ status: 200, isStream: url.endsWith('.m3u8') }));
  expect(await catchup()).toMatch(/\.m3u8$/);
  expect(await urls.isCatchupKnown('a', ACCOUNT)).toBe(true);
});

it('has a second address for channels that may not come as HLS', () => {
  expect(urls.constructLiveUrl(ACCOUNT, 7)).toMatch(/7\.m3u8$/);
  expect(urls.constructAutoLiveTsUrl(ACCOUNT, 7)).toMatch(/7\.ts$/);
  expect(urls.constructAutoLiveTsUrl({ ...ACCOUNT, allowedOutputFormats: [] }, 7)).toMatch(/7\.ts$/);
  expect(urls.constructAutoLiveTsUrl({ ...ACCOUNT, allowedOutputFormats: ['ts'] }, 7)).toBeUndefined();
});
