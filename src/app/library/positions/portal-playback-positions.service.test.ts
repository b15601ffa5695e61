/*
 * Runs the service against a storage whose operations all fail, and checks which methods hide the
 * failure and which hand it on.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { PortalPlaybackPositionsService } from './portal-playback-positions.service';

const film: PlaybackPosition = { contentXtreamId: 7, contentType: 'vod', positionSeconds: 60 };

it('passes on only those failures that callers wait for', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const fail = (): Promise<never> => Promise.reject(new Error('full'));
  // Answers any method name with the failing call. The destroy hook is left out so that Angular
  // finds none to call, as nobody would handle its rejection.
  const storage = new Proxy({}, { get: (_, name) => (name === 'ngOnDestroy' ? undefined : fail) });
  TestBed.configureTestingModule({ providers: [{ provide: XtreamDataSource, useValue: storage }] });
  const positions = TestBed.inject(PortalPlaybackPositionsService);
  await expect(positions.savePlaybackPosition('a', film)).resolves.toBeUndefined();
  await expect(positions.getPlaybackPosition('a', 7, 'vod')).resolves.toBeNull();
  await expect(positions.getSeriesPlaybackPositions('a', 7)).resolves.toEqual([]);
  // Resolves although the storage would reject, which shows that an empty list does not get that
  // far.
  await positions.savePlaybackPositionsBatch('a', []);
  await expect(positions.savePlaybackPositionsBatch('a', [film])).rejects.toThrow('full');
  await expect(positions.savePlaybackPositionOrThrow('a', film)).rejects.toThrow('full');
  await expect(positions.getAllPlaybackPositions('a')).rejects.toThrow('full');
});
