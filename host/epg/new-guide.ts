import { normalizeSearchText } from '../../common/text/plain-text.ts';
import type { Database } from '../database/database.ts';
import type { XmltvChannel, XmltvProgram, XmltvReceiver } from './xmltv-reader.ts';

export interface GuideStats {
  totalChannels: number;
  totalPrograms: number;
  /** It broke off: this much has come. */
  isCut?: boolean;
}

/** As many rows are stored at once. With each time, much of the index is written anew. */
const ROWS_IN_A_SLICE = 20_000;
const ROWS_REMOVED_AT_ONCE = 5000;
const PAGES_RETURNED_AT_ONCE = 5000;
const HOUR = 3600;

/**
 * A guide that is being written beside those in use. Nobody sees its rows until a source uses it, so it
 * matters to no one when they are stored: `storeSlice` may come at any time between two steps.
 */
export class NewGuide implements XmltvReceiver {
  readonly #database: Database;
  readonly #number: number;
  /** Row ids by the ids in the guide. */
  readonly #channels = new Map<string, number>();
  /** Rows of channels that have programmes without an end. */
  readonly #openChannels = new Set<number>();
  #programs = 0;
  #rowsInSlice = 0;

  constructor(database: Database) {
    this.#database = database;
    this.#number =
      database.first<{ next: number }>`
        SELECT 1 + max(
          coalesce((SELECT max(data_number) FROM epg_guides), 0),
          coalesce((SELECT max(data_number) FROM epg_channels), 0)
        ) AS next`?.next ?? 1;
  }

