import { expect, it } from 'vitest';
import { type GuideTexts, readXtreamEpgListings } from './epg-listings';

const encoded = (text: string): string => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
const STOP = { stop_timestamp: '1767294000' };

const titlesOf = (titles: (string | null)[], texts?: GuideTexts): string[] => {
  const entries = titles.map((title, hour) => ({
    title,
    start_timestamp: 1767290400 + hour * 3600,
    stop_timestamp: 1767294000 + hour * 3600,
  }));
  return readXtreamEpgListings({ epg_listings: entries }, undefined, { texts }).map(({ title }) => title);
};

it.each([
  [
    [encoded(' Café à Пари '), encoded('Tom &amp; Jerry&#039;s'), null],
    ['Café à Пари', "Tom & Jerry's", ''],
  ],
  // All but one of them could be Base64.
  [
    ['Kids', 'Wild', 'Film', 'Evening News'],
    ['Kids', 'Wild', 'Film', 'Evening News'],
  ],
])('reads the texts %j', (titles, expected) => expect(titlesOf(titles)).toEqual(expected));

it('knows by earlier answers what a single text is', () => {
  const texts: GuideTexts = {};
  titlesOf(['BBC', 'Film', 'Wild'], texts);
  expect(titlesOf(['Kids'], texts)).toEqual(['Kids']);
});

it.each([
  [{ start_timestamp: '2026-01-01 20:00:00', stop: '', end: '2026-01-01 21:00:00' }],
  [{ start_timestamp: 1767290400000, stop_timestamp: '1767294000000' }],
])('places %j, and once when it comes twice', (entry) => {
  const listings = readXtreamEpgListings({ epg_listings: [entry, entry] }, 'UTC+02:00');
  expect(listings).toMatchObject([{ start: '2026-01-01T18:00:00.000Z', stop: '2026-01-01T19:00:00.000Z' }]);
  expect(listings).toHaveLength(1);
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
