/*
 * Checks which picture and which text each season ends up with when the provider and the metadata
 * service both have something to offer. One sample series holds all the cases.
 */
import { describe, expect, it } from 'vitest';
import type { XtreamSeriesInfo } from '~common/portals/xtream-answers';
import { buildSeasonDescriptionMap, buildSeasonPosterMap } from './series-seasons';

describe('pictures and texts of seasons', () => {
  // Season 1 repeats the series picture in its big cover only, season 2 has nothing else, and the
  // last entry lacks a number.
  const series = {
    info: { cover: 'http://a/series.jpg' },
    seasons: [
      { season_number: 1, cover_big: 'http://a/series.jpg', cover: 'http://a/1.jpg', overview: 'http://a/1' },
      { season_number: '2', cover: 'http://a/series.jpg', overview: ' Summer ' },
      { season_number: 3, cover: 'http://a/3.jpg' },
      { cover: 'http://a/none.jpg' },
    ],
    tmdb_season_posters: { 3: 'https://t/3.jpg', 4: 'nowhere' },
    tmdb_season_overviews: { 1: 'Spring', 2: 'Other' },
  } as XtreamSeriesInfo;

  it('leaves out the picture of the series, and prefers those of the metadata service', () => {
    // Season 4 is missing because 'nowhere' is no web address.
    expect(buildSeasonPosterMap(series)).toEqual({ 1: 'http://a/1.jpg', 3: 'https://t/3.jpg' });
  });

  it("prefers the provider's texts, unless they are addresses", () => {
    // Season 1 has an address for its text and falls back to 'Spring'; season 2 keeps its own,
    // trimmed.
    expect(buildSeasonDescriptionMap(series)).toEqual({ 1: 'Spring', 2: 'Summer' });
  });
});
