/*
 * Checks file names and endings separately: odd titles against the stem they become, an overlong
 * title against the byte limit, and addresses against the ending chosen for them.
 */
import { expect, it } from 'vitest';
import { downloadFileName } from './file-name.ts';

it.each([
  ['Amélie (2001)', 'Amélie (2001)'],
  ['千と千尋の神隠し', '千と千尋の神隠し'],
  ['AC/DC: Live <4K> "best"?', 'AC DC Live 4K best'],
  ['../../etc/passwd', 'etc passwd'],
  ['CON', '_CON'],
  ['com1.the film', '_com1.the film'],
  ['Ends with dots... ', 'Ends with dots'],
  ['harmless\u202eexe.mp4', 'harmless exe.mp4'],
  ['///', 'Video'],
])('names the file of %j %j', (title, stem) => {
  expect(downloadFileName(title, 'http://host/1.mkv', 'vod')).toEqual({ stem, ending: '.mkv' });
});

it('cuts long names between characters', () => {
  // One family takes 25 bytes, four people of 4 and three joiners of 3, so eight of them fill the
  // 200 exactly.
  const { stem } = downloadFileName('👩‍👩‍👧‍👦'.repeat(100), 'http://host/1', 'vod');
  expect(Buffer.byteLength(stem)).toBeLessThanOrEqual(200);
  expect(stem).toMatch(/^(?:👩‍👩‍👧‍👦)+$/u);
});

// Only the path counts, so `x.exe` in the query is ignored.
it.each([
  ['http://host/movie/u/p/1.AVI?token=x.exe', 'vod', '.avi'],
  ['http://host/play.php?id=1', 'vod', '.mp4'],
  ['http://host/streaming/timeshift.php?start=1', 'catchup', '.ts'],
] as const)('ends like the stream %s', (url, contentType, ending) => {
  expect(downloadFileName('Film', url, contentType).ending).toBe(ending);
});
