/*
 * Gives a test its own library on a real database in a temporary folder, with the operations
 * callable as plain synchronous methods. newLibrary binds the database into each operation, and
 * finish turns bytes, stepwise operations and plain values alike into a final value. The import
 * helpers go through storeXtreamCatalogue, so rows arrive by the import's path and not by SQL in
 * the test. A source must be added first, since saveCategories looks up its number and that throws
 * for an unknown id.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { LibraryOperations } from '../../common/bridge/library-operations.ts';
import { readXtreamList } from '../../common/portals/xtream-list.ts';
import type { CategoryType, ContentType, XtreamCategory } from '../../common/portals/xtream-records.ts';
import { toJsonLines } from '../threads/json-lines.ts';
import { CONTENT_TYPES } from './catalogue/content-types.ts';
import type { Database } from './database.ts';
import type { HostDatabaseOperations, HostTransferOperations } from './host-operations.ts';
import { hostOperations, libraryOperations } from './library-operations.ts';
import { lockCategories } from './library/parental-locks.ts';
import { openLibrary } from './open-database.ts';
import type { DatabaseOperation, LongOperation } from './operations.ts';
import { playlistNumber } from './sources/stored-record.ts';

type Calls = LibraryOperations & HostDatabaseOperations & HostTransferOperations;

/**
 * The mapped type asks for an entry per name in Calls, so an operation that is declared but not
 * spread in here fails type checking.
 */
const operations: { [Name in keyof Calls]: DatabaseOperation<Calls[Name]> } = {
  ...libraryOperations.read,
  ...libraryOperations.catalogue,
  ...libraryOperations.write,
  ...hostOperations.read,
  ...hostOperations.write,
};

interface Imports {
  /** With the server's answers as they came. */
  importXtream(
    playlistId: string,
    categories: unknown,
    titles: unknown,
    server: string,
    type: ContentType,
  ): void;
  /** A part of what an import stores, as the next one. */
  saveTitles(playlistId: string, titles: object[], type: ContentType): void;
  /** With the provider's ids of those that the user has hidden or locked. */
  saveCategories(
    playlistId: string,
    categories: XtreamCategory[],
    type: CategoryType,
    hidden?: number[],
    locked?: number[],
  ): void;
}

/** A database with all operations on it, which answer at once with records. */
export type TestLibrary = { database: Database } & Imports & {
    [Name in keyof Calls]: (...args: Parameters<Calls[Name]>) => Awaited<ReturnType<Calls[Name]>>;
  };

export function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tivox-database-'));
  // Registers with the running test, so this works only when called from inside one.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export function newLibrary(): TestLibrary {
  const database = openLibrary(newFolder());
  // Vitest runs these hooks in reverse order, so the database is closed before newFolder's hook
  // removes the files under it.
  onTestFinished(() => database.close());
  const calls = Object.entries(operations).map(([name, run]) => {
    const operation = run as (database: Database, ...args: unknown[]) => unknown;
    return [name, (...args: unknown[]) => finish(operation(database, ...args))];
  });
  const library = { database, ...Object.fromEntries(calls) } as TestLibrary;
  // Extends the same object that importsInto has captured; saveTitles and saveCategories find
  // importXtream on it only because of that.
  return Object.assign(library, importsInto(library));
}

export const SERVER = 'http://portal.example';

function importsInto(library: TestLibrary): Imports {
  const { database } = library;
  const rows = (answer: unknown) => toJsonLines(readXtreamList(answer));
  return {
    importXtream: (playlistId, categories, titles, server, type) =>
      void library.storeXtreamCatalogue(playlistId, rows(categories), rows(titles), server, type),
    saveTitles: (playlistId, titles, type) => library.importXtream(playlistId, [], titles, SERVER, type),
    saveCategories(playlistId, categories, type, hidden, locked) {
      const contentType = CONTENT_TYPES[type];
      // The categories have to be stored first, because hiding below needs the row ids that the
      // database gives them.
      library.importXtream(playlistId, categories, [], SERVER, contentType);
      const playlist = playlistNumber(database, playlistId);
      if (hidden) {
        const rows = library.dbGetAllCategories(playlistId, type);
        // Turns the provider's ids into row ids. With categories 1 and 2 stored and hidden = [1],
        // idsOf(true) holds the row of 1 and idsOf(false) the row of 2.
        const idsOf = (areHidden: boolean) =>
          rows.filter(({ xtream_id }) => hidden.includes(xtream_id) === areHidden).map(({ id }) => id);
        library.dbUpdateCategoryVisibility(idsOf(true), true);
        // The others are made visible explicitly, so a given list replaces an earlier one; without
        // a list, visibility stays untouched.
        library.dbUpdateCategoryVisibility(idsOf(false), false);
      }
      if (locked) lockCategories(database, playlist, contentType, locked);
    },
  };
}

/**
 * Steps are run to their end in one go and their progress is dropped; the result is the value that
 * comes with done.
 */
function finish(answer: unknown): unknown {
  if (answer instanceof Uint8Array) return JSON.parse(new TextDecoder().decode(answer));
  const steps = answer as Partial<LongOperation<unknown>> | null | undefined;
  if (typeof steps?.next !== 'function') return answer;
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}

export function addXtream(library: TestLibrary, id: string, title = id): void {
  const account = { serverUrl: SERVER, username: 'user', password: 'secret' };
  library.dbUpsertAppPlaylist({ _id: id, title, ...account });
}

export const category = (id: number, name = `Category ${id}`): XtreamCategory => ({
  category_id: String(id),
  category_name: name,
});

/**
 * Its category_id matches category(1). Fields in more come last and so override the defaults, for
 * example another category_id.
 */
export const film = (id: number, name = `Film ${id}`, more: object = {}) => ({
  stream_id: id,
  name,
  category_id: '1',
  added: '1700000000',
  ...more,
});

/** The row id that the database gave a film. */
export function idOf(library: TestLibrary, playlistId: string, xtreamId: number): number {
  // A film that is not stored gives 0 instead of an error.
  return library.dbGetContentByXtreamId(xtreamId, playlistId, 'movie')?.id ?? 0;
}

/** All that pages would show of a catalogue. */
export const titlesOf = (library: TestLibrary, playlistId: string, type: ContentType) =>
  library.dbGetContentPart(playlistId, type, { after: -1, positions: 10_000 });
