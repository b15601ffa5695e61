import { expect, it } from 'vitest';
import {
  isTold,
  readEpisodeNumbers,
  readFlag,
  readRating,
  readSeconds,
  readText,
  readTexts,
  readYear,
} from './fields.ts';

it.each([
  ['Tom &amp; Jerry&#039;s &quot;Caf&eacute;&quot; &#x1F600;', 'Tom & Jerry\'s "Café" 😀'],
  ['Tom &amp;amp; Jerry&amp;#039;s &constructor;', "Tom & Jerry's &constructor;"],
  ['<p>Once upon<br />a time</p>\r\n&lt;b&gt;there&lt;/b&gt;', 'Once upon a time there'],
  ['I <3 <Untitled> & R&B; 5 < 7 > 6', 'I <3 <Untitled> & R&B; 5 < 7 > 6'],
  [1917, '1917'],
  [null, ''],
])('reads the text %j as %j', (text, expected) => expect(readText(text)).toBe(expected));

it('reads all texts of an answer but its commands', () => {
  const row = { name: 'A &amp; B', cmd: 'ffmpeg http://tv.example/?a=1&amp;b=2', id: 7, info: null };
  expect(readTexts({ rows: [row] })).toEqual({ rows: [{ ...row, name: 'A & B' }] });
});

it('takes no zero and no word for something that a provider tells', () => {
  const nothing = ['', '0', 0, '0.0', '00:00:00', '0000-00-00', 'N/A', 'n/a', 'null', ' - ', null, undefined];
  expect([...nothing, [], [''], ['0']].filter(isTold)).toEqual([]);
  expect(['1917', '7.5', 0.5, ['a'], {}, 'Nana'].filter(isTold)).toHaveLength(6);
});

it.each([1, '1', true, 'true', ' TRUE '])('takes the flag %j for yes', (flag) =>
  expect(readFlag(flag)).toBe(true),
);
it.each([0, '0', false, 'false', '', null, undefined, 'null'])('takes the flag %j for no', (flag) =>
  expect(readFlag(flag)).toBe(false),
);

it.each([
  ['8.25/10', 8.25],
  ['7,5', 7.5],
  [6, 6],
  ['0.0', null],
  ['N/A', null],
  [undefined, null],
])('reads the rating %j as %j', (rating, expected) => expect(readRating(rating)).toBe(expected));

it.each([
  ['2019-05-01', 2019],
  ['01.05.2019', 2019],
  ['1556668800', 2019],
  ['0000-00-00', null],
  ['0000', null],
  [undefined, null],
])('reads the year of %j as %j', (date, year) => expect(readYear(date)).toBe(year));

it.each([
  [undefined, 0],
  [42.5, 42.5],
  ['3600', 3600],
  ['1h 30min', 5400],
  ['1hour45min', 6300],
  ['2 hours 5 min', 7500],
  ['01:30:15', 5415],
  ['42:10', 2530],
  [':30', 30],
  ['1:2:3:4', 0],
  ['1:soon', 0],
])('reads the length %j as %d seconds', (length, seconds) => expect(readSeconds(length)).toBe(seconds));

it.each([[1, '2'], '1,2', { 0: 1, 1: 2 }])('reads the episodes %j', (series) => {
  expect(readEpisodeNumbers(series)).toEqual([1, 2]);
});
