/*
 * Makes a sample series and says how far it was watched and what is playing. These parts agree
 * only through the episode ids, so a new numbering has to reach all of them.
 */
import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { numberedPicture } from './samples';

/**
 * Five titles for ten episodes, so each comes twice in a season, and episodes 4 and 9 have an
 * empty one.
 */
const TITLES = ['The spring', 'Through the gorge', 'The other side of the river', '', 'Down to the sea'];
const PLOT =
  'A year with the people who live along the river, from its spring in the mountains down to the sea.';

/** So many seasons of ten episodes, as a provider gives them. */
export function sampleSeries(seasons: number): Record<string, XtreamEpisode[]> {
  // An id is the season times 100 plus the episode: season 2, episode 6 is 206. Episodes 1, 4, 7
  // and 10 have a picture and the odd ones a plot.
  return Object.fromEntries(
    Array.from({ length: seasons }, (_, season) => [
      String(season + 1),
      Array.from({ length: 10 }, (_, index) => ({
        id: (season + 1) * 100 + index + 1,
        episode_num: index + 1,
        title: TITLES[index % TITLES.length],
        info: {
          movie_image: index % 3 === 0 ? new URL(numberedPicture(index), document.baseURI).href : null,
          plot: index % 2 === 0 ? PLOT : null,
          duration_secs: 2700,
        },
      })),
    ]),
  );
}

/** The first season was watched, and the second one until its sixth episode. */
export const SAMPLE_POSITIONS: ReadonlyMap<number, PlaybackPosition> = new Map(
  [101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 201, 202, 203, 204, 205, 206].map((id) => [
    id,
    {
      contentXtreamId: id,
      contentType: 'episode',
      positionSeconds: id === 206 ? 900 : 2700,
      durationSeconds: 2700,
    },
  ]),
);

/**
 * Exists only in a series of two or more seasons.
 */
export const PLAYING_EPISODE = 206;
