/*
 * Compares importing a guide with the bare work in it: parsing the XML and inserting rows that are
 * already finished. setUp imports the guide once, reads the resulting tables back and prepares a
 * second, empty database. Each run then imports through the host, while the reference parses the
 * same file and inserts the rows into the second database. Both add one more guide each round
 * instead of replacing one.
 */
import { createReadStream } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { pathToFileURL } from 'node:url';
import { SaxesParser } from 'saxes';
import { openGuide } from '../host/database/open-database.ts';
import { endGuideHost, importGuide, startGuideHost } from './guide-data.ts';
import type { GuideHost } from './guide-data.ts';
import type { Measurement } from './measurement.ts';

type Row = Record<string, string | number | null>;

interface Input extends GuideHost {
  /** The guide as the database keeps it, and another database to put it into. */
  tables: Record<string, Row[]>;
  database: DatabaseSync;
  /**
   * Raised by the reference and read by run for its address, so the address changes once the
   * reference has run in between.
   */
  rounds: number;
}

async function readAndInsertRows(input: Input): Promise<void> {
  // No handlers are set, so this is the time of parsing alone.
  const parser = new SaxesParser();
  const decoder = new TextDecoder();
  for await (const bytes of createReadStream(input.source)) {
    // With stream, a character whose bytes fall into two chunks is kept until the rest arrives.
    parser.write(decoder.decode(bytes as Buffer, { stream: true }));
  }
  parser.close();

  const { database, tables } = input;
  const round = ++input.rounds;
  // Moves the channel ids of each round past those of the round before. With 2,000 channels, id 5
  // becomes 2005 in round 1 and 4005 in round 2.
  const firstChannel = round * tables['epg_channels'].length;
  // One transaction for all rows, so that there is one commit instead of one for each row.
  database.exec('BEGIN');
  for (const [table, rows] of Object.entries(tables)) {
    // Needs at least one row in each table. All rows of a table come from the same SELECT, so
    // their values stand in the order of these columns.
    const columns = Object.keys(rows[0]);
    const insert = database.prepare(
      `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    );
    // A channel's number is called id in its own table and channel_id in the others; both must
    // move by the same amount to stay together.
    const channel = columns.indexOf(table === 'epg_channels' ? 'id' : 'channel_id');
    // It is -1 in a table without this column, which is then left alone.
    const number = columns.indexOf('data_number');
    for (const row of rows) {
      const values = Object.values(row);
      values[channel] = Number(values[channel]) + firstChannel;
      if (number !== -1) values[number] = round;
      insert.run(...values);
    }
  }
  database.exec('COMMIT');
}

export const measurement: Measurement<Input> = {
  name: 'Importing a guide of 200,000 programmes, against reading its XML and inserting its finished rows',
  async setUp() {
    const host = await startGuideHost();
    await importGuide(host);
    const imported = new DatabaseSync(join(host.folder, 'guide.sqlite'), { readOnly: true });
    const tables = Object.fromEntries(
      ['epg_channels', 'epg_channel_names', 'epg_programs'].map((table) => [
        table,
        imported.prepare(`SELECT * FROM ${table}`).all() as Row[],
      ]),
    );
    imported.close();
    const folder = join(host.folder, 'reference');
    // Opening it once creates the tables that the rows will go into.
    openGuide(folder).close();
    const database = new DatabaseSync(join(folder, 'guide.sqlite'));
    // A negative cache size counts in KiB, so this is 64 MiB.
    database.exec('PRAGMA synchronous = NORMAL; PRAGMA cache_size = -65536');
    return { ...host, tables, database, rounds: 0 };
  },
  // Each time for another source, so that there is no earlier guide to remove.
  run: (input) => importGuide(input, `${pathToFileURL(input.source).href}?${input.rounds}`),
  limit: { times: 2, reference: readAndInsertRows },
  // This database lies within the host's folder, so it is closed before the folder is removed.
  async tearDown(input) {
    input.database.close();
    await endGuideHost(input);
  },
};
