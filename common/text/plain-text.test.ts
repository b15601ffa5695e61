import { describe, expect, it } from 'vitest';
import {
  isSearchable,
  normalizeSearchText,
  safeFileName,
  sanitizePlaylistTitle,
  textUnlessUrl,
} from './plain-text.ts';

it('finds names whichever way their accents are written', () => {
  expect(normalizeSearchText('CAFE\u0301')).toBe('caf\u00e9');
  expect(normalizeSearchText('\u0130stanbul')).toBe('istanbul');
  expect(normalizeSearchText(undefined)).toBe('');
  expect(normalizeSearchText('Six O’Clock')).toBe("six o'clock");
});

it.each([
  ['ab', false],
  ['abc', true],
  ['空', false],
  ['君の', true],
  ['미로', true],
])('can search for %j: %s', (term, expected) => expect(isSearchable(term, 3)).toBe(expected));

it.each([
  ['  Home  ', '', 'Home'],
  ['  ', 'Xtream', 'Xtream'],
  ['My list http://bob:secret@host.tv:8080/get.php?password=x', '', 'host.tv'],
  ['http://bob:sec ret@host', '', 'Playlist'],
  ['Home user: bob  PASS=secret TV', '', 'Home TV'],
  ['username=bob&password=secret', 'Xtream', 'Xtream'],
  ['token=secret', '', 'Playlist'],
  ['x'.repeat(42), '', 'x'.repeat(42)],
  [`${'x'.repeat(39)}  yy`, '', `${'x'.repeat(39)} yy`],
  [`${'x'.repeat(40)} yyy`, '', `${'x'.repeat(40)}…`],
  [`${'x'.repeat(40)}😀yyy`, '', `${'x'.repeat(40)}…`],
])('shows the title %j (else %j) as %j', (title, fallback, expected) => {
  expect(sanitizePlaylistTitle(title, fallback)).toBe(expected);
});

it.each([
  [' Film ', 'Film'],
  ['//host/picture.png', undefined],
  ['HTTP://host/film', undefined],
  [7, undefined],
])('takes %j as the text %j', (value, expected) => {
  expect(textUnlessUrl(value)).toBe(expected);
});

describe('safeFileName', () => {
  it.each([
    ['AC/DC: Live? 1/2', 'AC_DC_ Live_ 1_2'],
    ['../../etc/passwd', '.._.._etc_passwd'],
    ['..', ''],
    ['Film. . ', 'Film'],
    ['con.mp4', 'con_.mp4'],
    ['Concert', 'Concert'],
  ])('makes %j a name that every system takes', (name, expected) => {
    expect(safeFileName(name)).toBe(expected);
  });

  it('leaves room in the 255 bytes of a name, also for scripts of three bytes a letter', () => {
    const name = safeFileName('あ'.repeat(200));
    expect(name).toBe('あ'.repeat(66));
  });
});
