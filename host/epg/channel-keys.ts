import { readGuideChannelKey } from '../../common/epg/guide-channel.ts';
import { normalizeSearchText } from '../../common/text/plain-text.ts';
import type { Database } from '../database/database.ts';
import { guidesInUse, guidesOfSource } from './guides-in-use.ts';

// Pages know their channels by a key: an id in the guide, a name, or the guide channel that the user has chosen.
// Which guide channels a key means is decided here alone, for programmes, logos and searches.

export interface GuideChannel {
  /** What was asked for. */
  key: string;
  row: number;
  id: string;
  iconUrl: string | null;
  /** The data number of its guide. */
  guide: number;
}

interface AskedKey {
  key: string;
  id: string;
}

/**
 * The channels that each key may mean, the likeliest first: the one that the user chose, in its own guide, else the one
 * with this id, with this id in other letters, with this name. Ids such as "one.uk@HD" may be known without their end.
 * Among equals the guide listed first counts.
 */
export function channelsFor(
  database: Database,
  keys: readonly string[],
  sourceUrls?: string[],
): GuideChannel[] {
  const bySource = Map.groupBy(keys, (key) => readGuideChannelKey(key)?.source);
  return [...bySource].flatMap(([source, keysOfSource]) => {
    const asked = keysOfSource.map((key) => ({ key, id: idOf(key) }));
    const guides =
      source === undefined ? guidesInUse(database, sourceUrls) : guidesOfSource(database, source);
    return findStations(database, asked, guides);
  });
}

function idOf(key: string): string {
  return readGuideChannelKey(key)?.id ?? key.trim();
}

function findStations(database: Database, asked: readonly AskedKey[], guides: number[]): GuideChannel[] {
  if (asked.length === 0) return [];
  const withoutVariant = asked.flatMap(({ key, id }) => {
    const station = stationOf(id);
    return station === undefined ? [] : { key, id: station };
  });
  return [...findChannels(database, asked, guides), ...findChannels(database, withoutVariant, guides)];
}

/**
 * Finds out which of many keys mean one of these channels; by row. In each guide a key means one channel, the
 * likeliest that has programmes.
 */
export function keysOfChannels(
  database: Database,
  rows: readonly number[],
  keys: readonly string[],
  sourceUrls?: string[],
): Map<number, string[]> {
  const names = new Set(
    database.all<{ name: string }>`
        SELECT name FROM epg_channel_names WHERE channel_id IN (SELECT value FROM json_each(${rows}))`.map(
      ({ name }) => name,
    ),
  );
  // A list may have 100,000 keys, of which few can mean them.
  const mayMean = (id: string): boolean => namesOf(id).some((name) => names.has(name));
  const candidates = keys.filter((key) => {
    const id = idOf(key);
    return mayMean(id) || mayMean(stationOf(id) ?? '');
  });
  const wanted = new Set(rows);
  const found = meantChannels(database, candidates, sourceUrls).filter(({ row }) => wanted.has(row));
  return new Map(
    [...Map.groupBy(found, ({ row }) => row)].map(([row, channels]) => [row, channels.map(({ key }) => key)]),
  );
}

/** For each key at most one channel of each guide: the likeliest that has programmes. */
export function meantChannels(
  database: Database,
  keys: readonly string[],
  sourceUrls?: string[],
): GuideChannel[] {
  const channels = channelsFor(database, keys, sourceUrls);
  const rows = [...new Set(channels.map(({ row }) => row))];
  const withPrograms = new Set(
    database.all<{ row: number }>`
        SELECT value AS row FROM json_each(${rows})
        WHERE EXISTS (SELECT 1 FROM epg_programs WHERE channel_id = value)`.map(({ row }) => row),
  );
  const answered = new Set<string>();
  return channels.filter(({ key, guide, row }) => {
    const question = `${guide} ${key}`;
    if (!withPrograms.has(row) || answered.has(question)) return false;
    answered.add(question);
    return true;
  });
}

function findChannels(database: Database, asked: readonly AskedKey[], guides: number[]): GuideChannel[] {
  const names = asked.flatMap(({ id }) => namesOf(id));
  const channels = database.all<Omit<GuideChannel, 'key'> & { at: number }>`
    SELECT asked.key / 3 AS at, epg_channels.id AS row, xmltv_id AS id, icon_url AS iconUrl, data_number AS guide
    FROM json_each(${names}) AS asked
    CROSS JOIN epg_channel_names ON name = asked.value AND rank = asked.key % 3
    CROSS JOIN epg_channels ON epg_channels.id = channel_id
    JOIN json_each(${guides}) AS guide ON guide.value = data_number
    ORDER BY rank, guide.key, channel_id`;
  return channels.map(({ at, ...channel }) => ({ key: asked[at].key, ...channel }));
}

/** The texts under which a channel is looked for, by the rank of the names that they are compared with. */
function namesOf(id: string): [exact: string, lowerCase: string, name: string] {
  return [id, id.toLowerCase(), normalizeSearchText(id)];
}

/** "one.uk" of "one.uk@HD": lists tell the variants of a station apart, guides often don't. */
function stationOf(id: string): string | undefined {
  return /^(\S+)@\w+$/.exec(id)?.[1];
}
