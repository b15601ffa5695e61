/*
 * Checks the desktop data source against a host whose answers each test supplies, covering
 * category lookup and the saving of positions.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { standInHost } from '../../../testing/desktop-host';
import { XtreamSqliteDataSource } from './xtream-sqlite-data-source';

/**
 * The empty lock will do because the methods tested here do not ask it.
 */
function open(host: Parameters<typeof standInHost>[0]): XtreamSqliteDataSource {
  standInHost(host);
  TestBed.configureTestingModule({ providers: [{ provide: ParentalLockService, useValue: {} }] });
  return TestBed.inject(XtreamSqliteDataSource);
}

it('tells the lock where a title belongs, also in a hidden category', async () => {
  const source = open({
    // The row id differs from the provider's number, so the test fails if the one is passed on as
    // the other.
    dbGetAllCategories: async () => [{ id: 1_000_000_009, xtream_id: 90, hidden: true }],
  });
  const place = await source.placeOf('a', { type: 'movie', category_id: 1_000_000_009 });
  expect(place).toMatchObject({ playlistId: 'a', type: 'movie', providerCategoryId: 90 });
});

it('stores when a title was left, and says what the database refuses', async () => {
  const dbSavePlaybackPosition = vi.fn().mockResolvedValue({ success: true });
  const source = open({ dbSavePlaybackPosition });
  const position = { contentXtreamId: 7, contentType: 'vod', positionSeconds: 60 } as const;
  await source.savePlaybackPosition('a', position);
  // The position is given without a time, so the source has to add one; the final Z shows that it
  // is in UTC.
  const updatedAt = expect.stringMatching(/Z$/) as string;
  expect(dbSavePlaybackPosition).toHaveBeenCalledWith('a', { ...position, updatedAt });
  dbSavePlaybackPosition.mockResolvedValue({ success: false, error: 'read only' });
  await expect(source.savePlaybackPosition('a', position)).rejects.toThrow('read only');
});
