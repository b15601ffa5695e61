import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { PortalPlaybackPositionsService } from './portal-playback-positions.service';
import { standInHost } from '../../../testing/desktop-host';

const film: PlaybackPosition = { contentXtreamId: 7, contentType: 'vod', positionSeconds: 60 };

/** A host that offers every operation of positions; all of them give the same answer. */
function host(answer: () => Promise<unknown>): Record<string, ReturnType<typeof vi.fn>> {
  // Each name gets a mock of its own, so a test can check the calls of one operation although the
  // answer is shared.
  const operations = Object.fromEntries(
    [
      'dbSavePlaybackPosition',
      'dbSavePlaybackPositionsBatch',
      'dbGetPlaybackPosition',
      'dbGetSeriesPlaybackPositions',
      'dbGetAllPlaybackPositions',
      'dbClearPlaybackPosition',
      'dbClearPlaybackPositionsBatch',
    ].map((name) => [name, vi.fn(answer)]),
  );
  standInHost(operations);
  return operations;
}

describe('PortalPlaybackPositionsService', () => {
  // Made once for the whole suite, with one method for each outcome: single saves resolve and
  // batches reject.
  const dataSource = {
    savePlaybackPosition: vi.fn().mockResolvedValue(undefined),
    savePlaybackPositionsBatch: vi.fn().mockRejectedValue(new Error('full')),
  };
  // Injects at the time of the call, so a test can set up its host before the service is created.
  // Repeated calls within a test give the same instance.
  const positions = (): PortalPlaybackPositionsService => TestBed.inject(PortalPlaybackPositionsService);

  beforeEach(() => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    TestBed.configureTestingModule({ providers: [{ provide: XtreamDataSource, useValue: dataSource }] });
  });
  afterEach(() => {
    // Forgets the calls but keeps the prepared answers, which dataSource needs because it outlives
    // a test.
    vi.clearAllMocks();
  });

  it('stamps what it stores in the desktop database', async () => {
    const operations = host(() => Promise.resolve({ success: true }));
    await positions().savePlaybackPosition('a', film);
    // This film brings its own time, which the expectation below wants unchanged.
    await positions().savePlaybackPositionsBatch('a', [{ ...film, updatedAt: '2026-01-01T00:00:00.000Z' }]);
    // The clock is not fixed, so for the film without a time any text that ends in Z is accepted.
    const stamped = { ...film, updatedAt: expect.stringMatching(/Z$/) as string };
    expect(operations['dbSavePlaybackPosition']).toHaveBeenCalledWith('a', stamped);
    expect(operations['dbSavePlaybackPositionsBatch']).toHaveBeenCalledWith('a', [
      { ...film, updatedAt: '2026-01-01T00:00:00.000Z' },
    ]);
    expect(dataSource.savePlaybackPosition).not.toHaveBeenCalled();
  });

  it('keeps positions in the browser where there is no database', async () => {
    await positions().savePlaybackPosition('a', film);
    // The film is handed over as it came, still without a time.
    expect(dataSource.savePlaybackPosition).toHaveBeenCalledWith('a', film);
    await expect(positions().savePlaybackPositionsBatch('a', [film])).rejects.toThrow('full');
    await positions().savePlaybackPositionsBatch('a', []);
    // The one call is the rejected batch above; the empty list must not reach the data source.
    expect(dataSource.savePlaybackPositionsBatch).toHaveBeenCalledOnce();
  });

  it.each([
    [
      'reports no success',
      () => Promise.resolve({ success: false }),
      'Playback position save did not succeed',
    ],
    ['fails', () => Promise.reject(new Error('disk full')), 'disk full'],
  ])('passes on only what callers wait for when the database %s', async (_name, answer, message) => {
    host(answer);
    await expect(positions().savePlaybackPositionOrThrow('a', film)).rejects.toThrow(message);
    await expect(positions().clearPlaybackPositionsBatch('a', [film])).rejects.toThrow();
    await expect(positions().savePlaybackPosition('a', film)).resolves.toBeUndefined();
  });

  it('answers nothing after a failed reading, but not for all positions of a source', async () => {
    host(() => Promise.reject(new Error('locked')));
    await expect(positions().getPlaybackPosition('a', 7, 'vod')).resolves.toBeNull();
    await expect(positions().getSeriesPlaybackPositions('a', 7)).resolves.toEqual([]);
    await expect(positions().getAllPlaybackPositions('a')).rejects.toThrow('locked');
  });
});
