/*
 * Keeps the list of recordings in memory and in the database, and the open file of each one that
 * runs. `load` fills the list from the database, so it has to come before the other calls. `begin`
 * makes a file and an entry and hands the file to the caller, who later reports the outcome
 * through `end`. Both `load` and `end` settle a recording through `#finish`, which judges it by
 * its size. Changes to an entry go through `#change`, which alters it in memory, stores it and
 * announces the update.
 */
import { rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { OpResult } from '../../../common/bridge/bridge-records.ts';
import type { RecordingOperations } from '../../../common/bridge/transfer-operations.ts';
import type { ContentPlace } from '../../../common/content-place.ts';
import type { RecordingItem } from '../../../common/downloads/recording.ts';
import type { RecordingMetadata } from '../../../common/players/player-records.ts';
import { redactForLog } from '../../../common/text/redaction.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import { hostLog } from '../../host-log.ts';
import type { HostOperations, Push } from '../bridge/host-operation.ts';
import { requireFolder, usualDownloadFolder } from '../downloads/downloads.ts';
import { exists, fileFailureText } from '../downloads/file-place.ts';
import { openFile, revealFile, withOwnFile } from '../downloads/open-file.ts';
import { RecordingFile } from './recording-file.ts';
import { recordingFileName } from './recording-name.ts';

export interface RecordingRequest {
  /** Empty for the usual one. */
  directory?: string;
  title: string;
  metadata?: RecordingMetadata;
  place?: ContentPlace;
}

/** Completed: as the user wanted it. */
type End = Pick<RecordingItem, 'errorMessage'> & { status: 'completed' | 'interrupted' };

interface Running {
  file: RecordingFile;
  /** Ends it as the user does in the player. */
  stop(): Promise<void>;
}

const SUCCESS: OpResult = { success: true };

/** The list of what was recorded, and the files that are being written. */
export class Recordings {
  readonly #database: Pick<DatabaseThreads, 'ask'>;
  readonly #push: Push;
  readonly #entries = new Map<number, RecordingItem>();
  /**
   * Holds an id from `begin` until `end`; the entry in `#entries` stays after that.
   */
  readonly #running = new Map<number, Running>();

  constructor(database: Pick<DatabaseThreads, 'ask'>, push: Push) {
    this.#database = database;
    this.#push = push;
  }

  /** What ran when the program was killed has all that had come until then. */
  async load(): Promise<void> {
    for (const entry of await this.#database.ask('readRecordings')) {
      this.#entries.set(entry.id, entry);
      // Only an entry still marked as recording was cut off; the others keep the end they have.
      if (entry.status !== 'recording') continue;
      // A file that can't be examined counts as one of 0 bytes, and `#finish` then marks the
      // recording as failed.
      const file = await stat(entry.filePath).catch(() => null);
      // The last write stands for the moment of the end. Without any data the recording ends when
      // it started, so it has no length.
      const endedAt = file?.size ? file.mtime.toISOString() : entry.startedAt;
      const errorMessage = 'Tivox was ended during the recording';
      await this.#finish(entry.id, file?.size ?? 0, { status: 'interrupted', errorMessage, endedAt });
    }
  }

  /** Rejects when the file can't be made. */
  async begin(
    { directory, title, metadata, place }: RecordingRequest,
    stop: () => Promise<void>,
  ): Promise<{ id: number; file: RecordingFile; startedAt: string }> {
    const folder = directory || usualDownloadFolder();
    await requireFolder(folder);
    const now = new Date();
    const programme = metadata?.currentProgram;
    const channelName = redactForLog(metadata?.channelName || title);
    const name = recordingFileName(channelName, programme?.title, now);
    // An entry claims its path even when its file has been deleted. Two entries with one path
    // would make the search by path in `recordingsUpdatePrograms` ambiguous.
    const file = await RecordingFile.create(folder, name, (path) => this.#isTaken(path));
    const startedAt = now.toISOString();
    const entry: Omit<RecordingItem, 'id'> = {
      playlistId: metadata?.playlistId,
      playlistName: metadata?.playlistName,
      channelName,
      channelLogoUrl: metadata?.channelLogoUrl,
      programTitle: programme?.title,
      programDescription: programme?.description,
      programs: programme && [programme],
      startedAt,
      status: 'recording',
      fileAvailability: 'available',
      filePath: file.path,
      place,
    };
    // The file comes first because the entry stores its path. If the database refuses the entry,
    // the file is closed and deleted, so none is left that the list doesn't know, and `begin`
    // rejects with the database's error.
    const id = await this.#database.ask('addRecording', entry).catch(async (error: unknown) => {
      await file.close();
      await rm(file.path);
      throw error;
    });
    this.#entries.set(id, { ...entry, id });
    this.#running.set(id, { file, stop });
    this.#push('onRecordingsUpdate', undefined);
    return { id, file, startedAt };
  }

  /** Resolves when the file is closed and the list says how it ended. */
  async end(id: number, how: End): Promise<void> {
    const running = this.#running.get(id);
    if (!running) return;
    // Taken out before the first await, so a second `end` for the same id returns at once and
    // can't close the file or settle the entry twice.
    this.#running.delete(id);
    // Read before closing, so a slow disk doesn't make the recording look longer.
    const endedAt = new Date().toISOString();
    const { file } = running;
    // Disks in a network may say only now that they are full.
    const failure = await file.close().catch((error: unknown) => fileFailureText(error, dirname(file.path)));
    // A failed close outweighs what the caller reports: even `completed` becomes `interrupted`,
    // with the text of the failure.
    const end: End = failure ? { status: 'interrupted', errorMessage: failure } : how;
    await this.#finish(id, file.size, { ...end, endedAt });
  }

  /** The user has removed all sources. Files stay. */
  async removeAll(): Promise<void> {
    // The ids are copied first, because `#remove` deletes from the map while this loop runs.
    for (const id of [...this.#entries.keys()]) await this.#remove(id);
    this.#push('onRecordingsUpdate', undefined);
  }

  readonly operations: HostOperations<RecordingOperations> = {
    recordingsGetList: () => Promise.all([...this.#entries.values()].map((entry) => this.#toItem(entry))),
    recordingsGet: (id) => {
      const entry = this.#entries.get(id);
      return entry ? this.#toItem(entry) : null;
    },
    recordingsStop: async (id) => {
      const running = this.#running.get(id);
      if (!running) return { success: false, error: 'This recording has ended' };
      // Only asks the owner to stop. The entry changes when `end` is called for this id.
      await running.stop();
      return SUCCESS;
    },
    recordingsRemove: async (id) => {
      await this.#remove(id);
      this.#push('onRecordingsUpdate', undefined);
      return SUCCESS;
    },
    recordingsUpdatePrograms: async (targetPath, programs) => {
      const entry = [...this.#entries.values()].find(({ filePath }) => filePath === targetPath);
      if (!entry) return { success: false, error: 'This recording no longer exists' };
      await this.#change(entry.id, { programs });
      return SUCCESS;
    },
    recordingsPlayFile: withOwnFile(openFile, (path) => this.#isTaken(path)),
    recordingsRevealFile: withOwnFile(revealFile, (path) => this.#isTaken(path)),
  };

  /**
   * Compares with the paths in the list, not with the disk. It serves both the choice of a new
   * path and the operations that open or reveal a file.
   */
  #isTaken(path: string): boolean {
    return [...this.#entries.values()].some(({ filePath }) => filePath === path);
  }

  /**
   * Stops a running recording while its entry still exists, so its end can be recorded. An `end`
   * that comes after the deletion finds no entry, and `#finish` and `#change` then do nothing. The
   * callers announce the removal.
   */
  async #remove(id: number): Promise<void> {
    await this.#running.get(id)?.stop();
    this.#entries.delete(id);
    await this.#database.ask('removeRecording', id);
  }

  /**
   * The size has the last word. With 0 bytes, `completed` turns into `failed` with 'Nothing was
   * received', unless `end` brings a message of its own; with 5000 bytes it stays `completed`
   * without a message. An empty file is deleted, and `force` allows for one that is already gone.
   */
  async #finish(id: number, size: number, end: End & { endedAt: string }): Promise<void> {
    const entry = this.#entries.get(id);
    if (entry && size === 0) await rm(entry.filePath, { force: true });
    const errorMessage = end.errorMessage ?? (size === 0 ? 'Nothing was received' : undefined);
    const status = size > 0 ? end.status : 'failed';
    await this.#change(id, { ...end, status, errorMessage, fileSizeBytes: size });
  }

  /**
   * Never rejects because of the database: a failed write is logged and the update is announced
   * all the same. The whole entry is sent each time, so the next successful write also stores what
   * an earlier one could not.
   */
  async #change(id: number, changes: Partial<RecordingItem>): Promise<void> {
    const entry = this.#entries.get(id);
    if (!entry) return;
    Object.assign(entry, changes);
    try {
      await this.#database.ask('changeRecording', entry);
    } catch (error) {
      // The file matters more, and the disk may be full for a while.
      hostLog.error('The state of a recording was not stored', error);
    }
    this.#push('onRecordingsUpdate', undefined);
  }

  async #toItem(entry: RecordingItem): Promise<RecordingItem> {
    // A failed one never had a file that could be missing.
    const isThere = entry.status === 'failed' || (await exists(entry.filePath));
    // A copy, so these values don't get into the stored entry. While a recording runs, its size
    // comes from the open file, as `#finish` sets the stored one only at the end.
    return {
      ...entry,
      fileSizeBytes: this.#running.get(entry.id)?.file.size ?? entry.fileSizeBytes,
      fileAvailability: isThere ? 'available' : 'missing',
    };
  }
}
