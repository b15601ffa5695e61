/*
 * Checks how a person's cast and crew credits are merged into one filmography.
 */
import { expect, it } from 'vitest';
import { buildTmdbFilmography } from './tmdb-people';

// Id 10 comes three times. The film's cast credit is read before its crew credit, so Neil stays
// and Director is dropped, while the series with the same number keeps an entry of its own. The
// undated film sorts last.
it('lists what a person played in, directed or created', () => {
  const person = {
    id: 1,
    combined_credits: {
      cast: [
        { id: 10, media_type: 'movie', title: 'Old', release_date: '1980-01-01', character: ' Neil ' },
        { id: 11, media_type: 'movie', title: 'Undated', release_date: '', character: '' },
        { id: 12, media_type: 'person', title: 'No film' },
      ],
      crew: [
        { id: 10, media_type: 'movie', title: 'Old', release_date: '1980-01-01', job: 'Director' },
        { id: 10, media_type: 'tv', name: 'New', first_air_date: '2020-01-01', job: 'Creator' },
        { id: 13, media_type: 'movie', title: 'Lights only', job: 'Lighting' },
      ],
    },
  };
  const lines = buildTmdbFilmography(person).map(({ title, year, character, crewJob }) => [
    title,
    year,
    character ?? crewJob,
  ]);
  expect(lines).toEqual([
    ['New', 2020, 'Creator'],
    ['Old', 1980, 'Neil'],
    ['Undated', null, null],
  ]);
});