  get stats(): GuideStats {
    return { totalChannels: this.#channels.size, totalPrograms: this.#programs };
  }

  /** Channels and programmes are added within it. */
  write(addRows: () => void): void {
    if (!this.#database.isInTransaction) {
      this.#database.execute('BEGIN IMMEDIATE');
      this.#rowsInSlice = 0;
    }
    addRows();
    if (this.#rowsInSlice >= ROWS_IN_A_SLICE) storeSlice(this.#database);
  }

  addChannel(channel: XmltvChannel): void {
    this.#storeChannel(channel);
  }

  addProgram({ channel, start, stop = start, texts }: XmltvProgram): void {
    const row = this.#channels.get(channel) ?? this.#storeChannel({ id: channel, names: [] });
    if (stop === start) this.#openChannels.add(row);
    this.#database.run`
      INSERT INTO epg_programs (channel_id, start, stop, search_text, program)
      VALUES (${row}, ${start}, ${stop}, ${normalizeSearchText(texts.title)}, ${texts})`;
    this.#programs++;
    this.#rowsInSlice++;
  }

  /**
   * Lets programmes without an end last until the channel's next one begins, the last one for an hour. One that another
   * one with an end takes the place of is left out. Answers whether there are more.
   */
  closePrograms(): boolean {
    this.write(() => {
      for (const channel of this.#openChannels) {
        this.#openChannels.delete(channel);
        this.#programs -= this.#database.run`
          DELETE FROM epg_programs WHERE channel_id = ${channel} AND stop = start AND EXISTS (
            SELECT 1 FROM epg_programs AS other
            WHERE other.channel_id = ${channel} AND other.start = epg_programs.start AND other.stop > other.start)`;
        this.#rowsInSlice += this.#database.run`
          UPDATE epg_programs SET stop = coalesce(
            (SELECT min(next.start) FROM epg_programs AS next
              WHERE next.channel_id = ${channel} AND next.start > epg_programs.start),
            start + ${HOUR}
          ) WHERE channel_id = ${channel} AND stop = start`;
        if (this.#rowsInSlice >= ROWS_IN_A_SLICE) return;
      }
    });
    return this.#openChannels.size > 0;
  }

  /** Whether it has as many programmes to come as the source's earlier guide. */
  replaces(source: string): boolean {
    const earlier = this.#database.first<{ number: number }>`
      SELECT data_number AS number FROM epg_guides WHERE url = ${source}`;
    return !earlier || this.#countComing(this.#number) >= this.#countComing(earlier.number);
  }

  #countComing(number: number): number {
    const now = Math.floor(Date.now() / 1000);
    const { count = 0 } =
      this.#database.first<{ count: number }>`
        SELECT count(*) AS count FROM epg_channels CROSS JOIN epg_programs ON channel_id = id
        WHERE data_number = ${number} AND stop > ${now}` ?? {};
    return count;
  }

  /** From now on lookups find this guide, and no longer the source's earlier one. */
  useFor(source: string, importedAt: number): void {
    storeSlice(this.#database);
    this.#database.run`
      INSERT INTO epg_guides (url, data_number, imported_at) VALUES (${source}, ${this.#number}, ${importedAt})
      ON CONFLICT DO UPDATE SET data_number = excluded.data_number, imported_at = excluded.imported_at`;
  }

  /** A channel may be listed twice, and its programmes may come before it. */
  #storeChannel({ id, names, iconUrl }: XmltvChannel): number {
    const stored = this.#database.first<{ row: number; id: string }>`
      INSERT INTO epg_channels (data_number, xmltv_id, display_name, icon_url)
      VALUES (${this.#number}, ${id}, ${names[0] ?? id}, ${iconUrl})
      ON CONFLICT DO UPDATE SET
        display_name = excluded.display_name, icon_url = coalesce(excluded.icon_url, icon_url)
      RETURNING id AS row, xmltv_id AS id`;
    if (!stored) throw new Error('The channel was not stored');
    const forms = [id, id.toLowerCase(), ...names.map(normalizeSearchText)];
    for (const [place, name] of forms.entries()) {
      this.#database.run`
        INSERT OR IGNORE INTO epg_channel_names VALUES (${name}, ${Math.min(place, 2)}, ${stored.row})`;
    }
    // The database's copy of the id: the reader's own would keep the text around it in memory.
    this.#channels.set(stored.id, stored.row);
    this.#rowsInSlice += forms.length;
    return stored.row;
  }
}

/** Ends what an import has under way, so that something else can be written. */
export function storeSlice(database: Database): void {
  if (database.isInTransaction) database.execute('COMMIT');
}

/** Removes some of the rows that no source uses, or never came to use. Answers whether there may be more. */
export function removeUnusedRows(database: Database): boolean {
  const removed = database.run`
    DELETE FROM epg_programs WHERE rowid IN (
      SELECT epg_programs.rowid FROM epg_channels JOIN epg_programs ON channel_id = id
      WHERE data_number NOT IN (SELECT data_number FROM epg_guides) LIMIT ${ROWS_REMOVED_AT_ONCE})`;
  if (removed > 0) return true;
  return (
    database.run`
      DELETE FROM epg_channels WHERE id IN (
        SELECT id FROM epg_channels
        WHERE data_number NOT IN (SELECT data_number FROM epg_guides) LIMIT ${ROWS_REMOVED_AT_ONCE})` > 0
  );
}

/**
 * Gives room back to the disk while more than half of the file is unused: the next import needs as much as there is
 * now, before its earlier rows go. Answers whether there may be more.
 */
export function returnRoom(database: Database): boolean {
  const { pages, unused } = countPages(database);
  if (unused <= pages / 2) return false;
  database.execute(`PRAGMA incremental_vacuum(${PAGES_RETURNED_AT_ONCE}); PRAGMA wal_checkpoint(TRUNCATE)`);
  return countPages(database).pages < pages;
}

function countPages(database: Database): { pages: number; unused: number } {
  const counts = database.first<{ pages: number; unused: number }>`
    SELECT page_count AS pages, freelist_count AS unused FROM pragma_page_count, pragma_freelist_count`;
  return counts ?? { pages: 0, unused: 0 };
}
