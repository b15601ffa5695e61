/*
 * Checks how lists of guide addresses are cleaned and compared, and how the service passes them to
 * the host in turn. The service tests put mocks in place of the host's call and the playlists'
 * addresses. They follow two counters: the revision, which rises when a synchronization is
 * requested and again when its reconciliation ends, and the number of `changed$` events, which
 * rises only at the end.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  EpgSourcesReconcileError,
  hasUrlListChanged,
  normalizeUrlList,
  PLAYLIST_EPG_URLS,
} from './epg-source-urls';
import { EpgSourcesService } from './epg-sources.service';
import { removeHost, standInHost } from '../../../testing/desktop-host';

describe('normalizeUrlList', () => {
  it.each([
    [
      [' a ', '', 'a', 'b'],
      ['a', 'b'],
    ],
    [' a ', ['a']],
    [undefined, []],
  ])('makes of %j the list %j', (urls, expected) => {
    expect(normalizeUrlList(urls)).toEqual(expected);
  });
});

describe('hasUrlListChanged', () => {
  it.each([
    [['b', 'a'], ['a', 'b', 'a '], false],
    [['a'], undefined, false],
    [['a'], ['a', 'c'], true],
    [['a', 'b'], ['a', 'c'], true],
    [['a'], [], true],
  ])('from %j to %j: %s', (previous, next, expected) => {
    expect(hasUrlListChanged(previous, next)).toBe(expected);
  });
});

describe('EpgSourcesService', () => {
  const reconcileEpgSources = vi.fn();
  const playlistUrls = vi.fn();
  let sources: EpgSourcesService;
  let changes: number;

  beforeEach(() => {
    standInHost({ reconcileEpgSources });
    reconcileEpgSources.mockReset().mockResolvedValue({ success: true });
    playlistUrls.mockReset().mockResolvedValue([' playlist ', '']);
    TestBed.configureTestingModule({ providers: [{ provide: PLAYLIST_EPG_URLS, useValue: playlistUrls }] });
    sources = TestBed.inject(EpgSourcesService);
    changes = 0;
    sources.changed$.subscribe(() => changes++);
  });

  it('does nothing in the web version', async () => {
    removeHost();
    await sources.synchronize(['a']);
    expect([sources.revision(), changes]).toEqual([0, 0]);
  });

  it('tells the host each list in order, and keeps only sources that some list still has', async () => {
    const chosenUnder = sources.revision();
    // At an unchanged revision the list comes back unfiltered, so even an address that no list has
    // stays in.
    expect(sources.retainCurrentSources(['unknown'], chosenUnder)).toEqual(['unknown']);
    void sources.synchronize([' old ']);
    void sources.synchronize(['new']);
    await sources.waitForReconciliation();
    expect(reconcileEpgSources.mock.calls).toEqual([[['old']], [['new']]]);
    // Both calls raise the revision at once, from 0 to 2, and the end of each reconciliation
    // raises it again, up to 4.
    expect([sources.revision(), changes]).toEqual([4, 2]);
    expect(sources.retainCurrentSources(['old', 'new', 'playlist'], chosenUnder)).toEqual([
      'new',
      'playlist',
    ]);
  });

  it.each([
    ['the host refuses', () => reconcileEpgSources.mockResolvedValueOnce({ success: false })],
    ['the playlists are not readable', () => playlistUrls.mockRejectedValueOnce(new Error('closed'))],
  ])('repeats a reconciliation that failed because %s', async (_, fail) => {
    fail();
    await expect(sources.synchronize(['a'])).rejects.toBeInstanceOf(EpgSourcesReconcileError);
    // A failure counts like a success: one step for the request, one for the end, and one event.
    expect([sources.revision(), changes]).toEqual([2, 1]);
    await sources.retryFailedReconciliation();
    expect(reconcileEpgSources).toHaveBeenLastCalledWith(['a']);
    // The repetition succeeded and cleared the remembered addresses, so this second call starts
    // nothing and the events stay at 2.
    await sources.retryFailedReconciliation();
    expect(changes).toBe(2);
  });
});
