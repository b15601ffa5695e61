/*
 * Checks the layout of chapters on a 240 s stream as texts of start, end and title, with a dash
 * for an untitled stretch, and then how times and pointer map to chapters.
 */
import { describe, expect, it } from 'vitest';
import {
  layoutTimelineSegments,
  pointerToSeconds,
  segmentAtSeconds,
  segmentFillPercent,
} from './timeline-segments';

const chapter = (startSeconds: number, endSeconds: number, title: string | null = 'x') => ({
  startSeconds,
  endSeconds,
  title,
});

describe('chapters on the seek bar', () => {
  // A later chapter is cut at the end of the one before: 50-150 becomes 100-150, and 150-300 ends
  // at 240. The NaN start counts as 0, so that chapter is 0-0 and dropped.
  it.each([
    ['none', [], ['0-240 -']],
    [
      'overlapping',
      [chapter(0, 100), chapter(50, 150), chapter(150, 300)],
      ['0-100 x', '100-150 x', '150-240 x'],
    ],
    ['with gaps', [chapter(10, 20, ' a ')], ['0-10 -', '10-20 a', '20-240 -']],
    ['inside another, or backwards', [chapter(0, 240), chapter(20, 30), chapter(50, 40)], ['0-240 x']],
    [
      'out of range and order',
      [chapter(100, 240), chapter(-5, 100), chapter(NaN, 0)],
      ['0-100 x', '100-240 x'],
    ],
  ])('%s', (_, chapters, expected) => {
    const segments = layoutTimelineSegments(chapters, 240);
    const texts = segments.map(
      ({ startSeconds, endSeconds, title }) => `${startSeconds}-${endSeconds} ${title ?? '-'}`,
    );
    expect(texts).toEqual(expected);
  });

  it('is one empty stretch while the length is unknown', () => {
    for (const duration of [0, NaN, Infinity]) {
      expect(layoutTimelineSegments([chapter(0, 10)], duration)).toEqual([chapter(0, 0, null)]);
    }
  });

  it('tells the place of a time and of the pointer', () => {
    const segments = [chapter(0, 100, 'a'), chapter(100, 240, 'b')];
    // An end belongs to the next chapter, so 100 is in b; 240 and 300 fall back to the last.
    expect([0, 99.9, 100, 240, 300].map((time) => segmentAtSeconds(segments, time)?.title)).toEqual([
      ...'aabbb',
    ]);
    expect([0, 50, 300].map((time) => segmentFillPercent(segments[0], time))).toEqual([0, 50, 100]);
    const bar = { left: 100, width: 200 };
    // 150 lies 50 of 200 pixels into the bar, a quarter of 240 s; 90 and 500 are held to its ends.
    expect([90, 150, 500].map((x) => pointerToSeconds(x, bar, 240))).toEqual([0, 60, 240]);
    expect(pointerToSeconds(150, { left: 0, width: 0 }, 240)).toBeNull();
  });
});
