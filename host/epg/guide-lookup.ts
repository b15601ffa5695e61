/*
 * Answers what channels broadcast and which logos they have, from all guides in use together. Keys
 * from the caller are first turned into channel rows, likeliest guide first; the programmes of
 * these rows are read in one query and then merged for each key by lookUp. The operations differ
 * mainly in the span they read and in how they put the result: a key without a programme gives an
 * empty list or null, or is left out of the coverage.
 */
import type { GuideOperations } from '../../common/bridge/guide-operations.ts';
import type { EpgChannelMetadata, EpgProgram } from '../../common/guide-records.ts';
import type { Database } from '../database/database.ts';
import type { OperationsByThread } from '../database/operations.ts';
import { channelsFor, meantChannels } from './channel-keys.ts';
import type { ProgramTexts } from './xmltv-reader.ts';

export const guideLookupOperations = {
  read: {
    getChannelPrograms(database, channelId, { sourceUrls } = {}) {
      const found = lookUp(database, [channelId], sourceUrls, (channels) =>
        programsWithin(database, channels, -Infinity, Infinity),
      );
      return found.get(channelId) ?? [];
    },

    getCurrentProgramsBatch(database, channelIds, { sourceUrls, nowMs = Date.now() } = {}) {
      // Times are whole seconds, so the span from now to now + 1 holds what has begun by now and
      // ends later. A programme that ends at this very second is over, one that begins at it is
      // on.
      const now = Math.floor(nowMs / 1000);
      const found = lookUp(database, channelIds, sourceUrls, (channels) =>
        firstProgramsWithin(database, channels, now, now + 1),
      );
      return Object.fromEntries(channelIds.map((key) => [key, found.get(key)?.[0] ?? null]));
    },

    getEpgChannelMetadata: (database, channelIds, { sourceUrls } = {}) =>
      database.snapshot(() => {
        const found = new Map<string, EpgChannelMetadata>();
        for (const { key, iconUrl } of channelsFor(database, channelIds, sourceUrls)) {
          // The first channel with a logo wins; those without one are passed over, so a later
          // guide can supply it.
          if (iconUrl !== null && !found.has(key)) found.set(key, { iconUrl });
        }
        return Object.fromEntries(channelIds.map((key) => [key, found.get(key) ?? null]));
      }),

    getEpgProgramsForChannels(database, { channelIds, fromMs, toMs, sourceUrls }) {
      const found = lookUp(database, channelIds, sourceUrls, (channels) =>
        programsWithin(database, channels, fromMs / 1000, toMs / 1000),
      );
      return Object.fromEntries(channelIds.map((key) => [key, found.get(key) ?? []]));
    },

    // Whether there is anything is all that matters, so one programme of each channel is enough to
    // read.
    getEpgProgramCoverage(database, { channelIds, fromMs, toMs, sourceUrls }) {
      const found = lookUp(database, channelIds, sourceUrls, (channels) =>
        firstProgramsWithin(database, channels, fromMs / 1000, toMs / 1000),
      );
      return channelIds.filter((key) => found.has(key));
    },
  },
} satisfies OperationsByThread<GuideOperations>;

/**
 * Begin and end in seconds since 1970; the end itself no longer belongs to the programme.
 */
export interface StoredProgram {
  start: number;
  stop: number;
  /**
   * The remaining texts as JSON, parsed in toEpgProgram.
   */
  program: string;
}

/**
 * The row is that of the channel, not of the programme.
 */
type ProgramOfRow = StoredProgram & { row: number };

/**
 * The programmes of each key that has any, in order. Each guide adds what the likelier ones before it leave open: one may
 * be out of date, or know other days.
 */
function lookUp(
  database: Database,
  keys: string[],
  sourceUrls: string[] | undefined,
  read: (channels: number[]) => ProgramOfRow[],
): Map<string, EpgProgram[]> {
  return database.snapshot(() => {
    const channels = meantChannels(database, keys, sourceUrls);
    // Several keys may mean the same channel, which is then read once. Grouping keeps the order of
    // the query, which fillGaps relies on.
    const programs = Map.groupBy(read([...new Set(channels.map(({ row }) => row))]), ({ row }) => row);
    const found = new Map<string, ProgramOfRow[]>();
    // The order of the channels decides who goes first: what is in the list already is never
    // displaced by a later guide.
    for (const { key, row } of channels) {
      const ofChannel = programs.get(row);
      if (ofChannel) found.set(key, fillGaps(found.get(key) ?? [], ofChannel));
    }
    // A programme carries the id that its own guide gives the channel, which may differ from the
    // key asked for.
    const ids = new Map(channels.map(({ row, id }) => [row, id]));
    return new Map(
      [...found].map(([key, ofKey]) => [
        key,
        ofKey.map(({ row, ...program }) => toEpgProgram(ids.get(row) ?? '', program)),
      ]),
    );
  });
}

/** Both lists are in order. */
function fillGaps(programs: ProgramOfRow[], others: ProgramOfRow[]): ProgramOfRow[] {
  let at = 0;
  let busyUntil = -Infinity;
  // Keeps those that begin when everything before their end is over. With one programme from 0 to
  // 60, another from 50 to 70 meets busyUntil 60 and is dropped, while one from 70 to 120 stays.
  // They are compared with the earlier guides' programmes, not with each other.
  const added = others.filter(({ start, stop }) => {
    while (at < programs.length && programs[at].start < stop) {
      busyUntil = Math.max(busyUntil, programs[at].stop);
      at += 1;
    }
    return busyUntil <= start;
  });
  return added.length === 0 ? programs : [...programs, ...added].sort((a, b) => a.start - b.start);
}

function programsWithin(database: Database, channels: number[], from: number, to: number): ProgramOfRow[] {
  return database.all`
    SELECT channel_id AS row, start, stop, program
    FROM json_each(${channels}) CROSS JOIN epg_programs ON channel_id = value
    WHERE start < ${to} AND stop > ${from} ORDER BY start, stop`;
}

/** At most one of each channel. */
function firstProgramsWithin(
  database: Database,
  channels: number[],
  from: number,
  to: number,
): ProgramOfRow[] {
  // A channel without a programme in the span finds no rowid and so gives no row, which is how
  // lookUp comes to leave out its key.
  return database.all`
    SELECT channel_id AS row, start, stop, program
    FROM json_each(${channels}) CROSS JOIN epg_programs ON epg_programs.rowid = (
      SELECT rowid FROM epg_programs
      WHERE channel_id = value AND start < ${to} AND stop > ${from} ORDER BY start LIMIT 1)`;
}

export function toEpgProgram(channel: string, { start, stop, program }: StoredProgram): EpgProgram {
  return {
    start: new Date(start * 1000).toISOString(),
    stop: new Date(stop * 1000).toISOString(),
    startTimestamp: start,
    stopTimestamp: stop,
    channel,
    ...(JSON.parse(program) as ProgramTexts),
  };
}
