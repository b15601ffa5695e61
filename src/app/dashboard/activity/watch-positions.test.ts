/*
 * Checks both halves of the position code: which stored position is found for an item, and where
 * that position lets the title resume. A fake store serves the first half, plain records the
 * second.
 */
import { expect, it, vi } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { PortalPlaybackPositions } from '~/library/portal-tokens';
import { resumeTarget, WatchPositions } from './watch-positions';

/**
 * All episodes belong to series 7 and last 600 seconds; the day only sets how recent each one is.
 */
const episode = (episodeNumber: number, day: number, positionSeconds = 60): PlaybackPosition => ({
  ...{ contentType: 'episode', contentXtreamId: 100 + episodeNumber, seriesXtreamId: 7 },
  ...{ seasonNumber: 1, episodeNumber, positionSeconds, durationSeconds: 600 },
  updatedAt: `2026-01-0${day}T00:00:00.000Z`,
});
/**
 * Shares the number 7 with the series, and has neither a length nor a time of update.
 */
const film: PlaybackPosition = { contentType: 'vod', contentXtreamId: 7, positionSeconds: 9 };

it('finds films and series where they were left, in spite of equal ids and unreadable sources', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const getAllPlaybackPositions = async (id: string): Promise<PlaybackPosition[]> => {
    if (id === 'broken') throw new Error('unreadable');
    // Episode 2 has the latest day but stands in the middle, so taking simply the first or the
    // last of the list would fail.
    return id === 'a' ? [episode(1, 1), episode(2, 3), episode(3, 2), film] : [];
  };
  const positions = new WatchPositions({ getAllPlaybackPositions } as unknown as PortalPlaybackPositions);
  await positions.reload(['broken', 'a', 'b', 'a']);
  const of = (fields: Partial<UnifiedCollectionItem>) => positions.of(fields as UnifiedCollectionItem);

  expect(of({ playlistId: 'a', contentType: 'series', xtreamId: 7 })).toMatchObject({ episodeNumber: 2 });
  // Portals write the file behind the id.
  expect(of({ playlistId: 'a', contentType: 'movie', stalkerId: '7:1' })).toBe(film);
  // Source b has no positions; the film with the same id in source a must not show up here.
  expect(of({ playlistId: 'b', contentType: 'movie', xtreamId: 7 })).toBeNull();
});

// With 590 of 600 seconds an episode counts as watched, so there is nothing to resume.
it.each([
  [
    'an episode',
    episode(2, 1),
    { seriesXtreamId: 7, contentXtreamId: 102, seasonNumber: 1, episodeNumber: 2 },
  ],
  ['an episode seen to its end', episode(2, 1, 590), undefined],
  ['an episode of an unknown season', { ...episode(2, 1), seasonNumber: undefined }, undefined],
  ['a begun film', { ...film, positionSeconds: 60, durationSeconds: 600 }, 'film'],
  ['a film of unknown length', film, undefined],
  ['nothing', null, undefined],
])('resumes %s', (_what, position, target) => expect(resumeTarget(position)).toEqual(target));
