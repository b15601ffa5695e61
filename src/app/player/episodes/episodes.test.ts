/*
 * Checks how episodes are numbered, ordered, found and described, from the plain helpers up to the
 * signals behind the drawer. Small builders make the series: an id holds the season in its
 * hundreds and the episode in the rest, so the expected labels can be read off the ids.
 */
import { signal, type TemplateRef } from '@angular/core';
import { describe, expect, it } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import type { FullscreenPanelContext } from '../side-panel/fullscreen-channel-panel';
import { buildSeriesNavigationState, findEpisodeContext } from './episode-context';
import { createEpisodePanelHost } from './episode-panel-host';
import { buildEpisodePanelSeasons } from './episode-panel-seasons';
import { formatEpisodeLabel, orderSeasonKeys } from './series-episodes';
import { buildUpNextEpisodes } from './up-next-episodes';

/**
 * 103 becomes number 3. The spaces around the title are there to be trimmed by the code under
 * test.
 */
const episode = (id: number, more: Partial<XtreamEpisode> = {}): XtreamEpisode => ({
  id: String(id),
  episode_num: id % 100,
  title: ` Episode ${id} `,
  ...more,
});
/**
 * season(2, 3) gives the ids 201, 202 and 203.
 */
const season = (number: number, count: number): XtreamEpisode[] =>
  Array.from({ length: count }, (_, index) => episode(number * 100 + index + 1));
/**
 * A pair for the Map of positions, whose key must be the same number as the id in the record.
 */
const position = (id: number, positionSeconds: number, durationSeconds?: number) =>
  [id, { contentXtreamId: id, contentType: 'episode' as const, positionSeconds, durationSeconds }] as const;

// Two digits are a minimum, so 105 stays whole. Numbers below zero and NaN are written as 00.
it.each([
  [1, 3, 'S01E03'],
  [12, 105, 'S12E105'],
  [0, 7, 'S00E07'],
  [-1, NaN, 'S00E00'],
])('season %d, episode %d is %s', (seasonNumber, episodeNumber, label) => {
  expect(formatEpisodeLabel(seasonNumber, episodeNumber)).toBe(label);
});

// '01' and '1' are the same number, so the stable sort leaves them in the order given. '10' comes
// after '2' because numbers are compared, not texts.
it('puts named seasons behind the numbered ones', () => {
  const keys = ['Specials', '10', '01', '2', '1', 'Extras'];
  expect(orderSeasonKeys(keys)).toEqual(['01', '1', '2', '10', 'Specials', 'Extras']);
});

describe('the place of the playing episode', () => {
  // The only episode of season 2 has 0 for both its numbers, which counts as left out. Being
  // alone, it has no neighbours either, although season 1 comes before it.
  const series = { '1': season(1, 2), '2': [episode(201, { episode_num: '0', season: 0 })] };

  it.each([
    [101, [false, true]],
    [102, [true, false]],
    [201, [false, false]],
  ])('from episode %d, previous and next lead within its season', (currentEpisodeId, can) => {
    const context = findEpisodeContext({ episodesBySeason: series, currentEpisodeId });
    const navigation = buildSeriesNavigationState(context);
    expect([navigation?.canPrevious, navigation?.canNext]).toEqual(can);
  });

  it('takes numbers that the provider left out from the playback, else from the place', () => {
    const find = (fallbackEpisodeNumber?: number) =>
      findEpisodeContext({ episodesBySeason: series, currentEpisodeId: 201, fallbackEpisodeNumber });
    // Season 2 comes from the key, and episode 1 from index 0 plus one.
    expect(find()).toMatchObject({ seasonNumber: 2, episodeNumber: 1 });
    // A number from the playback goes before the index, so 7 wins over 1.
    expect(find(7)).toMatchObject({ seasonNumber: 2, episodeNumber: 7 });
  });

  it('is none for what the series does not have', () => {
    // An id that isn't there, one that equals nothing, and none at all must end alike.
    for (const currentEpisodeId of [999, NaN, null]) {
      const place = { episodesBySeason: series, currentEpisodeId };
      expect(findEpisodeContext(place)).toBeNull();
      expect(buildUpNextEpisodes({ ...place, playbackPositions: null })).toEqual([]);
    }
  });
});

it('lists the next episodes across seasons, with what was seen of them', () => {
  const next = buildUpNextEpisodes({
    episodesBySeason: { '2': season(2, 20), '1': season(1, 3) },
    currentEpisodeId: 102,
    playbackPositions: new Map([position(103, 11, 3600), position(201, 5, 3600), position(202, 60)]),
  });
  // From 102 on there are 2 episodes left in season 1 and 20 in season 2; of these 22 the list is
  // expected to hold 12.
  expect(next).toHaveLength(12);
  // 11 of 3600 seconds is about 0.3 percent and still shows as 1, while 5 seconds count as not
  // begun. 202 has a position but no length, so no share can be told.
  expect(
    next.slice(0, 4).map(({ label, isPlaying, progressPercent }) => [label, isPlaying, progressPercent]),
  ).toEqual([
    ['S01E02', true, null],
    ['S01E03', false, 1],
    ['S02E01', false, null],
    ['S02E02', false, null],
  ]);
});

it('describes an episode for the drawer, also without details', () => {
  // The address in capitals must pass, as the check for http ignores case; 'x.jpg' has no scheme
  // and becomes null.
  const info = { movie_image: 'HTTPS://tv.example/1.jpg', plot: ' A river. ', duration_secs: 2700 };
  const [{ episodes, loadState }, second] = buildEpisodePanelSeasons({
    episodesBySeason: {
      '1': [episode(101, { info }), episode(102, { info: { movie_image: 'x.jpg' } })],
      '2': [],
    },
    currentEpisodeId: 102,
    playbackPositions: new Map([position(101, 3240, 3600)]),
    seasonLoadStates: { '2': 'unloaded' },
    seasonPosters: { '1': '' },
  });
  // Season 1 has no state of its own and so counts as loaded.
  expect([loadState, second.loadState]).toEqual(['loaded', 'unloaded']);
  expect(episodes[0]).toMatchObject({
    title: 'Episode 101',
    thumbnailUrl: 'HTTPS://tv.example/1.jpg',
    overview: 'A river.',
    durationLabel: '45 min',
    progressPercent: 90,
    watched: true,
    isPlaying: false,
  });
  expect(episodes[1]).toMatchObject({ thumbnailUrl: null, durationLabel: '', isPlaying: true });
});

it('lends episodes to the drawer only while one of them plays', () => {
  const contentInfo = { playlistId: 'p', contentXtreamId: 101, contentType: 'episode' } as const;
  const episodePlayback: ResolvedPlayback = { streamUrl: 'http://tv.example/1', title: 'One', contentInfo };
  const playback = signal(episodePlayback);
  // Only the playback is a signal that changes here, so the template has to follow it through the
  // computed id.
  const host = createEpisodePanelHost({
    template: signal({} as TemplateRef<FullscreenPanelContext>),
    playback,
    seriesEpisodes: () => ({ '1': season(1, 2) }),
    playbackPositions: () => null,
    seasonLoadStates: () => null,
    seriesTitle: () => ' ',
    fallbackTitle: () => 'One',
  });
  expect([host.panelTemplate() !== undefined, host.panelTitle?.()]).toEqual([true, 'One']);
  // The content is still called an episode, but a live stream has none to lend.
  playback.set({ ...episodePlayback, isLive: true });
  expect(host.panelTemplate()).toBeUndefined();
  playback.set({ ...episodePlayback, contentInfo: { ...contentInfo, contentType: 'vod' } });
  expect(host.panelTemplate()).toBeUndefined();
});
