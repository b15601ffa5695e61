/*
 * Checks how the programmes of a channel become chapters, counted in seconds from the start of the
 * chosen one. The fixtures share one evening as their zero point, so a start at minute 60 appears
 * as 3600 in the results.
 */
import { describe, expect, it } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { buildEpgTimelineSegments } from './epg-timeline-segments';

const EVENING = Date.UTC(2027, 0, 1, 20) / 1000;

/** Times in minutes from eight o'clock. */
function program(title: string, start: number | null, stop: number | null): EpgProgram {
  const seconds = (minutes: number | null): number | null => minutes && EVENING + minutes * 60;
  const text = (minutes: number | null): string =>
    minutes === null ? '' : new Date((EVENING + minutes * 60) * 1000).toISOString();
  return {
    title,
    start: text(start),
    stop: text(stop),
    startTimestamp: seconds(start),
    stopTimestamp: seconds(stop),
    channel: 'one',
    desc: null,
    category: null,
  };
}

describe('programmes as chapters', () => {
  const film = program(' Film ', 0, 60);
  // The first one ends where the stretch begins and has to vanish. The film is both chosen and in
  // the list, yet must appear once.
  const programs = [program('Before', -60, 0), film, program('News', 60, 75), program('Late', 75, 200)];

  it('covers the chosen programme alone, or everything up to a later end', () => {
    expect(buildEpgTimelineSegments(programs, film)).toEqual([
      { startSeconds: 0, endSeconds: 3600, title: 'Film' },
    ]);
    // The end at minute 90 cuts the last programme, which runs until minute 200, at 5400.
    expect(buildEpgTimelineSegments(programs, film, EVENING + 90 * 60)).toEqual([
      { startSeconds: 0, endSeconds: 3600, title: 'Film' },
      { startSeconds: 3600, endSeconds: 4500, title: 'News' },
      { startSeconds: 4500, endSeconds: 5400, title: 'Late' },
    ]);
  });

  it('needs times', () => {
    const open = program('Open end', 0, null);
    expect(buildEpgTimelineSegments(programs, null)).toBeNull();
    expect(buildEpgTimelineSegments(programs, open)).toBeNull();
    expect(buildEpgTimelineSegments(programs, film, EVENING)).toBeNull();
    // Without a stop of its own the chosen one takes up no time, and the list fills the stretch up
    // to minute 70.
    expect(buildEpgTimelineSegments(programs, open, EVENING + 70 * 60)?.map(({ title }) => title)).toEqual([
      'Film',
      'News',
    ]);
  });
});
