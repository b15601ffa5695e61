/*
 * Checks that times, units, numbers and the order of names follow the language signal given to
 * followLanguage. That signal is state of the module, so it is taken away after each test, which
 * brings English back.
 */
import { signal } from '@angular/core';
import { afterEach, expect, it } from 'vitest';
import { followLanguage, formatMoment, formatNumber, formatTimes, formatUnit, nameOrder } from './formats';

/**
 * Local time, as formatMoment reads local fields; so the clock shows 20:05 in whatever time zone
 * the tests run.
 */
const evening = new Date(2026, 0, 5, 20, 5);
afterEach(() => followLanguage());

it.each([
  ['en', '20:05', 'Mon 5 Jan', '5 Jan 2026', '1 h', '1.5 GB', '1,234.5'],
  ['de', '20:05', 'Mo., 5. Jan.', '5. Jan. 2026', '1 Std.', '1,5 GB', '1.234,5'],
  ['ja', '20:05', '1月5日(月)', '2026年1月5日', '1時間', '1.5 GB', '1,234.5'],
  ['ko', '20:05', '1월 5일 (월)', '2026년 1월 5일', '1시간', '1.5GB', '1,234.5'],
  ['ary', '20:05', 'الاثنين، 5 يناير', '5 يناير 2026', '1 س', '1,5 غ.ب', '1.234,5'],
])('writes times, sizes and numbers as usual in %s', (code, clock, day, date, hour, size, number) => {
  followLanguage(signal(code));
  expect(
    [
      formatMoment(evening, 'clock'),
      formatMoment(evening, 'weekdayAndDay'),
      formatMoment(evening, 'date'),
      formatUnit(1, 'hour'),
      formatUnit(1.5, 'gigabyte'),
      formatNumber(1234.5),
    ].map((text) => text.replace(/\u00a0/g, ' ').replace(/[\u2068\u2069]/g, '')),
  ).toEqual([clock, day, date, hour, size, number]);
  expect(formatMoment(NaN, 'clock')).toBe('');
});

it('lets a range of times run from left to right in every language', () => {
  const later = new Date(2026, 0, 5, 21, 0);
  expect(formatTimes(evening, later)).toBe('20:05 – 21:00');
  expect(formatTimes(evening, NaN)).toBe('20:05');
  followLanguage(signal('ar'));
  // Drops the isolates around the single clock; `(?!$)` spares the last U+2069, which closes the
  // U+2066 around the whole range.
  expect(formatTimes(evening, later).replace(/[\u2068]|\u2069(?!$)/g, '')).toBe('\u206620:05 – 21:00\u2069');
  expect(formatTimes(NaN, NaN)).toBe('');
});

it.each([
  ['de', ['Äpfel', 'Azur', 'Zoo 9', 'Zoo 10', 'Ёлка']],
  ['ru', ['Ёлка', 'Äpfel', 'Azur', 'Zoo 9', 'Zoo 10']],
])('sorts names as usual in %s', (code, sorted) => {
  followLanguage(signal(code));
  // Reversed first, so that the expected order can only come from the comparison.
  expect(sorted.toReversed().sort(nameOrder())).toEqual(sorted);
});
