import { readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { guideChannelKey } from '../../common/epg/guide-channel.ts';
import { createM3uPlaylistRecord } from '../../common/playlists/m3u-playlist-record.ts';
import { packChannel } from '../../common/playlists/packed-channel.ts';
import { parseM3u } from '../../common/playlists/parse-m3u.ts';
import { Database } from './database.ts';
import { openGuide, openLibrary } from './open-database.ts';
import { LIBRARY_SCHEMA } from './schema.ts';
import { newFolder } from './test-library.ts';

describe('opening the database', () => {
  const cases = {
    'a text file': {
      code: 'database-damaged',
      spoil: (path: string) => writeFileSync(path, 'not a database'),
    },
    'a file cut short': { code: 'database-damaged', spoil: (path: string) => truncateSync(path, 8192) },
    'a file with another beginning': {
      code: 'database-damaged',
      spoil: (path: string) => writeFileSync(path, readFileSync(path).fill(7, 0, 4096)),
    },
    'a file of a newer version': {
      code: 'database-newer',
      spoil(path: string) {
        const bytes = readFileSync(path);
        bytes.writeInt32BE(999, 60); // where the file keeps its user_version
        writeFileSync(path, bytes);
      },
    },
  };

  it.each(Object.entries(cases))('refuses %s and leaves it as it was', (_name, { code, spoil }) => {
    const folder = newFolder();
    const database = openLibrary(folder);
    database.run`INSERT INTO app_state VALUES ('key', 'value')`;
    database.close();
    const path = join(folder, 'tivox.sqlite');
    spoil(path);
    const before = readFileSync(path);

    expect(() => openLibrary(folder)).toThrow(
      expect.objectContaining({ code, message: expect.stringContaining(path) }),
    );
    expect(readFileSync(path).equals(before)).toBe(true);
    openGuide(folder).close();
  });
});

it('keeps the guide channels that the user chose before they belonged to a source, where they fit', () => {
  const folder = newFolder();
  const old = new Database(join(folder, 'tivox.sqlite'));
  for (const step of LIBRARY_SCHEMA.slice(0, 4)) old.execute(step);
  old.execute('PRAGMA user_version = 4');
  const list = ['one.uk,One’s', 'one.uk,One’s HD', '2,News', '2,Sports', ',Loose'].map((entry) => {
    const [id, name] = entry.split(',');
    return `#EXTINF:-1 tvg-id="${id}",${name}\nhttp://tv/${name}`;
  });
  const { playlist } = createM3uPlaylistRecord('', parseM3u(list.join('\n')), '', 'TEXT');
  old.run`INSERT INTO playlists (id, record) VALUES ('m', '{"_id":"m"}'), ('x', '{"_id":"x"}'), ('y', '{"_id":"y"}')`;
  for (const channel of playlist?.items ?? [])
    old.run`
      INSERT INTO m3u_channels (playlist, channel_id, url, group_title, search_text, channel)
      VALUES (1, ${channel.id}, ${channel.url}, '', ${channel.name.toLowerCase()}, ${packChannel(channel)})`;
  for (const key of ['one.uk', '2', 'Loose', 'xtream:x:7'])
    old.run`INSERT INTO epg_mappings VALUES (${key}, ${`of ${key}`}, NULL)`;
  old.close();

  const library = openLibrary(folder);
  const records = library.all<{ record: string }>`SELECT record FROM playlists ORDER BY number`;
  const names = library.all<{
    name: string;
  }>`SELECT search_text AS name FROM m3u_channels ORDER BY id LIMIT 1`;
  library.close();
  const chosen = (key: string) => guideChannelKey({ id: `of ${key}`, source: '' });
  expect(records.map(({ record }) => JSON.parse(record) as unknown)).toEqual([
    {
      _id: 'm',
      guideChannels: { 'One’s': chosen('one.uk'), 'One’s HD': chosen('one.uk'), Loose: chosen('Loose') },
    },
    { _id: 'x', guideChannels: { '7': chosen('xtream:x:7') } },
    { _id: 'y' },
  ]);
  expect(names).toEqual([{ name: "one's" }]);
});
