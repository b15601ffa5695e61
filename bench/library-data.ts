/*
 * Runs the host's database threads without the desktop application, and makes Xtream accounts and
 * films to store in them. startTestHost opens the database in a folder, and what is stored goes
 * through its threads. addAccount puts in an account with its genres, saveFilms then adds films to
 * it, and films makes lists whose genre numbers fit. endTestHost closes the threads and deletes
 * the folder.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DbOperationEvent } from '../common/bridge/bridge-records.ts';
import { DatabaseThreads } from '../host/database/database-threads.ts';
import { databaseOperations } from '../host/desktop/bridge/database-operations.ts';
import { toJsonLines } from '../host/threads/json-lines.ts';

/** A new database with its threads, as the desktop version runs it. */
export interface TestHost {
  folder: string;
  threads: DatabaseThreads;
  /** Called with each event of a long operation. */
  onOperationEvent?: (event: DbOperationEvent) => void;
}

/**
 * Without a folder, each call makes a new temporary one.
 */
export async function startTestHost(folder = mkdtempSync(join(tmpdir(), 'tivox-bench-'))): Promise<TestHost> {
  const host: TestHost = {
    folder,
    threads: new DatabaseThreads({
      folder,
      script: new URL('../host/desktop/bridge/database-worker.ts', import.meta.url),
      operations: databaseOperations,
      // Looks the handler up at each event, so it can be set or changed after the start. Without
      // one, the event is dropped.
      onOperationEvent: (event) => host.onOperationEvent?.(event),
    }),
  };
  await host.threads.open();
  return host;
}

/**
 * The threads end first, so that they no longer use the files being removed. The folder goes even
 * if the caller chose it; whoever wants to keep it ends the threads alone.
 */
export async function endTestHost({ folder, threads }: TestHost): Promise<void> {
  await threads.end();
  rmSync(folder, { recursive: true });
}

export const toJson = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

const SERVER = 'http://portal.example.com';

export async function addAccount(host: TestHost, id: string): Promise<void> {
  await host.threads.ask('dbUpsertAppPlaylist', { _id: id, title: id, serverUrl: SERVER });
  // Numbered 1 to 100, the range that films uses: film 250 belongs to category 250 % 100 + 1 = 51.
  const categories = Array.from({ length: 100 }, (_, at) => ({
    category_id: at + 1,
    category_name: `Genre ${at}`,
  }));
  // An empty list of films, so that only the categories are stored.
  await saveFilms(host, id, [], categories);
}

export async function saveFilms(
  { threads }: TestHost,
  id: string,
  films: object[],
  categories: object[] = [],
): Promise<void> {
  // A tuple rather than an array, so that the types allow spreading it between the other
  // arguments. The categories come before the films.
  const lists = [toJsonLines(categories), toJsonLines(films)] as const;
  await threads.ask('storeXtreamCatalogue', id, ...lists, SERVER, 'movie', `save ${id}`);
}

const WORDS =
  'The Night Love King Last Star Dark World City River Fire Blood Moon Secret Garden House Lost Dream War Woman ' +
  'Winter Summer Return Fall Legend Empire Shadow Storm Ocean Island Größe été зима война любовь 王国 夜晚';

/** Films as a provider lists them, always the same for the same number. */
export function films(count: number, first = 1): object[] {
  const words = WORDS.split(' ');
  return Array.from({ length: count }, (_, at) => {
    const number = first + at;
    // The three words change at different paces, each 7, 31 and 101 films. Film 1000 takes words
    // 142 % 37 = 31, 32 and 9, counted from 0, and is called "été зима River". The code behind the
    // title differs for any two films less than 1,000,003 apart, and the year runs through 75
    // values.
    const title = [7, 31, 101].map((factor) => words[Math.floor(number / factor) % words.length]).join(' ');
    return {
      num: number,
      name: `EN - ${title} ${((number * 7919) % 1_000_003).toString(36)} (${1950 + (number % 75)})`,
      stream_type: 'movie',
      stream_id: number,
      stream_icon: `http://images.example.com/posters/${number}.jpg`,
      rating: '7.1',
      rating_5based: 3.5,
      added: String(1_500_000_000 + number * 100),
      category_id: String(1 + (number % 100)),
      container_extension: 'mkv',
      custom_sid: '',
      direct_source: '',
    };
  });
}
