/*
 * Compares saving 100,000 films by way of the test host with inserting the same finished rows
 * straight into its database file. The set-up saves the films once and reads the stored rows back,
 * which gives the reference its data. Both sides add a new account in each run and share one
 * counter for it, so no run writes over the films of another.
 */
import { DatabaseSync } from 'node:sqlite';
import { join } from 'node:path';
import { ROWS_IN_A_TRANSACTION } from '../host/database/catalogue/content-import.ts';
import { inSteps } from '../host/database/operations.ts';
import { addAccount, endTestHost, films, saveFilms, startTestHost } from './library-data.ts';
import type { TestHost } from './library-data.ts';
import type { Measurement } from './measurement.ts';

interface Input extends TestHost {
  films: object[];
  /** The same films as the database keeps them. */
  rows: Record<string, string | number | null>[];
  database: DatabaseSync;
  accounts: number;
}

async function addNextAccount(input: Input): Promise<string> {
  const id = `account ${++input.accounts}`;
  await addAccount(input, id);
  return id;
}

async function save(input: Input): Promise<void> {
  await saveFilms(input, await addNextAccount(input), input.films);
}

async function insertRows(input: Input): Promise<void> {
  await addNextAccount(input);
  const columns = Object.keys(input.rows[0]);
  const insert = input.database.prepare(
    `INSERT INTO content (playlist, ${columns.join(', ')}) VALUES (?${', ?'.repeat(columns.length)})`,
  );
  for (const step of inSteps(input.rows, ROWS_IN_A_TRANSACTION)) {
    input.database.exec('BEGIN');
    // The count of accounts serves as the playlist's key, so accounts must be added one at a time,
    // through the counter. The set-up makes 1, the first reference run 2, the first measured save
    // 3.
    for (const row of step) insert.run(input.accounts, ...columns.map((column) => row[column]));
    input.database.exec('COMMIT');
  }
}

export const measurement: Measurement<Input> = {
  name: 'Saving a catalogue of 100,000 films, against inserting its finished rows in the same steps',
  async setUp() {
    const host = await startTestHost();
    const database = new DatabaseSync(join(host.folder, 'tivox.sqlite'));
    // These settings hold for this connection only. The negative size is in KiB, so the cache may
    // take 64 MiB.
    database.exec('PRAGMA synchronous = NORMAL; PRAGMA cache_size = -65536');
    const input: Input = { ...host, films: films(100_000), rows: [], database, accounts: 0 };
    await save(input);
    const rows = database.prepare('SELECT * FROM content').all() as Input['rows'];
    // Without their old `id` the rows can be inserted again and again; the playlist is bound
    // separately for each account.
    input.rows = rows.map(({ id: _id, playlist: _playlist, ...row }) => row);
    return input;
  },
  run: save,
  limit: { times: 2, reference: insertRows },
  async tearDown(input) {
    input.database.close();
    await endTestHost(input);
  },
};
