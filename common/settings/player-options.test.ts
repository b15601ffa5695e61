/*
 * Pins how option texts are cleaned, read and judged. Cleaning never rejects a line; only
 * validation tells which lines and keys are at fault.
 */
import { expect, it } from 'vitest';
import {
  normalizeEmbeddedMpvExtraOptions,
  normalizeExternalPlayerArguments,
  parseEmbeddedMpvOptionLine,
  validateEmbeddedMpvExtraOptions,
} from './player-options.ts';

it('takes arguments from a text or a list', () => {
  expect(normalizeExternalPlayerArguments(' --fs \r\n\r\n--volume=50 ')).toBe('--fs\n--volume=50');
  expect(normalizeExternalPlayerArguments(['--fs', ' '])).toBe('--fs');
  expect(normalizeExternalPlayerArguments(null)).toBe('');
});

// Only the first equals sign divides, so '#FF=1' stays whole as a value. A key without a value is
// no option.
it.each([
  ['--hwdec = auto', { key: 'hwdec', value: 'auto' }],
  ['sub-color=#FF=1', { key: 'sub-color', value: '#FF=1' }],
  ['hwdec', undefined],
  ['hwdec= ', undefined],
  ['---hwdec=auto', undefined],
  ['hw dec=auto', undefined],
])('reads the option %j as %j', (line, option) => {
  expect(parseEmbeddedMpvOptionLine(line)).toEqual(option);
});

it('names what a user must change, each key once', () => {
  // `vo` comes once with dashes and once without; both count as the same key.
  const typed = ' --vo=gpu\nfullscreen \nhwdec=auto\nvo=x11\n--wid=1';
  expect(validateEmbeddedMpvExtraOptions(typed)).toEqual({
    invalidLines: ['fullscreen'],
    forbiddenKeys: ['vo', 'wid'],
  });
  expect(validateEmbeddedMpvExtraOptions('hwdec=auto\n')).toBeNull();
  // Invalid and forbidden lines survive normalizing, in their order and with repeats.
  expect(normalizeEmbeddedMpvExtraOptions(typed)).toBe('vo=gpu\nfullscreen\nhwdec=auto\nvo=x11\nwid=1');
});
