import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { DatabaseService } from '~/core/database/database.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { XtreamSqliteDataSource } from './xtream-sqlite-data-source';

it('tells the lock where a title belongs, also in a hidden category', async () => {
  const getAllXtreamCategories = async (): Promise<object[]> => [
    { id: 1_000_000_009, xtream_id: 90, hidden: true },
  ];
  TestBed.configureTestingModule({
    providers: [
      { provide: DatabaseService, useValue: { getAllXtreamCategories } },
      { provide: PlaybackPositionBridge, useValue: {} },
      { provide: ParentalLockService, useValue: {} },
    ],
  });
  const source = TestBed.inject(XtreamSqliteDataSource);
  const place = await source.placeOf('a', { type: 'movie', category_id: 1_000_000_009 });
  expect(place).toMatchObject({ playlistId: 'a', type: 'movie', providerCategoryId: 90 });
});
