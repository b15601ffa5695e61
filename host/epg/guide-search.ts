/*
 * Searches programmes by title and channels by id or name, in the guides in use. A search for
 * programmes first finds the channels that have a hit, narrows them to the user's lineup if there
 * is one, and then collects row numbers, what is on or coming before what is over. The full
 * programmes are read afterwards for these rows alone, where copies from several guides fall
 * together. Each search runs inside one database snapshot.
 */
import type { GuideOperations } from '../../common/bridge/guide-operations.ts';
import { readGuideChannelKey } from '../../common/epg/guide-channel.ts';
import type { EpgChannelSearchResult, EpgSearchLineup } from '../../common/guide-records.ts';
import { normalizeSearchText } from '../../common/text/plain-text.ts';
import type { Database } from '../database/database.ts';
import type { OperationsByThread } from '../database/operations.ts';
import { keysOfChannels } from './channel-keys.ts';
import { toEpgProgram } from './guide-lookup.ts';
import type { StoredProgram } from './guide-lookup.ts';
import { guidesInUse, guidesOfSource } from './guides-in-use.ts';

/**
 * Applies when the caller of the channel search sets no limit.
 */
const MOST_CHANNELS = 50;

export const guideSearchOperations = {
  read: {
    /** What runs or comes in order, then what is over, the latest first. */
    searchEpgPrograms: (database, query, limit, lineup?: EpgSearchLineup) =>
      database.snapshot(() => {
        // Must be normalised in the same way as the stored texts, since the queries compare by
        // plain instr.
        const text = normalizeSearchText(query.trim());
        // Channels without a hit drop out here, so fewer of them have to be matched with the keys
        // of the lineup.
        const channels = findBroadcasters(database, text, guidesOf(database, lineup));
        // Stays undefined without a lineup; then all these channels count and the results carry no
        // keys.
        const keys = lineup && keysOfChannels(database, channels, lineup.channelKeys, lineup.sourceUrls);
        const search: Search = {
          text,
          channels: keys ? [...keys.keys()] : channels,
          now: Math.floor(Date.now() / 1000),
          // Each guide may have the same channel.
          most: limit * guidesInUse(database).length,
        };
        // With a limit of 4 and two equal guides, up to 8 rows are read and make 4 programmes once
        // the copies are gone.
        const found = readPrograms(database, findComing(database, search));
        // The past is looked up only if places are left.
        if (found.length < limit) found.push(...readPrograms(database, findOver(database, search)));
        return found.slice(0, limit).map(({ row, channel, channelName, ...program }) => ({
          ...toEpgProgram(channel, program),
          channelName,
          channelKeys: keys?.get(row) ?? [],
        }));
      }),

    searchEpgChannels(database, query, limit = MOST_CHANNELS) {
      // Kept as typed beside the normalised text: a channel with exactly this id comes first, then
      // one that matches in lower case, then the rest by name.
      const id = query.trim();
      const text = normalizeSearchText(id);
      return database.snapshot(
        () => database.all<EpgChannelSearchResult>`
          SELECT xmltv_id AS id, display_name AS displayName, url AS source
          FROM epg_channels JOIN epg_guides USING (data_number)
          JOIN json_each(${guidesInUse(database)}) AS guide ON guide.value = data_number
          WHERE epg_channels.id IN
            (SELECT channel_id FROM epg_channel_names WHERE rank > 0 AND instr(name, ${text}) > 0)
          ORDER BY xmltv_id = ${id} DESC, lower(xmltv_id) = ${text} DESC, display_name COLLATE NOCASE, xmltv_id,
            guide.key
          LIMIT ${limit}`,
      );
    },
  },
} satisfies OperationsByThread<GuideOperations>;

interface Search {
  text: string;
  /** Rows of the channels whose programmes may be found. */
  channels: number[];
  /**
   * In whole seconds, like the stored times.
   */
  now: number;
  /**
   * Counts rows before copies are removed, so it is higher than the caller's limit if several
   * guides are in use.
   */
  most: number;
}

interface Found {
  /**
   * The row of a programme; in FoundProgram the same name stands for the row of its channel.
   */
  row: number;
}

/** Those of the channels, and those that the user chose any of them from. */
function guidesOf(database: Database, lineup?: EpgSearchLineup): number[] {
  // Keys that name no guide add nothing here. A guide may end up in the list twice, which does no
  // harm, as the list serves as a set in the query.
  const chosen = new Set(lineup?.channelKeys.flatMap((key) => readGuideChannelKey(key)?.source ?? []));
  return [
    ...guidesInUse(database, lineup?.sourceUrls),
    ...[...chosen].flatMap((source) => guidesOfSource(database, source)),
  ];
}

/** The channels with any programme of that name. */
function findBroadcasters(database: Database, text: string, guides: number[]): number[] {
  // One hit is enough for a channel, so EXISTS can stop there.
  return database.all<Found>`
    SELECT id AS row FROM epg_channels
    WHERE data_number IN (SELECT value FROM json_each(${guides}))
      AND EXISTS (SELECT 1 FROM epg_programs WHERE channel_id = id AND instr(search_text, ${text}) > 0)`.map(
    ({ row }) => row,
  );
}

/** Going by channel, the database leaves each one as soon as it has enough earlier programmes. */
function findComing(database: Database, { text, channels, now, most }: Search): Found[] {
  // The cross join makes SQLite take the channels first and then the programmes of each. What ends
  // exactly now counts as over: this query asks for a later end, findOver for the others, so no
  // row is in both.
  return database.all`
    SELECT epg_programs.rowid AS row FROM json_each(${channels}) CROSS JOIN epg_programs ON channel_id = value
    WHERE stop > ${now} AND instr(search_text, ${text}) > 0 ORDER BY start LIMIT ${most}`;
}

/**
 * Ordered backwards by begin, so the limit keeps the most recent ones.
 */
function findOver(database: Database, { text, channels, now, most }: Search): Found[] {
  return database.all`
    SELECT epg_programs.rowid AS row FROM json_each(${channels}) CROSS JOIN epg_programs ON channel_id = value
    WHERE stop <= ${now} AND instr(search_text, ${text}) > 0 ORDER BY start DESC LIMIT ${most}`;
}

type FoundProgram = StoredProgram & { row: number; channel: string; channelName: string };

/** In the order found, each once. */
function readPrograms(database: Database, found: Found[]): FoundProgram[] {
  // The key of json_each is the place in the array; ordering by it restores the order of the
  // search, which the joins don't promise.
  const programs = database.all<FoundProgram>`
    SELECT channel_id AS row, start, stop, program, xmltv_id AS channel, display_name AS channelName
    FROM json_each(${found.map(({ row }) => row)}) AS found
    CROSS JOIN epg_programs ON epg_programs.rowid = found.value
    JOIN epg_channels ON epg_channels.id = channel_id ORDER BY found.key`;
  const once = new Map<string, FoundProgram>();
  for (const program of programs) {
    // Begin and channel id identify a broadcast across guides. The title isn't compared, so of two
    // guides that disagree on it the first one found counts.
    const key = `${program.start} ${program.channel}`;
    if (!once.has(key)) once.set(key, program);
  }
  // A map gives its values in the order they were added, so the order of the query survives.
  return [...once.values()];
}
