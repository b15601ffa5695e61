import { describe, expect, it } from 'vitest';
import { parseSubtitleCues } from './subtitle-cues';
import { decodeSubtitleText } from './subtitle-text';

describe('cues', () => {
  it('are the same from SubRip and WebVTT', () => {
    const srt =
      '1\r\n00:00:01,5 --> 00:00:04,250\r\nTwo\r\nlines\r\n\r\n2\r\n00:00:00,100 --> 00:00:01,000\r\nFirst';
    const vtt = `WEBVTT - a film

NOTE written by hand
--

intro
01.500 --> nonsense
00:01.500 --> 00:04.250 line:0 position:20%
Two
<00:00:02.000>lines

00:00.100 --> 0:00:01.000
First`;
    const cues = [
      { startSeconds: 0.1, endSeconds: 1, text: 'First' },
      { startSeconds: 1.5, endSeconds: 4.25, text: 'Two\nlines' },
    ];
    expect(parseSubtitleCues(srt)).toEqual(cues);
    expect(parseSubtitleCues(vtt)).toEqual(cues);
  });

  it.each([
    ['no text', '00:01.0 --> 00:02.0\n\nlate'],
    ['only a time in the text', '00:01.0 --> 00:02.0\n<00:00:01.500>'],
    ['no length', '00:01.0 --> 00:01.0\ntext'],
  ])('are left out when they have %s', (_, content) => {
    expect(parseSubtitleCues(content)).toEqual([]);
  });
});

describe('text', () => {
  const bytes = (text: string, codeOf = (code: number) => [code]): Uint8Array =>
    Uint8Array.from([...text].flatMap((letter) => codeOf(letter.charCodeAt(0))));
  const windows1251 = (code: number): number[] => [code >= 0x410 ? code - 0x350 : code];

  it.each([
    ['UTF-8 with a mark', new TextEncoder().encode('\ufeffÜber'), 'Über'],
    ['UTF-16', bytes('\ufeffÜber', (code) => [code & 255, code >> 8]), 'Über'],
    ['UTF-16, the other way round', bytes('\ufeffÜber', (code) => [code >> 8, code & 255]), 'Über'],
    ['Russian', bytes('Я вижу дом. OK', windows1251), 'Я вижу дом. OK'],
    ['French', bytes('Où étais-tu, François ?'), 'Où étais-tu, François ?'],
  ])('is read from %s', (_, data, text) => {
    expect(decodeSubtitleText(data)).toBe(text);
  });
});
