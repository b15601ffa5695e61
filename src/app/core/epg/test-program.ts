import type { EpgProgram } from '~common/guide-records';

/** A programme for tests, of which as a rule only the times matter. */
export function testProgram(start: string, stop: string, more: Partial<EpgProgram> = {}): EpgProgram {
  return {
    start,
    stop,
    startTimestamp: null,
    stopTimestamp: null,
    channel: 'news',
    title: 'News',
    desc: null,
    category: null,
    ...more,
  };
}
