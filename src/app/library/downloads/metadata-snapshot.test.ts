/*
 * Feeds both builders untidy input and compares the whole result, so a field that should have been
 * dropped fails the test as well.
 */
import { buildMovieMetadataSnapshot, buildSeriesMetadataSnapshot } from './metadata-snapshot';

it('keeps what makes sense, and leaves the rest out', () => {
  // The 35 named actors exceed the limit of 30, and a role of one space has to vanish from each.
  const people = [
    ...Array.from({ length: 35 }, (_, index) => ({ name: ` Actor ${index} `, role: ' ' })),
    { name: '' },
  ];
  // 'Drama ' merges with 'Drama' once trimmed, while 'drama' stays because case counts; the year
  // is no whole number and the tmdbId is a string.
  const snapshot = buildMovieMetadataSnapshot({
    language: 'en',
    title: ' Heat ',
    plot: ' ',
    year: 12.5,
    rating: 7.5,
    tmdbId: '123' as never,
    genres: ['Drama', ' ', 'Drama ', 'drama'],
    posterUrl: 'https://host/film.mp4',
    cast: people,
    creators: [{ name: ' ' }],
    enrichedAt: '2027-01-01T00:00:00.000Z',
  });
  expect(snapshot).toEqual({
    version: 1,
    mediaKind: 'movie',
    language: 'en',
    title: 'Heat',
    rating: 7.5,
    genres: ['Drama', 'drama'],
    cast: people.slice(0, 30).map((_, index) => ({ name: `Actor ${index}` })),
    enrichedAt: '2027-01-01T00:00:00.000Z',
  });
});

it('adds the episode of a series, and the time', () => {
  const episode = { title: ' Pilot ', stillUrl: 'https://host/1.jpg', seasonNumber: 1, episodeNumber: 2 };
  const { enrichedAt = '', ...snapshot } = buildSeriesMetadataSnapshot({
    language: 'en',
    title: 'Show',
    episode,
  });
  expect(snapshot).toMatchObject({ mediaKind: 'series', episode: { ...episode, title: 'Pilot' } });
  // No enrichedAt was given, so the builder fills in the current time.
  expect(Date.parse(enrichedAt)).toBeGreaterThan(Date.now() - 60_000);
});
