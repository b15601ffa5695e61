import { expect, it } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { findCurrentProgram, toXtreamEpgListing } from './xtream-epg-entries';

const program = (start: string, stop: string, startTimestamp: number | null = null): EpgProgram =>
  ({ start, stop, startTimestamp, stopTimestamp: null, channel: '' }) as unknown as EpgProgram;

it('writes an imported programme as a portal would', () => {
  const listing = toXtreamEpgListing(program('2027-01-01T20:00:30.500Z', 'later'), 'news');
  expect(listing).toMatchObject({
    id: 'news|2027-01-01T20:00:30.500Z',
    title: '',
    start_timestamp: '1798833630',
    stop_timestamp: '0',
  });
});

it.each([
  ['2027-01-01T19:59Z', undefined],
  ['2027-01-01T20:00Z', 'a'],
  ['2027-01-01T21:00Z', 'b'],
  ['2027-01-01T22:00Z', undefined],
])('finds what runs at %s', (time, id) => {
  const listings = [
    toXtreamEpgListing(program('2027-01-01T21:00Z', '2027-01-01T22:00Z'), 'b'),
    toXtreamEpgListing(program('2027-01-01T20:00Z', '2027-01-01T21:00Z'), 'a'),
  ];
  expect(findCurrentProgram(listings, Date.parse(time))?.channel_id).toBe(id);
});
