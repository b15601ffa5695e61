import { expect, it } from 'vitest';
import { readXtreamEpgListings } from './epg-listings';

const encoded = (text: string): string => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
const STOP = { stop_timestamp: '1767294000' };

it('reads encoded and plain texts', () => {
  const titles = [encoded(' Café à Пари '), 'Evening News, part 2', null];
  const answer = { epg_listings: titles.map((title) => ({ ...STOP, start_timestamp: 1767290400, title })) };
  expect(readXtreamEpgListings(answer).map(({ title }) => title)).toEqual([
    'Café à Пари',
    'Evening News, part 2',
    '',
  ]);
});

it('takes dates in the zone of the server where it gives no timestamps', () => {
  const entry = { start_timestamp: 0, start: '2026-01-01 20:00:00', end: '2026-01-01 21:00:00' };
  expect(readXtreamEpgListings({ epg_listings: [entry] }, 'UTC+02:00')).toMatchObject([
    { start: '2026-01-01T18:00:00.000Z', stop: '2026-01-01T19:00:00.000Z', start_timestamp: '' },
  ]);
});

it('orders what it can place, also from a record instead of a list', () => {
  const epg_listings = {
    b: { ...STOP, start_timestamp: '1767290400', channel_id: 7 },
    a: { ...STOP, start_timestamp: '1767286800', id: 5 },
    c: { ...STOP, start: ' ' },
    d: null,
  };
  const listings = readXtreamEpgListings({ epg_listings }, undefined, { channelAsEpgId: true });
  expect(listings.map(({ id, epg_id }) => [id, epg_id])).toEqual([
    ['5', ''],
    ['0', '7'],
  ]);
  expect(readXtreamEpgListings({ epg_listings: 'none' })).toEqual([]);
});
