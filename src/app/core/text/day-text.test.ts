/*
 * Checks that a calendar day is written out, and other text kept.
 */
import { expect, it } from 'vitest';
import { dayText } from './day-text';

it.each([
  ['1970-05-02', '2 May 1970'],
  ['spring 1970', 'spring 1970'],
  ['', ''],
])('writes "%s" as "%s"', (day, text) => expect(dayText(day)).toBe(text));
