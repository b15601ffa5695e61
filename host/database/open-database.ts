import {
  chmodSync,
  closeSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  openSync,
  renameSync,
  rmSync,
} from 'node:fs';
import { join } from 'node:path';
import { contentTypeOf } from '../../common/playlists/channel-kind.ts';
import { unpackChannel } from '../../common/playlists/packed-channel.ts';
import type { PackedChannel } from '../../common/playlists/packed-channel.ts';
import { hostLog } from '../host-log.ts';
import { Database } from './database.ts';
import { GUIDE_SCHEMA, LIBRARY_SCHEMA } from './schema.ts';

const LIBRARY_FILE = 'tivox.sqlite';
const GUIDE_FILE = 'guide.sqlite';
/** A database and what belongs to it while it is open. */
const FILE_PARTS = ['', '-wal', '-shm'];
/** Taken only by a file in which nothing was written yet. */
const MAY_SHRINK = 'PRAGMA auto_vacuum = INCREMENTAL';

/** Sources, catalogues and all that the user made of them. */
export function openLibrary(folder: string): Database {
  const library = open(folder, LIBRARY_FILE, LIBRARY_SCHEMA);
  library.define('channel_type', (channel) =>
    contentTypeOf(unpackChannel(JSON.parse(channel) as PackedChannel)),
  );
  return library;
}

/** The programmes. The file can be made anew from the guides' sources. */
export function openGuide(folder: string): Database {
  return open(folder, GUIDE_FILE, GUIDE_SCHEMA);
}

/**
 * Puts a guide aside that can't be opened, since all in it can be fetched again, and removes one of which
 * nothing counts. Only for the start: nobody else may have the file open.
 */
export function replaceDamagedGuide(folder: string): void {
  const { path, aside } = guidePaths(folder);
  let guide: Database | undefined;
  try {
    guide = openGuide(folder);
    const isUnused = isGuideUnused(guide);
    guide.close();
    // Unlike removing its rows, this needs no room on the disk.
    if (isUnused) for (const part of FILE_PARTS) rmSync(path + part, { force: true });
  } catch (error) {
    guide?.close();
    if ((nameDamage(error, path) as { code?: unknown }).code !== DAMAGED) throw error;
    // What was not yet written into the file goes with it.
    for (const part of FILE_PARTS) {
      rmSync(aside + part, { force: true });
      if (existsSync(path + part)) renameSync(path + part, aside + part);
    }
    reportDamage(aside);
  }
}

/**
 * Empties a guide with damage further in, which shows only when all of it is read. Others may have it open:
 * they find it empty.
 */
export async function emptyDamagedGuide(folder: string): Promise<void> {
  const guide = openGuide(folder);
  try {
    if (isSound(guide)) return;
  } finally {
    guide.close();
  }
  const { path, aside } = guidePaths(folder);
  copyFileSync(path, aside);
  await emptyGuide(folder);
  reportDamage(aside);
}

/** Gives the room of all programmes back to the disk, whoever has the file open. */
export async function emptyGuide(folder: string): Promise<void> {
  const empty = new Database(':memory:');
  empty.execute(MAY_SHRINK);
  migrate(empty, GUIDE_SCHEMA);
  await empty.copyTo(guidePaths(folder).path);
  empty.close();
  const guide = openGuide(folder);
  guide.execute('PRAGMA wal_checkpoint(TRUNCATE)');
  guide.close();
}

/** Whether there are only remains of guides that no source has. */
export function isGuideUnused(guide: Database): boolean {
  const { isUnused = 0 } =
    guide.first<{ isUnused: number }>`
      SELECT EXISTS (SELECT 1 FROM epg_channels) AND NOT EXISTS (SELECT 1 FROM epg_guides) AS isUnused` ?? {};
  return isUnused === 1;
}

function isSound(database: Database): boolean {
  try {
    return database.first<{ quick_check: string }>`PRAGMA quick_check(1)`?.quick_check === 'ok';
  } catch (error) {
    if (isDamage(error)) return false;
    throw error;
  }
}

function guidePaths(folder: string): { path: string; aside: string } {
  const path = join(folder, GUIDE_FILE);
  return { path, aside: `${path}.damaged` };
}

function reportDamage(aside: string): void {
  hostLog.error(`The stored programme guide was damaged. It lies in ${aside} now, and is fetched again`);
}

/** Both files in one, for queries only. */
export function openForReading(folder: string): Database {
  openGuide(folder).close();
  const database = openLibrary(folder);
  database.run`ATTACH ${join(folder, GUIDE_FILE)} AS guide`;
  database.execute('PRAGMA query_only = ON');
  return database;
}

/** Any number of threads may open a file at once; the first one brings it to this version. */
function open(folder: string, file: string, schema: string[]): Database {
  // It holds the accounts of all sources.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, file);
  closeSync(openSync(path, 'a', 0o600));
  chmodSync(path, 0o600);
  const database = new Database(path);
  try {
    refuseNewer(versionOf(database), schema, path);
    database.execute(MAY_SHRINK);
    useWriteAheadLog(database);
    // A search reads some 20 MB of an index, and a catalogue is written in one piece.
    database.execute(
      'PRAGMA synchronous = NORMAL; PRAGMA journal_size_limit = 67108864; PRAGMA cache_size = -65536',
    );
    if (versionOf(database) < schema.length) database.transaction(() => migrate(database, schema));
    return database;
  } catch (error) {
    database.close();
    throw nameDamage(error, `The file ${path}`);
  }
}

/**
 * Readers don't wait for a writer then. A new file is switched by one connection; the others are refused
 * meanwhile, without any waiting.
 */
function useWriteAheadLog(database: Database): void {
  for (let tries = 1; ; tries++) {
    try {
      return database.execute('PRAGMA journal_mode = WAL');
    } catch (error) {
      if (errorCode(error) !== SQLITE_BUSY || tries === 100) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20);
    }
  }
}

function migrate(database: Database, schema: string[]): void {
  for (const step of schema.slice(versionOf(database))) database.execute(step);
  database.execute(`PRAGMA user_version = ${schema.length}`);
}

function versionOf(database: Database): number {
  return database.first<{ user_version: number }>`PRAGMA user_version`?.user_version ?? 0;
}

function refuseNewer(version: number, schema: string[], path: string): void {
  if (version <= schema.length) return;
  throw Object.assign(
    new Error(`${path} was written by a newer version of Tivox. Install that version again to use it.`),
    { code: 'database-newer' },
  );
}

const DAMAGED = 'database-damaged';
const SQLITE_BUSY = 5;
const SQLITE_CORRUPT = 11;
const SQLITE_NOTADB = 26;

/** Says which file is damaged, and that it was left as it is; any other error stays what it was. */
export function nameDamage(error: unknown, file: string): unknown {
  if (!isDamage(error)) return error;
  return Object.assign(
    new Error(
      `${file} is damaged. It was left as it is: move it away to begin anew, or put a copy in its place.`,
    ),
    { code: DAMAGED },
  );
}

function isDamage(error: unknown): boolean {
  const code = errorCode(error);
  return code === SQLITE_CORRUPT || code === SQLITE_NOTADB;
}

function errorCode(error: unknown): number {
  return Number((error as { errcode?: number } | undefined)?.errcode) & 0xff;
}
