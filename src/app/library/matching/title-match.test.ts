/*
 * Runs the similar-titles service together with the real matching service; only the desktop host
 * and the parental lock are replaced. The lock reads signals that the tests set.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { TitleMatch } from '~common/portals/xtream-records';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { CrossPortalSimilarService } from './cross-portal-similar.service';
import { standInHost } from '../../../testing/desktop-host';

/**
 * `categoryId` is 100 above the provider's, so a link shows which of the two was used.
 */
const match = (
  queryTitle: string,
  playlistId: string,
  xtreamId: number,
  providerCategoryId = 1,
): TitleMatch => ({
  ...{ queryTitle, playlistId, xtreamId, providerCategoryId },
  ...{ playlistName: playlistId, type: 'movie', categoryId: providerCategoryId + 100, trailingYear: null },
});

describe('CrossPortalSimilarService', () => {
  const withholdsEverything = signal(false);
  const lockedCategory = signal<number | null>(null);
  const dbMatchTitles = vi.fn();
  const recommendations = [
    { title: 'Heat', year: 1995 },
    { title: 'Ronin' },
    { title: 'HEAT' },
    { title: 'Thief' },
  ];

  beforeEach(() => {
    standInHost({ dbMatchTitles });
    // The reset also clears the call count, which the last test relies on, and has to come before
    // the new answer is set.
    dbMatchTitles
      .mockReset()
      .mockResolvedValue([
        { ...match('Heat', 'a', 1), moreCategoryIds: [9] },
        match('Heat', 'b', 1),
        match('Ronin', 'c', 2, 9),
        match('Thief', 'a', 3),
      ]);
    withholdsEverything.set(false);
    lockedCategory.set(null);
    const lock = {
      withholdsEverything,
      isXtreamCategoryLocked: (_id: string, type: string, category: number) =>
        type === 'movies' && category === lockedCategory(),
    };
    TestBed.configureTestingModule({ providers: [{ provide: ParentalLockService, useValue: lock }] });
  });

  it('finds each title once, and another copy for a locked one', async () => {
    const similar = TestBed.inject(CrossPortalSimilarService);
    const items = await similar.matchRecommendations(recommendations, 'movie');
    // A function, so that the same items are judged again after the lock changes.
    const links = () => similar.visible(items).map((item) => similar.buildLink(item).join('/'));
    // 'HEAT' leads to the same copy as 'Heat' and is dropped.
    expect(links()).toEqual([
      '/workspace/xtreams/a/vod/101/1',
      '/workspace/xtreams/c/vod/109/2',
      '/workspace/xtreams/a/vod/101/3',
    ]);
    lockedCategory.set(9);
    // Category 9 is among the further categories of Heat in source a, so the copy in b steps in.
    // Ronin has no other copy and disappears.
    expect(links()).toEqual(['/workspace/xtreams/b/vod/101/1', '/workspace/xtreams/a/vod/101/3']);
    const elsewhere = await similar.matchRecommendations(recommendations, 'movie', {
      excludePlaylistId: 'a',
    });
    // Ronin is back although category 9 is still locked, since `matchRecommendations` leaves locks
    // to `visible`. Thief exists only in the excluded source.
    expect(elsewhere.map(({ match }) => match.playlistId)).toEqual(['b', 'c']);
  });

  it('finds nothing after a failure, and does not ask while everything is withheld', async () => {
    vi.spyOn(console, 'warn').mockImplementationOnce(() => undefined);
    const similar = TestBed.inject(CrossPortalSimilarService);
    // Fails once only. A second query would find titles again, so the empty result further down
    // comes from the lock.
    dbMatchTitles.mockRejectedValueOnce(new Error('locked'));
    expect(await similar.matchRecommendations(recommendations, 'movie')).toEqual([]);
    withholdsEverything.set(true);
    expect(await similar.matchRecommendations(recommendations, 'movie')).toEqual([]);
    expect(dbMatchTitles).toHaveBeenCalledOnce();
  });
});
