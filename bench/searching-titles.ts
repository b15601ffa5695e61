/*
 * Holds two title searches to 50 ms each, over three accounts of 100,000 films. Both name the same
 * set-up function, so the runner fills the database once and both search in it.
 */
import { addAccount, endTestHost, films, saveFilms, startTestHost } from './library-data.ts';
import type { TestHost } from './library-data.ts';
import type { Measurement } from './measurement.ts';

async function setUp(): Promise<TestHost> {
  const host = await startTestHost();
  for (const number of [0, 1, 2]) {
    await addAccount(host, `account ${number}`);
    // The second argument is 1, 100,001 and 200,001, so each account begins where the one before
    // it ended.
    await saveFilms(host, `account ${number}`, films(100_000, number * 100_000 + 1));
  }
  return host;
}

const FIRST_PAGE = { limit: 101, offset: 0 };

export const measurement: Measurement<TestHost>[] = [
  {
    name: 'Searching 300,000 titles for one that nearly none has',
    setUp,
    run: ({ threads }) =>
      threads.ask('dbGlobalSearch', 'xq3', ['live', 'movie', 'series'], true, undefined, FIRST_PAGE),
    limit: { milliseconds: 50 },
    tearDown: endTestHost,
  },
  {
    name: 'Searching an account for what thousands of its titles have',
    setUp,
    // The figure covers the whole way through `threads.ask` and back, not the query alone.
    run: ({ threads }) =>
      threads.ask('dbSearchContent', 'account 2', 'king', ['live', 'movie', 'series'], true, FIRST_PAGE),
    limit: { milliseconds: 50 },
    tearDown: endTestHost,
  },
];
