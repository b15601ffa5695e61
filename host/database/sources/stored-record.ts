import type { PlaylistChanges, PlaylistMeta } from '../../../common/playlists/playlist.ts';
import type { Database } from '../database.ts';

/** The number under which the rows of a source are kept. */
export function playlistNumber(database: Database, id: string): number {
  const playlist = database.first<{ number: number }>`SELECT number FROM playlists WHERE id = ${id}`;
  if (!playlist) throw new Error('This source no longer exists');
  return playlist.number;
}

export function readRecord(database: Database, id: string): PlaylistMeta | undefined {
  const playlist = database.first<{ record: string }>`SELECT record FROM playlists WHERE id = ${id}`;
  return playlist && (JSON.parse(playlist.record) as PlaylistMeta);
}

export function insertRecord(database: Database, record: PlaylistMeta): void {
  database.run`INSERT INTO playlists (id, record) VALUES (${record._id}, ${record})`;
}

/** Writes the given fields into the record as it stands now; null removes one. False when the source is gone. */
export function changeRecord(database: Database, changes: PlaylistChanges): boolean {
  const stored = readRecord(database, changes._id);
  if (!stored) return false;
  const record = withChanges(stored, changes);
  database.run`UPDATE playlists SET record = ${record} WHERE id = ${record._id}`;
  return true;
}

const ACCOUNT_FIELDS = ['serverUrl', 'username', 'password'] as const;

export function withChanges(stored: PlaylistMeta, changes: PlaylistChanges): PlaylistMeta {
  const record: Record<string, unknown> = { ...stored };
  // The time zone was the old server's.
  if (
    ACCOUNT_FIELDS.some((field) => changes[field] !== undefined && changes[field] !== (stored[field] ?? null))
  ) {
    delete record['serverTimezone'];
  }
  for (const [field, value] of Object.entries(changes)) {
    if (value === null) delete record[field];
    else if (value !== undefined) record[field] = value;
  }
  return record as unknown as PlaylistMeta;
}
