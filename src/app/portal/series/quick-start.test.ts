/*
 * Checks the episode offered for starting a series when only some seasons are loaded. Each case
 * first resolves a start from the known episodes, then lets `quickStartAcrossSeasons` correct it
 * with the load states.
 */
import { expect, it } from 'vitest';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { resolveSeriesQuickStart } from '~/library/positions/series-quick-start';
import type { SeasonLoadState } from '~/player/episodes/episode-panel-seasons';
import { quickStartAcrossSeasons } from './quick-start';

/**
 * Season 2 gets the ids 21 and 22, which the cases use as keys.
 */
const season = (number: number): XtreamEpisode[] =>
  [1, 2].map((episode) => ({ id: number * 10 + episode, season: number, episode_num: episode }));

/**
 * Seconds of an episode that lasts 100: its end and its middle.
 */
const watched = 100;
const begun = 50;

// With 21 and 22 watched, S03E01 is offered although season 3 is not loaded; after the last season
// it starts over at S01E01.
it.each<[string, number[], Record<number, number>, string, string]>([
  ['nothing is loaded', [], {}, 'FIRST', 'S01E01'],
  ['only the second season is loaded', [2], {}, 'FIRST', 'S01E01'],
  ['an episode was begun', [2], { 21: begun }, 'RESUME', 'S02E01'],
  ['an episode was watched', [2], { 21: watched }, 'NEXT', 'S02E02'],
  ['the loaded season was watched', [2], { 21: watched, 22: watched }, 'NEXT', 'S03E01'],
  ['the last season was watched alone', [3], { 31: watched, 32: watched }, 'NEXT', 'S01E01'],
])('offers the right episode when %s', (_when, loaded, left, label, episodeLabel) => {
  const seasons = Object.fromEntries(
    [1, 2, 3].map((key) => [`${key}`, loaded.includes(key) ? season(key) : []]),
  );
  // Tells an unloaded season from an empty one, as both have an empty list.
  const states = Object.fromEntries(
    [1, 2, 3].map((key): [string, SeasonLoadState] => [
      `${key}`,
      loaded.includes(key) ? 'loaded' : 'unloaded',
    ]),
  );
  const playbackPositions = new Map(
    Object.entries(left).map(([id, positionSeconds]) => [
      Number(id),
      { contentXtreamId: Number(id), contentType: 'episode' as const, positionSeconds, durationSeconds: 100 },
    ]),
  );
  const known = resolveSeriesQuickStart({ seasons, playbackPositions });
  const start = quickStartAcrossSeasons(known, seasons, states);
  expect(start).toMatchObject({ episodeLabel, disabled: false });
  expect(start?.labelKey).toContain(label);
});
