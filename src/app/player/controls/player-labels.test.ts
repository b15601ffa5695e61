/*
 * Pins the texts of the label functions at their edges: missing, negative, endless and
 * not-a-number input, and the step from minutes to hours.
 */
import { describe, expect, it } from 'vitest';
import {
  formatPlaybackSpeed,
  formatPlaybackTime,
  formatRemainingTime,
  formatSubtitleDelay,
} from './player-labels';

describe('times', () => {
  it.each([
    [null, '0:00'],
    [-3, '0:00'],
    [307.9, '5:07'],
    [3599, '59:59'],
    [3600, '1:00:00'],
    [43_389, '12:03:09'],
  ])('%s s played', (seconds, text) => expect(formatPlaybackTime(seconds)).toBe(text));

  // With 10.2 of 100 played, 89.8 s are left and count as 90. A position past the end gives zero,
  // and one before the start counts as 0.
  it.each([
    [10.2, 100, '−1:30'],
    [100, 100, '−0:00'],
    [101, 100, '−0:00'],
    [-5, 100, '−1:40'],
    [5, null, null],
    [5, 0, null],
    [5, Infinity, null],
  ])('%s s of %s s left', (position, duration, text) =>
    expect(formatRemainingTime(position, duration)).toBe(text),
  );
});

it.each([
  [0.5, '+0.5 s'],
  [-1, '−1.0 s'],
  [0.04, '0 s'],
  [-0.04, '0 s'],
  [NaN, '0 s'],
])('a subtitle delay of %s', (seconds, text) => expect(formatSubtitleDelay(seconds)).toBe(text));

it.each([
  [1, '1×'],
  [1.25, '1.25×'],
  [0.5, '0.5×'],
])('speed %s', (speed, text) => expect(formatPlaybackSpeed(speed)).toBe(text));
