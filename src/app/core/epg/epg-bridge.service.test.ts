import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EpgBridgeService } from './epg-bridge.service';

const page = window as { tivoxDesktop?: object };
let guide: EpgBridgeService;
beforeEach(() => void (guide = TestBed.inject(EpgBridgeService)));
afterEach(() => delete page.tivoxDesktop);

it('answers null for what the host lacks, as it is at the call', async () => {
  const trust = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };
  expect(await guide.fetchEpg(['a'], trust)).toBeNull();
  page.tivoxDesktop = {
    fetchEpg: () => Promise.resolve({ success: true }),
    clearEpgData: () => Promise.resolve({ success: true }),
  };
  expect(await guide.fetchEpg(['a'], trust)).toEqual({ success: true });
  expect(await guide.clearEpgData()).toBeNull();
});

it('passes a failure on', async () => {
  page.tivoxDesktop = { searchEpgPrograms: () => Promise.reject(new Error('closed')) };
  await expect(guide.searchPrograms('news', 10)).rejects.toThrow('closed');
});

it('does not ask about nothing', async () => {
  const operation = vi.fn().mockResolvedValue({ success: true });
  page.tivoxDesktop = new Proxy({}, { get: () => operation });
  const window = { channelIds: [], fromMs: 0, toMs: 1 };
  const answers = [
    guide.clearEpgDataForSource('  '),
    guide.getProgramsForChannels(window),
    guide.getProgramCoverage(window),
  ];
  expect(await Promise.all(answers)).toEqual([null, null, null]);
  expect(operation).not.toHaveBeenCalled();
  await guide.clearEpgDataForSource(' http://guide ');
  expect(operation).toHaveBeenCalledExactlyOnceWith('http://guide');
});
