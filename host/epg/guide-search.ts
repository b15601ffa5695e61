import type { GuideOperations } from '../../common/bridge/guide-operations.ts';
import type { EpgChannelSearchResult } from '../../common/guide-records.ts';
import { normalizeSearchText } from '../../common/text/plain-text.ts';
import type { Database } from '../database/database.ts';
import type { OperationsByThread } from '../database/operations.ts';
import { keysOfChannels, meantChannels } from './channel-keys.ts';
import { toEpgProgram } from './guide-lookup.ts';
import type { StoredProgram } from './guide-lookup.ts';
import { guidesInUse } from './guides-in-use.ts';

const MOST_CHANNELS = 50;

export const guideSearchOperations = {
  read: {
    /** What runs or comes in order, then what is over, the latest first. */
    searchEpgPrograms: (
      database,
      query,
      limit,
      { channelKeys, withheldKeys = [], sourceUrls } = { channelKeys: [] },
    ) =>
      database.snapshot(() => {
        const search: Search = {
          text: normalizeSearchText(query.trim()),
          guides: guidesInUse(database),
          withheld: onlyMeantBy(database, withheldKeys, channelKeys),
          now: Math.floor(Date.now() / 1000),
        };
        // Each guide may have the same channel.
        const enough = limit * search.guides.length;
        const found = readPrograms(database, findComing(database, search, enough));
        if (found.length < limit) found.push(...readPrograms(database, findOver(database, search, enough)));
        const programs = found.slice(0, limit);
        const keys = keysOfChannels(
          database,
          [...new Set(programs.map(({ row }) => row))],
          channelKeys,
          sourceUrls,
        );
        return programs.map(({ row, channel, channelName, ...program }) => ({
          ...toEpgProgram(channel, program),
          channelName,
          channelKeys: keys.get(row) ?? [],
        }));
      }),

    searchEpgChannels(database, query, limit = MOST_CHANNELS) {
      const id = query.trim();
      const text = normalizeSearchText(id);
      return database.snapshot(
        () => database.all<EpgChannelSearchResult>`
          SELECT xmltv_id AS id, display_name AS displayName FROM epg_channels
          WHERE data_number IN (SELECT value FROM json_each(${guidesInUse(database)}))
            AND id IN (SELECT channel_id FROM epg_channel_names WHERE rank > 0 AND instr(name, ${text}) > 0)
          GROUP BY xmltv_id
          ORDER BY xmltv_id = ${id} DESC, lower(xmltv_id) = ${text} DESC, display_name COLLATE NOCASE, xmltv_id
          LIMIT ${limit}`,
      );
    },
  },
} satisfies OperationsByThread<GuideOperations>;

interface Search {
  text: string;
  guides: number[];
  /** Rows of channels whose programmes are not to be found. */
  withheld: number[];
  now: number;
}

interface Found {
  row: number;
}

/** The channels that some of the first keys mean, and none of the others. */
function onlyMeantBy(database: Database, keys: string[], others: string[]): number[] {
  const rows = [...new Set(meantChannels(database, keys).map(({ row }) => row))];
  const ofOthers = keysOfChannels(database, rows, others);
  return rows.filter((row) => !ofOthers.has(row));
}

/** Going by channel, the database leaves each one as soon as it has enough earlier programmes. */
function findComing(database: Database, { text, guides, withheld, now }: Search, limit: number): Found[] {
  return database.all`
    SELECT epg_programs.rowid AS row FROM epg_channels CROSS JOIN epg_programs ON channel_id = id
    WHERE data_number IN (SELECT value FROM json_each(${guides}))
      AND id NOT IN (SELECT value FROM json_each(${withheld}))
      AND stop > ${now} AND instr(search_text, ${text}) > 0
    ORDER BY start LIMIT ${limit}`;
}

function findOver(database: Database, { text, guides, withheld, now }: Search, limit: number): Found[] {
  return database.all`
    SELECT epg_programs.rowid AS row FROM epg_channels CROSS JOIN epg_programs ON channel_id = id
    WHERE data_number IN (SELECT value FROM json_each(${guides}))
      AND id NOT IN (SELECT value FROM json_each(${withheld}))
      AND stop <= ${now} AND instr(search_text, ${text}) > 0
    ORDER BY start DESC LIMIT ${limit}`;
}

type FoundProgram = StoredProgram & { row: number; channel: string; channelName: string };

/** In the order found, each once. */
function readPrograms(database: Database, found: Found[]): FoundProgram[] {
  const programs = database.all<FoundProgram>`
    SELECT channel_id AS row, start, stop, program, xmltv_id AS channel, display_name AS channelName
    FROM json_each(${found.map(({ row }) => row)}) AS found
    CROSS JOIN epg_programs ON epg_programs.rowid = found.value
    JOIN epg_channels ON epg_channels.id = channel_id ORDER BY found.key`;
  const once = new Map<string, FoundProgram>();
  for (const program of programs) {
    const key = `${program.start} ${program.channel}`;
    if (!once.has(key)) once.set(key, program);
  }
  return [...once.values()];
}
