/*
 * Checks how headings are told from channels: first by the name alone, then within a parsed list,
 * where the address also counts.
 */
import { expect, it } from 'vitest';
import { parseM3u } from '~common/playlists/parse-m3u';
import { channelHeading, headingsOfList } from './channel-heading';

// Three marks are needed at each end, so "!!!" fails while ten dashes match with an empty text.
// That '' still means a heading; only null means a channel.
it.each([
  ['##### UK #####', 'UK'],
  ['★★★ Sport | 4K ★★★', 'Sport | 4K'],
  ['----------', ''],
  ['Channel 5', null],
  ['*** Cinema', null],
  ['UK: News [HD]', null],
  ['!!!', null],
])('takes %j for the heading %j', (name, heading) => {
  expect(channelHeading(name)).toBe(heading);
});

it('finds in a list only headings without an address of their own', () => {
  const list = [
    ...[
      '##### UK #####,http://tv/none',
      '##### DE #####,http://tv/none',
      '------,http://tv/line',
      '------,http://tv/line',
    ],
    ...['*** Films ***,http://', '★★★ Cinema One ★★★,http://tv/1', '!!! PPV 1: Boxing !!!,http://tv/2'],
    // The same channel in two groups.
    ...['### Kids ###,http://tv/3', '### Kids ###,http://tv/3', 'One,http://tv/none'],
  ];
  const text = list.map((entry) => `#EXTINF:-1,${entry.replace(/,(?=http)/, '\n')}`).join('\n');
  // Headings are remembered by id, so repeated entries need ids of their own.
  const channels = parseM3u(text).items.map((channel, at) => ({ ...channel, id: `${at}` }));
  // "One" shares its address with UK and DE but has no marks, hence null.
  expect(channels.map(headingsOfList(channels))).toEqual([
    ...['UK', 'DE', '', '', 'Films'],
    ...[null, null, null, null, null],
  ]);
});
