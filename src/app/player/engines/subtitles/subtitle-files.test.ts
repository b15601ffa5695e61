/*
 * Checks that both subtitle formats give the same cues, and that cues with nothing to show are
 * dropped.
 */
import { describe, expect, it } from 'vitest';
import { parseSubtitleCues } from './subtitle-cues';

describe('cues', () => {
  it('are the same from SubRip and WebVTT', () => {
    const srt =
      '1\r\n00:00:01,5 --> 00:00:04,250\r\nTwo\r\nlines\r\n\r\n2\r\n00:00:00,100 --> 00:00:01,000\r\nFirst';
    // Holds what must not confuse the reader: a note, a cue name, a broken timing line, settings
    // after the times, a time within the text, and hours that come and go.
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
    // The cue that stands second in both files comes first, as it starts earlier.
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
