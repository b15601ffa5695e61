import { expect, it } from 'vitest';
import { readShortEpg, StalkerBulkGuide } from './stalker-guide-rows';

const news = { ch_id: 7, name: 'News', start_timestamp: '1700003600', stop_timestamp: 1700007200 };
const film = { ch_id: 7, name: 'Film', start_timestamp: 1700000000, stop_timestamp: 1700003600 };

it.each([
  ['a list', [news, film]],
  ['a list under "data"', { data: [news, film] }],
  ['lists by channel', { data: { 7: [news, film], 8: [] } }],
  ['lists by channel, each under a name', { 7: { epg: [news, film] } }],
])('reads the programmes of all channels from %s', (_, js) => {
  const guide = new StalkerBulkGuide({ js });
  expect(guide.programsOf('7').map(({ title }) => title)).toEqual(['Film', 'News']);
  expect(guide.programsOf('8')).toEqual([]);
});

it('reads times from texts in the zone of the box where there are no timestamps, and leaves out what has no time', () => {
  const texts = {
    name: 'Late show',
    time: '2026-05-01 23:00:00',
    time_to: '2026-05-02T00:30:00Z',
    descr: '',
  };
  const start = Date.parse('2026-05-01T21:00:00Z');
  expect(readShortEpg({ js: [{ name: 'Some day' }, texts] }, '7')).toEqual([
    {
      start: new Date(start).toISOString(),
      stop: '2026-05-02T00:30:00.000Z',
      startTimestamp: start / 1000,
      stopTimestamp: Date.parse('2026-05-02T00:30:00Z') / 1000,
      channel: '7',
      title: 'Late show',
      desc: null,
      category: null,
    },
  ]);
});
