/*
 * Checks the view of an Xtream film, both filled and empty, and the reading of trailer links.
 */
import { expect, it } from 'vitest';
import { youtubeEmbedUrl } from './artwork';
import { viewXtreamFilm } from './vod-details';

// The 3900 seconds are 65 minutes, shown as 1 h 5 min. The title comes from movie_data because
// info has no name, and the numeric rating becomes text.
it('shows a film of an Xtream account', () => {
  const film = {
    info: {
      plot: 'Plot',
      cover_big: '/cover',
      backdrop_path: ['/wide'],
      releasedate: '15.12.1995',
      duration_secs: '3900',
      cast: 'Al Pacino',
      rating_imdb: 8,
    },
    movie_data: { name: 'Heat' },
  };
  const view = viewXtreamFilm(film);
  expect(view).toMatchObject({
    title: 'Heat',
    description: 'Plot',
    posterUrl: '/cover',
    backdropUrl: '/wide',
    year: 1995,
    duration: '1 h 5 min',
    actors: 'Al Pacino',
    rating: '8',
    genre: null,
  });
  const unknown = viewXtreamFilm({});
  expect(unknown).toMatchObject({ title: '', year: null, backdropUrl: null, duration: null });
});

// Links with and without a scheme and a bare id lead to the same video; another host or a
// malformed id gives null.
it.each([
  ['https://www.youtube.com/watch?t=3&v=dQw4w9WgXcQ', 'dQw4w9WgXcQ'],
  ['//youtu.be/dQw4w9WgXcQ?si=x', 'dQw4w9WgXcQ'],
  ['m.youtube.com/shorts/dQw4w9WgXcQ', 'dQw4w9WgXcQ'],
  [' dQw4w9WgXcQ ', 'dQw4w9WgXcQ'],
  ['https://video.example/embed/dQw4w9WgXcQ', null],
  ['https://www.youtube.com/embed/"><script>', null],
  ['', null],
])('plays the trailer %j', (trailer, id) => {
  // For a null id the && yields null itself, so one line covers both outcomes.
  expect(youtubeEmbedUrl(trailer)).toBe(id && `https://www.youtube-nocookie.com/embed/${id}`);
});
