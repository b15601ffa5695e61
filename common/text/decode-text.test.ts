/*
 * Writes one playlist text in several encodings and expects `decodeText` to give the same text
 * back, also where single lines differ from the rest.
 */
import { expect, it } from 'vitest';
import { decodeText } from './decode-text.ts';

const text = '#EXTINF:-1 tvg-logo="http://host/logo.png" group-title="À la carte",Télé €\nhttp://host/1\n';
const utf8 = Buffer.from(text);
const utf16 = Buffer.from(text, 'utf16le');
/**
 * Latin-1 agrees with Windows-1252 on the accented letters, but has no euro sign; that one is byte
 * 0x80.
 */
const windows1252 = Buffer.from(text.replaceAll('€', '\x80'), 'latin1');
const russian = text.replace('À la carte', 'Новости').replace('Télé €', 'Первый канал HD');
/**
 * Maps the letters from U+0410 on to the bytes from 0xC0 on: 0x410 - 0x350 = 0xC0.
 */
const windows1251 = Buffer.from(
  [...russian].map((letter) => letter.charCodeAt(0)).map((code) => (code < 0x410 ? code : code - 0x350)),
);

it.each([
  ['UTF-8', utf8, text],
  ['UTF-8 with a mark', Buffer.concat([Buffer.from([0xef, 0xbb, 0xbf]), utf8]), text],
  ['UTF-16 with a mark', Buffer.concat([Buffer.from([0xff, 0xfe]), utf16]), text],
  ['UTF-16 without one', utf16, text],
  ['UTF-16, high byte first', Buffer.from(utf16).swap16(), text],
  ['Windows-1252', windows1252, text],
  ['Windows-1251', windows1251, russian],
  ['a line of Windows-1252 among UTF-8', Buffer.concat([utf8, windows1252, utf8]), text.repeat(3)],
  ['a line of Windows-1251 among UTF-8', Buffer.concat([utf8, windows1251]), text + russian],
])('reads %s', (_, bytes, expected) => {
  expect(decodeText(bytes)).toBe(expected);
});
