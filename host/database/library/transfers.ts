/*
 * Stores each download or recording as a JSON text beside a numeric id that the database assigns.
 * The id lives in its own column: changes take it out of the entry before writing, and reading
 * puts it back. Lists come in the order of their ids.
 */
import type { HostTransferOperations } from '../host-operations.ts';
import type { StoredDownload } from '../host-operations.ts';
import type { RecordingItem } from '../../../common/downloads/recording.ts';
import type { Database } from '../database.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';

/** Downloads and recordings, each in JSON. */
export const transferOperations = {
  read: {
    readDownloads: (database) =>
      database.all<Row>`SELECT id, item FROM downloads ORDER BY id`.map((row) =>
        toEntry<StoredDownload>(row),
      ),
    readRecordings: (database) =>
      database.all<Row>`SELECT id, item FROM recordings ORDER BY id`.map((row) =>
        toEntry<RecordingItem>(row),
      ),
  },

  write: {
    addDownload(database, entry) {
      database.run`INSERT INTO downloads (item) VALUES (${JSON.stringify(entry)})`;
      return lastId(database);
    },

    // `id` is split off so that it only selects the row. The rest replaces the whole stored text,
    // so a field left out of the entry is lost.
    changeDownload(database, { id, ...entry }) {
      database.run`UPDATE downloads SET item = ${JSON.stringify(entry)} WHERE id = ${id}`;
      return SUCCESS;
    },

    removeDownloads(database, ids) {
      // One transaction for the list, so a failure midway leaves all of them in place.
      database.transaction(() => {
        for (const id of ids) database.run`DELETE FROM downloads WHERE id = ${id}`;
      });
      return SUCCESS;
    },

    addRecording(database, entry) {
      database.run`INSERT INTO recordings (file_path, item) VALUES (${entry.filePath}, ${JSON.stringify(entry)})`;
      return lastId(database);
    },

    changeRecording(database, { id, ...entry }) {
      database.run`UPDATE recordings SET item = ${JSON.stringify(entry)} WHERE id = ${id}`;
      return SUCCESS;
    },

    removeRecording(database, id) {
      database.run`DELETE FROM recordings WHERE id = ${id}`;
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<HostTransferOperations>;

interface Row {
  id: number;
  item: string;
}

/**
 * `id` comes last so that the column wins over an `id` inside the JSON.
 */
const toEntry = <Entry>({ id, item }: Row): Entry => ({ ...(JSON.parse(item) as Entry), id });

/**
 * SQLite keeps this number per connection, so it must be read right after the insert, before
 * another one changes it.
 */
const lastId = (database: Database): number =>
  database.first<{ id: number }>`SELECT last_insert_rowid() AS id`?.id ?? 0;
