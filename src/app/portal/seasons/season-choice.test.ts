/*
 * Checks in which order the rules for the opening season apply. A helper derives tabs, counts and
 * positions from a short map of seasons, so that a case lists just its episodes, and single inputs
 * can be overridden.
 */
import { describe, expect, it } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { resolveAutoSeasonKey } from './season-choice';

describe('resolveAutoSeasonKey', () => {
  // Seconds out of a length of 1000: here 500 is begun, 950 is watched and 0 is not begun.
  type Episode = [positionSeconds: number, updatedAt?: string];
  // Whole-number keys of an object come in ascending order, so the tabs do too. Watched counts are
  // made here, from 900 seconds on, apart from the test for progress that the code under test
  // applies to the positions.
  const choose = (
    seasons: Record<string, Episode[]>,
    rest: Partial<Parameters<typeof resolveAutoSeasonKey<Episode>>[0]> = {},
  ): string | undefined =>
    resolveAutoSeasonKey<Episode>({
      keys: Object.keys(seasons),
      seasons,
      positionOf: ([positionSeconds, updatedAt]) =>
        ({ positionSeconds, updatedAt, durationSeconds: 1000 }) as PlaybackPosition,
      hasUnloadedSeasons: false,
      episodeCounts: new Map(Object.entries(seasons).map(([key, episodes]) => [key, episodes.length])),
      watchedCounts: new Map(
        Object.entries(seasons).map(([key, episodes]) => [key, episodes.filter(([at]) => at >= 900).length]),
      ),
      ...rest,
    });

  // Season 3 has the newest time in the second case, but at 950 it is no longer in progress, so
  // season 1 wins with the next newest.
  it.each([
    { what: 'none without seasons', seasons: {}, season: undefined },
    {
      what: 'the one left last',
      seasons: { 1: [[500, '2026-02-01']], 2: [[500, '2026-01-01']], 3: [[950, '2026-03-01']] },
      season: '1',
    },
    {
      what: 'the later of two left at the same time',
      seasons: { 1: [[500, '2026-01-01']], 2: [[500, '2026-01-01']] },
      season: '2',
    },
    { what: 'one left at an unknown time', seasons: { 1: [[0]], 2: [[500]] }, season: '2' },
    { what: 'the first with an unwatched episode', seasons: { 1: [[950]], 2: [[950], [0]] }, season: '2' },
    {
      what: 'the last one with episodes, all watched',
      seasons: { 1: [[950]], 2: [[950]], 3: [] },
      season: '2',
    },
    { what: 'the first without any episodes', seasons: { 1: [], 2: [] }, season: '1' },
  ] as { what: string; seasons: Record<string, Episode[]>; season?: string }[])(
    'chooses $what',
    ({ seasons, season }) => {
      expect(choose(seasons)).toBe(season);
    },
  );

  it('prefers the season that plays, and the first one while others are not loaded', () => {
    // Season 1 would win through its begun episode, so the answer 3 shows that the playing season
    // goes first.
    const seasons: Record<string, Episode[]> = { 1: [[500, '2026-01-01']], 3: [[0]] };
    expect(choose(seasons, { playingSeasonKey: '3' })).toBe('3');
    // With everything loaded the answer would be 2, the first with something unwatched. No last
    // season is given either, so the first tab is left.
    expect(choose({ 1: [[950]], 2: [[0]] }, { hasUnloadedSeasons: true })).toBe('1');
  });
});
