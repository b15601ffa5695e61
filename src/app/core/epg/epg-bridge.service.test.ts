/*
 * Checks the outcomes of a guide call: null where there is no host or nothing to ask about, a
 * rejection when the host fails, and otherwise a call with cleaned arguments.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { EpgBridgeService } from './epg-bridge.service';
import { standInHost } from '../../../testing/desktop-host';

it('answers null in the web version', async () => {
  expect(await TestBed.inject(EpgBridgeService).clearEpgData()).toBeNull();
});

it('passes a failure on', async () => {
  standInHost({ searchEpgPrograms: () => Promise.reject(new Error('closed')) });
  await expect(TestBed.inject(EpgBridgeService).searchPrograms('news', 10)).rejects.toThrow('closed');
});

it('does not ask about nothing', async () => {
  const operation = vi.fn().mockResolvedValue({ success: true });
  standInHost({
    clearEpgDataForSource: operation,
    getEpgProgramsForChannels: operation,
    getEpgProgramCoverage: operation,
  });
  const guide = TestBed.inject(EpgBridgeService);
  const window = { channelIds: [], fromMs: 0, toMs: 1 };
  const answers = [
    guide.clearEpgDataForSource('  '),
    guide.getProgramsForChannels(window),
    guide.getProgramCoverage(window),
  ];
  expect(await Promise.all(answers)).toEqual([null, null, null]);
  expect(operation).not.toHaveBeenCalled();
  // This call reaches the same mock, so the nulls above came from the blank address and the empty
  // channel lists, not from a host without a guide.
  await guide.clearEpgDataForSource(' http://guide ');
  expect(operation).toHaveBeenCalledExactlyOnceWith('http://guide');
});
