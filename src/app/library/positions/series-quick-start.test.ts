/*
 * Checks which episode resolveSeriesQuickStart picks, what kind of action it makes of it and how
 * the episode is labelled. Series are built as records of seasons, and positions as a map from
 * numeric episode ids. Progress is written as seconds of 1000, so 900 is 90 percent and counts as
 * watched.
 */
import { expect, it } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { formatEpisodeCode, resolveSeriesQuickStart } from './series-quick-start';

const episode = (
  id: number,
  number: number,
  title = '',
): { id: string; episode_num: number; title: string } => ({
  id: String(id),
  episode_num: number,
  title,
});
/**
 * As plain text, 10 would come before 2 for seasons and episodes alike. The expected order is
 * S02E02, S02E10, S10E01.
 */
const seasons = { '10': [episode(101, 1)], '2': [episode(22, 10), episode(21, 2, 'Pilot')] };

/** Seconds of 1000, and the day of the last save. */
const seen = (contentXtreamId: number, positionSeconds: number, day?: number): PlaybackPosition => ({
  contentXtreamId,
  contentType: 'episode',
  positionSeconds,
  durationSeconds: 1000,
  ...(day && { updatedAt: `2026-01-0${day}T00:00:00.000Z` }),
});

// In 'two begun', episode 101 wins by its later day, and 22, which has no time, counts as the
// oldest. Five seconds are too few to be in progress, hence 'play-recent'.
it.each([
  ['nothing seen', [], 'play-first', 'S02E02 · Pilot'],
  ['one watched', [seen(21, 950, 1)], 'play-next', 'S02E10'],
  ['two begun', [seen(21, 500, 1), seen(101, 500, 2), seen(22, 500)], 'resume', 'S10E01'],
  ['one only looked into', [seen(22, 5, 1)], 'play-recent', 'S02E10'],
  ['all watched', [seen(21, 950), seen(22, 1000), seen(101, 900)], 'completed', 'S10E01'],
])('with %s', (_name, positions, kind, episodeLabel) => {
  const playbackPositions = new Map(positions.map((position) => [position.contentXtreamId, position]));
  const action = resolveSeriesQuickStart({ seasons, playbackPositions });
  expect(action).toMatchObject({ kind, episodeLabel, disabled: kind === 'completed' });
});

it.each([
  [undefined, 'S01E01'],
  [7, 'S01E01 · 7'],
])('plays episodes with the title %s', (title, episodeLabel) => {
  // Two episodes share the number 1, so the sort gets as far as their titles, which may be missing
  // or a number.
  const episodes = [2, 1, 1].map((number) => ({ id: number, episode_num: number, title }));
  const action = resolveSeriesQuickStart({ seasons: { '1': episodes }, playbackPositions: new Map() });
  expect(action).toMatchObject({ episodeLabel });
});

it('begins with the first season, not with the specials', () => {
  const all = { '0': [episode(1, 1)], '1': [episode(11, 1, 'Pilot')] };
  const action = resolveSeriesQuickStart({ seasons: all, playbackPositions: new Map() });
  expect(action?.episodeLabel).toBe('S01E01 · Pilot');
});

it('has nothing to play in a series without episodes', () => {
  expect(resolveSeriesQuickStart({ seasons: { '1': [] }, playbackPositions: new Map() })).toBeNull();
});

it.each([
  [1, 2, 'S01E02'],
  ['12', '103', 'S12E103'],
  [0, 1, 'S00E01'],
  [null, 'x', 'S01E01'],
])('writes season %s, episode %s as %s', (season, number, code) => {
  // A season of 0 is kept, while null and 'x' fall back to 1.
  expect(formatEpisodeCode(season, number)).toBe(code);
});
