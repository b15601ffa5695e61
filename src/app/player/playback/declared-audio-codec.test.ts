/*
 * Checks how a codec name is read from a text, a list or a record, and which names get a label for
 * the user.
 */
import { expect, it } from 'vitest';
import { extractDeclaredAudioCodec, unsupportedAudioCodecLabel } from './declared-audio-codec';

it.each([
  [' ac3 ', 'ac3'],
  [['', 7, ' ac3 '], 'ac3'],
  [{ codec_name: ' ', codec: 'eac3' }, 'eac3'],
  [{ codecName: 'aac', language: 'en' }, 'aac'],
  [{ codec_name: 6 }, null],
  [7, null],
  [null, null],
])('reads the codec of %j', (details, codec) => {
  expect(extractDeclaredAudioCodec(details)).toBe(codec);
});

// Outer quotes and case go before matching, so `"AC-3"` is tried as `ac-3`.
it.each([
  ['"AC-3"', 'AC-3'],
  ['eac3', 'E-AC-3'],
  ['DTS-HD MA', 'DTS'],
  ['mp2', 'MP2'],
  ['mlp', 'TrueHD'],
  ['mp4a.40.2', null],
  ['mp3', null],
  [undefined, null],
])('calls the codec %s %s where browsers do not play it', (codec, label) => {
  expect(unsupportedAudioCodecLabel(codec)).toBe(label);
});
