/*
 * Checks the conversion of an imported programme with a missing title and an unreadable stop time.
 */
import { expect, it } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { toXtreamEpgListing } from './xtream-epg-entries';

const program = (start: string, stop: string, startTimestamp: number | null = null): EpgProgram =>
  ({ start, stop, startTimestamp, stopTimestamp: null, channel: '' }) as unknown as EpgProgram;

it('writes an imported programme as a portal would', () => {
  const listing = toXtreamEpgListing(program('2027-01-01T20:00:30.500Z', 'later'), 'news');
  // The half second is cut off, and 'later' cannot be read as a time, so it becomes '0'.
  expect(listing).toMatchObject({
    id: 'news|2027-01-01T20:00:30.500Z',
    title: '',
    start_timestamp: '1798833630',
    stop_timestamp: '0',
  });
});
