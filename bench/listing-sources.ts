/*
 * Measures how fast the sources are listed when each of them is large. setUp parses one text of
 * 50,000 channels and stores the result under ten names, so 500,000 channels lie in the database.
 * The run then asks only for the list of sources.
 */
import { createM3uPlaylistRecord } from '../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../common/playlists/parse-m3u.ts';
import { endTestHost, startTestHost, toJson } from './library-data.ts';
import type { TestHost } from './library-data.ts';
import type { Measurement } from './measurement.ts';

export const measurement: Measurement<TestHost> = {
  name: 'Listing ten M3U lists of 50,000 channels',
  async setUp() {
    const host = await startTestHost();
    const entries = Array.from(
      { length: 50_000 },
      (_, at) => `#EXTINF:-1,Channel ${at}\nhttp://tv.example.com/${at}`,
    );
    const parsed = parseM3u(entries.join('\n'));
    for (let number = 0; number < 10; number++) {
      const record = createM3uPlaylistRecord(
        `List ${number}`,
        parsed,
        'http://tv.example.com/list.m3u',
        'URL',
      );
      await host.threads.ask('storeM3uPlaylist', toJson(record));
    }
    return host;
  },
  // call is given its arguments as JSON bytes, here an empty list, where ask takes them as values.
  run: ({ threads }) => threads.call('dbGetAppPlaylists', toJson([])),
  limit: { milliseconds: 5 },
  tearDown: endTestHost,
};
