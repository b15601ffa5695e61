import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { LibraryOperations } from '../../common/bridge/library-operations.ts';
import type { XtreamCategory } from '../../common/portals/xtream-records.ts';
import type { Database } from './database.ts';
import type { HostDatabaseOperations, HostTransferOperations } from './host-operations.ts';
import { hostOperations, libraryOperations } from './library-operations.ts';
import { openLibrary } from './open-database.ts';
import type { DatabaseOperation, LongOperation } from './operations.ts';

type Calls = Omit<LibraryOperations, 'dbCancelOperation'> & HostDatabaseOperations & HostTransferOperations;

const operations: { [Name in keyof Calls]: DatabaseOperation<Calls[Name]> } = {
  ...libraryOperations.read,
  ...libraryOperations.catalogue,
  ...libraryOperations.write,
  ...hostOperations.read,
  ...hostOperations.write,
};

/** A database with all operations on it, which answer at once with records. */
export type TestLibrary = { database: Database } & {
  [Name in keyof Calls]: (...args: Parameters<Calls[Name]>) => Awaited<ReturnType<Calls[Name]>>;
};

export function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tivox-database-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export function newLibrary(): TestLibrary {
  const database = openLibrary(newFolder());
  onTestFinished(() => database.close());
  const calls = Object.entries(operations).map(([name, run]) => {
    const operation = run as (database: Database, ...args: unknown[]) => unknown;
    return [name, (...args: unknown[]) => finish(operation(database, ...args))];
  });
  return { database, ...Object.fromEntries(calls) } as TestLibrary;
}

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
  const account = { serverUrl: 'http://portal.example', username: 'user', password: 'secret' };
  library.dbUpsertAppPlaylist({ _id: id, title, ...account });
}

export const category = (id: number, name = `Category ${id}`): XtreamCategory => ({
  category_id: String(id),
  category_name: name,
});

export const film = (id: number, name = `Film ${id}`, more: object = {}) => ({
  stream_id: id,
  name,
  category_id: '1',
  added: '1700000000',
  ...more,
});

/** The row id that the database gave a film. */
export function idOf(library: TestLibrary, playlistId: string, xtreamId: number): number {
  return library.dbGetContentByXtreamId(xtreamId, playlistId, 'movie')?.id ?? 0;
}
