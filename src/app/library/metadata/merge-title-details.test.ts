/*
 * Checks the three merges of provider details with a record of the metadata service: for a film, a
 * series and a portal's title. The record `heat` and the `metadata` expected from it serve both
 * the film and the portal test, so a change to either affects both. The other tests use small
 * records of their own to show what happens to gaps.
 */
import { describe, expect, it } from 'vitest';
import { mergeTmdbMovieDetails, mergeTmdbPortalDetails, mergeTmdbSeriesDetails } from './merge-title-details';
import type { TmdbTitleDetails } from './tmdb-records';

/**
 * Several entries are there to be sorted or passed over: the cast stands in reverse order, the
 * crew has a member who is no director, a teaser precedes the trailer, and the second
 * recommendation has no title.
 */
const heat: TmdbTitleDetails = {
  id: 949,
  title: 'Heat',
  release_date: '1995-12-15',
  overview: 'A thief and a detective.',
  genres: [
    { id: 80, name: 'Crime' },
    { id: 18, name: 'Drama' },
  ],
  production_countries: [{ iso_3166_1: 'US', name: 'United States' }],
  runtime: 170,
  vote_average: 7.94,
  poster_path: '/heat.jpg',
  backdrop_path: '/wide.jpg',
  credits: {
    cast: [
      { id: 2, name: 'Robert De Niro', character: 'Neil', order: 1 },
      { id: 1, name: 'Al Pacino', character: 'Vincent', order: 0, profile_path: '/al.jpg' },
    ],
    crew: [
      { id: 3, name: 'Michael Mann', job: 'Director' },
      { id: 4, name: 'Dante Spinotti', job: 'Camera' },
    ],
  },
  videos: {
    results: [
      { site: 'YouTube', type: 'Teaser', key: 'teaser' },
      { site: 'YouTube', type: 'Trailer', key: 'trailer' },
    ],
  },
  recommendations: { results: [{ id: 5, title: 'Collateral', release_date: '2004-08-04' }, { id: 6 }] },
};

/**
 * The structured part of the result for `heat`. Order 0 puts Al Pacino first, a person without a
 * picture gets a null address, and the nameless recommendation 6 is gone.
 */
const metadata = {
  tmdb_id: 949,
  tmdb_checked: true,
  tmdb_cast: [
    {
      name: 'Al Pacino',
      character: 'Vincent',
      profileUrl: 'https://image.tmdb.org/t/p/w185/al.jpg',
      tmdbPersonId: 1,
    },
    { name: 'Robert De Niro', character: 'Neil', profileUrl: null, tmdbPersonId: 2 },
  ],
  tmdb_directors: [{ name: 'Michael Mann', profileUrl: null, tmdbPersonId: 3 }],
  tmdb_recommendations: [
    { tmdbId: 5, title: 'Collateral', originalTitle: null, year: 2004, posterUrl: null },
  ],
  tmdb_genres: heat.genres,
  tmdb_countries: [{ code: 'US', name: 'United States' }],
};
const poster = 'https://image.tmdb.org/t/p/w500/heat.jpg';
const backdrop = 'https://image.tmdb.org/t/p/w1280/wide.jpg';

describe('mergeTmdbMovieDetails', () => {
  it('fills in and improves what the provider says', () => {
    // The service's backdrop is already second in this list. The merge has to move it to the front
    // without listing it twice.
    const info = {
      name: 'HEAT',
      duration: '02:50:00',
      backdrop_path: ['/own', backdrop],
    };
    // The vote 7.94 appears as the number 7.9 in `rating` and as text in `rating_imdb`. The date
    // was missing, so it comes with the flag that says who supplied it.
    expect(mergeTmdbMovieDetails(info, heat)).toEqual({
      name: 'HEAT',
      duration: '02:50:00',
      plot: 'A thief and a detective.',
      description: 'A thief and a detective.',
      cast: 'Al Pacino, Robert De Niro',
      actors: 'Al Pacino, Robert De Niro',
      director: 'Michael Mann',
      genre: 'Crime, Drama',
      country: 'United States',
      rating: 7.9,
      rating_imdb: '7.9',
      releasedate: '1995-12-15',
      tmdb_supplied_release_date: true,
      episode_run_time: 170,
      movie_image: poster,
      cover_big: poster,
      backdrop_path: [backdrop, '/own'],
      youtube_trailer: 'trailer',
      ...metadata,
    });
  });

  it('keeps all that the service knows nothing about', () => {
    const info = {
      plot: 'Own',
      cast: 'Own',
      rating: '5',
      releasedate: '1996',
      movie_image: '/own',
      youtube_trailer: 'own',
    };
    // A blank overview and a vote of 0 count as unknown, so they overwrite nothing. The provider
    // has a date, hence no flag. `backdrop_path` is written even when it is empty, whereas empty
    // metadata lists are left out.
    expect(
      mergeTmdbMovieDetails(info, { id: 1, overview: ' ', vote_average: 0, release_date: '1995-12-15' }),
    ).toEqual({
      ...info,
      backdrop_path: [],
      tmdb_id: 1,
      tmdb_checked: true,
    });
  });
});

it('names the creators and the status of a series', () => {
  const dark = {
    id: 70523,
    name: 'Dark',
    first_air_date: '2017-12-01',
    vote_average: 8.42,
    status: 'Ended',
    created_by: [{ id: 7, name: 'Jantje Friese' }],
    // Some directors of single episodes stand here.
    credits: { crew: [{ id: 8, name: 'Somebody', job: 'Director' }] },
  };
  // The empty `releaseDate` counts as missing, but the rating '1' is replaced. 8.42 becomes '8.4',
  // and half of that is 4.2 on the scale of five.
  expect(mergeTmdbSeriesDetails({ releaseDate: '', rating: '1' }, dark)).toEqual({
    director: 'Jantje Friese',
    rating: '8.4',
    rating_5based: 4.2,
    releaseDate: '2017-12-01',
    tmdb_supplied_release_date: true,
    backdrop_path: [],
    tmdb_id: 70523,
    tmdb_checked: true,
    tmdb_directors: [{ name: 'Jantje Friese', profileUrl: null, tmdbPersonId: 7 }],
    tmdb_status: 'ended',
  });
});

it('writes the details of a portal in its own keys', () => {
  const info = { name: 'Heat', rating_imdb: '8.1', releasedate: '1995' };
  // The provider's IMDb rating and date stay. Trailer and backdrop go into `tmdb_` fields here,
  // and neither country nor running time is added as plain text.
  expect(mergeTmdbPortalDetails(info, heat, 'movie')).toEqual({
    ...info,
    description: 'A thief and a detective.',
    actors: 'Al Pacino, Robert De Niro',
    director: 'Michael Mann',
    genre: 'Crime, Drama',
    movie_image: poster,
    tmdb_backdrop: backdrop,
    tmdb_trailer: 'trailer',
    tmdb_media_type: 'movie',
    ...metadata,
  });
});
