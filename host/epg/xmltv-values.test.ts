/*
 * Checks the readers of times and episode numbers against tables of written forms, including ones
 * that must give nothing.
 */
import { expect, it } from 'vitest';
import { readEpisodeNumber, readXmltvTime } from './xmltv-values.ts';

// The offset is taken away from the written time: 20:30 at +0545 is 14:45 in UTC, and at -0330 it
// is midnight of the next day. Hour 24 rolls over likewise.
it.each([
  ['20260131203000 +0000', '2026-01-31T20:30:00Z'],
  ['20260131203000', '2026-01-31T20:30:00Z'],
  ['202601312030', '2026-01-31T20:30:00Z'],
  ['20260131', '2026-01-31T00:00:00Z'],
  ['20260131203000 +0545', '2026-01-31T14:45:00Z'],
  ['20260131203000 +1', '2026-01-31T19:30:00Z'],
  ['20260131203000 GMT-3', '2026-01-31T23:30:00Z'],
  ['20260131203000 -0330', '2026-02-01T00:00:00Z'],
  ['20260131203000+02:00', '2026-01-31T18:30:00Z'],
  ['2026-01-31T20:30:00.000+05:30', '2026-01-31T15:00:00Z'],
  ['20260131240000 +0000', '2026-02-01T00:00:00Z'],
  ['20260131203000 UTC', '2026-01-31T20:30:00Z'],
  ['20260731203000 CEST', '2026-07-31T18:30:00Z'],
])('reads the time %s', (text, expected) => {
  // A time that was not read becomes an invalid date, which equals none of the expected ones.
  expect(new Date((readXmltvTime(text) ?? NaN) * 1000)).toEqual(new Date(expected));
});

it.each(['', 'tomorrow', '2026', undefined])('takes %j for no time', (text) => {
  expect(readXmltvTime(text)).toBeUndefined();
});

// With xmltv_ns, "0.4." counts from 0 and gives S1 E5; totals after a slash are ignored. Without a
// system the text is taken as it stands.
it.each([
  ['S01E05', undefined, 'S01E05'],
  ['Part 3', 'onscreen', 'Part 3'],
  ['0.4.', 'xmltv_ns', 'S1 E5'],
  [' 0 . 4/10 . 0/2 ', 'xmltv_ns', 'S1 E5'],
  ['.11.', 'xmltv_ns', 'E12'],
  ['..', 'xmltv_ns', undefined],
  ['EP01234567.0012', 'dd_progid', undefined],
])('reads the episode number %j of the system %s', (text, system, expected) => {
  expect(readEpisodeNumber(text, system)).toBe(expected);
});
