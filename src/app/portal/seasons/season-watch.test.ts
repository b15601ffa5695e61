/*
 * Checks which requests the presenter builds for a season and a series, and which position marks
 * an episode as watched. The presenter runs on plain signals without a component, and the real
 * functions of `watch-toggles` work beneath it, so both layers are tested together.
 */
import { signal } from '@angular/core';
import { describe, expect, it } from 'vitest';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { SeasonWatchPresenter } from './season-watch-presenter';
import { buildWatchedEpisodePosition, type SeriesEpisodes } from './watch-toggles';

/** Episodes by their ids; those from 100 on are watched. */
const season = (...ids: number[]): XtreamEpisode[] => ids.map((id, at) => ({ id, episode_num: at + 1 }));

/**
 * Season 1 is always the selected one. The defaults describe a state in which marking is allowed,
 * so a case names only what differs.
 */
function present(
  seasons: SeriesEpisodes,
  { playing = [] as number[], hasUnloadedSeasons = false, playlistId = 'home', isBusy = false } = {},
): SeasonWatchPresenter {
  return new SeasonWatchPresenter({
    seasons: signal(seasons),
    selectedSeason: signal('1'),
    seriesId: signal(7),
    playlistId: signal(playlistId),
    hasUnloadedSeasons: signal(hasUnloadedSeasons),
    isBusy: signal(isBusy),
    playingEpisodeIds: signal(new Set(playing)),
    // Stands in for the lookup of positions.
    isEpisodeWatched: ({ id }) => Number(id) >= 100,
  });
}

/** What the button of the season asks for: the episodes, with a + for marked and a - for unmarked. */
const asked = (toggle: ReturnType<SeasonWatchPresenter['seriesToggle']>): string[] | undefined =>
  toggle?.requests.map(
    ({ contentXtreamId, nextPosition }) => `${nextPosition ? '+' : '-'}${contentXtreamId}`,
  );

describe('marking seasons and series', () => {
  // In the first case 100 is watched and 2 plays, which leaves 1 and 3 to mark. In the second all
  // are watched, so both are cleared, including the playing 100.
  it.each([
    { what: 'what is unwatched and does not play', ids: [1, 2, 3, 100], playing: [2], asks: ['+1', '+3'] },
    {
      what: 'all of a watched one, also what plays',
      ids: [100, 101],
      playing: [100],
      asks: ['-100', '-101'],
    },
    { what: 'nothing where the last one plays', ids: [1, 100], playing: [1], asks: undefined },
  ])('asks for $what', ({ ids, playing, asks }) => {
    // With a single season, the buttons of season and series must ask for the same.
    const presenter = present({ 1: season(...ids) }, { playing });
    expect(asked(presenter.seasonToggle())).toEqual(asks);
    expect(presenter.seasonCount()).toBe(asks?.length ?? 0);
    expect(asked(presenter.seriesToggle())).toEqual(asks);
    expect(presenter.isSeriesDisabled()).toBe(asks === undefined);
  });

  it('never unmarks a series with seasons that are not loaded, and leaves those to the page', () => {
    // Both loaded episodes are watched, so no request arises, yet season 2 is unknown. The series
    // therefore does not count as watched, and the button stays usable although its count is 0.
    const presenter = present({ 1: season(100, 101), 2: null }, { hasUnloadedSeasons: true });
    expect(presenter.seriesToggle()).toEqual({ markWatched: true, requests: [] });
    expect([presenter.isSeriesWatched(), presenter.isSeriesDisabled()]).toEqual([false, false]);
  });

  it.each([{ playlistId: '' }, { isBusy: true }])('asks for nothing with %j', (sources) => {
    // Episode 1 is unwatched and would give a request, so the null comes from the empty playlist
    // or the busy state alone.
    const presenter = present({ 1: season(1) }, sources);
    expect([presenter.seasonToggle(), presenter.seriesToggle()]).toEqual([null, null]);
  });
});

// `duration_secs` wins over `duration`; without it 00:05:30 gives 5 × 60 + 30 = 330. Season '0'
// counts as absent, so the fallback 4 is used, and without any duration the end is 1.
it.each([
  [{ season: 3, info: { duration_secs: '2700', duration: '1:00:00' } }, 3, 2700],
  [{ info: { duration: '00:05:30' } }, 4, 330],
  [{ season: '0' }, 4, 1],
])('a watched episode %j has the season %i and ends at %i s', (fields, seasonNumber, end) => {
  // Ids and numbers are given as text, and the result must hold numbers.
  const episode = { id: '12', episode_num: '5', ...fields };
  expect(
    buildWatchedEpisodePosition({ episode, seriesId: 7, playlistId: 'home', fallbackSeasonKey: '4' }),
  ).toMatchObject({
    ...{ contentXtreamId: 12, seriesXtreamId: 7, seasonNumber, episodeNumber: 5 },
    ...{ positionSeconds: end, durationSeconds: end },
  });
});
