import { sanitizeArtworkUrl } from './artwork-url';

it.each([
  ['https://host/a/film.jpg', true],
  ['http://host/posters/17', true],
  ['http://host/portal.php?action=getImage&id=3', true],
  ['https://image.tmdb.org/t/p/w500/abc', true],
  ['https://host/film/17', false],
  ['https://host/film.mp4', false],
  ['https://host/film.ts?picture=1.jpg', false],
  ['https://user:secret@host/film.jpg', false],
  ['https://host/film.jpg#top', false],
  ['https://host/token=abc/film.jpg', false],
  ['https://host/apikey:1/film.jpg', false],
  ['https://host/film.jpg?api_key=1', false],
  ['https://host/film.jpg?X-Amz-Signature=1', false],
  ['https://host/%E0%A4%A/film.jpg', false],
  ['ftp://host/film.jpg', false],
  ['/film.jpg', false],
  [' ', false],
])('keeps the picture %s: %s', (address, isKept) => {
  expect(sanitizeArtworkUrl(` ${address} `)).toBe(isKept ? address : undefined);
});
