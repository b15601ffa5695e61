/*
 * Tests the stored volume and subtitle style through localStorage itself, and the normalizing
 * functions directly. Storage is emptied before each test and stubbed globals are put back after
 * it, so no case sees what another one saved.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { loadSubtitleStyle, readStoredVolume, saveSubtitleStyle, storeVolume } from './player-preferences';
import { DEFAULT_SUBTITLE_STYLE, normalizeSubtitleDelay, normalizeSubtitleStyle } from './subtitle-style';

beforeEach(() => localStorage.clear());
afterEach(() => vi.unstubAllGlobals());

// Text that is no number means full volume, while numbers are pulled into range: -1 gives 0 and 7
// gives 1. A stored 0 has to stay 0.
it.each([
  [undefined, 1],
  ['', 1],
  ['loud', 1],
  ['0', 0],
  ['0.35', 0.35],
  ['-1', 0],
  ['7', 1],
])('reads the stored volume %j as %d', (text, volume) => {
  if (text !== undefined) localStorage.setItem('volume', text);
  expect(readStoredVolume()).toBe(volume);
});

it('plays on where the browser blocks its storage', () => {
  vi.stubGlobal('localStorage', undefined);
  storeVolume(0.5);
  saveSubtitleStyle({ sizePercent: 150, color: null });
  // The 0.5 is lost, because reading asks the storage and not the signal that storing also sets.
  expect([readStoredVolume(), loadSubtitleStyle()]).toEqual([1, DEFAULT_SUBTITLE_STYLE]);
});

describe('subtitle style', () => {
  // Each field falls back by itself. A size given as text counts as missing, and a colour needs
  // exactly six digits.
  it.each([
    [null, { sizePercent: 100, color: null }],
    [
      { sizePercent: 149.6, color: '#FFcc00' },
      { sizePercent: 150, color: '#ffcc00' },
    ],
    [
      { sizePercent: 9000, color: 'red' },
      { sizePercent: 400, color: null },
    ],
    [
      { sizePercent: '150', color: '#ffcc001' },
      { sizePercent: 100, color: null },
    ],
  ])('makes of %j a valid one', (value, style) => {
    expect(normalizeSubtitleStyle(value)).toEqual(style);
  });

  it('is kept until it is the usual one again', () => {
    saveSubtitleStyle({ sizePercent: 150, color: '#FFFF00' });
    expect(loadSubtitleStyle()).toEqual({ sizePercent: 150, color: '#ffff00' });
    saveSubtitleStyle({ sizePercent: 100, color: null });
    expect(localStorage.getItem('subtitleStyle')).toBeNull();
  });

  it('is never the shared record of the usual one', () => {
    loadSubtitleStyle().sizePercent = 50;
    expect(loadSubtitleStyle().sizePercent).toBe(100);
  });

  it.each([
    [0.1 + 0.2, 0.3],
    [-0.0004, 0],
    [75, 60],
    [NaN, 0],
  ])('delays subtitles by %d as %d seconds', (seconds, delay) => {
    // toBe tells -0 from 0, so the second case fails if rounding leaves a negative zero.
    expect(normalizeSubtitleDelay(seconds)).toBe(delay);
  });
});
