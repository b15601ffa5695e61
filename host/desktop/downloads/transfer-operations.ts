/*
 * Answers what the page asks about downloads, recordings and folders. Most calls for downloads go
 * straight on to `Downloads`, while recordings are read from the database anew for each call that
 * needs them. Changes to recordings are stored first and then announced with a push. Playing or
 * showing a file goes through `withFile`, which compares the path with the known downloads or
 * recordings before any program is started.
 */
import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { OpResult } from '../../../common/bridge/bridge-records.ts';
import type { FolderList, TransferOperations } from '../../../common/bridge/transfer-operations.ts';
import type { RecordingItem } from '../../../common/downloads/recording.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import type { HostOperations, Push } from '../bridge/host-operation.ts';
import type { HostSettings } from '../settings-operations.ts';
import type { Downloads } from './downloads.ts';
import { requireFolder, usualDownloadFolder } from './downloads.ts';
import { exists } from './file-place.ts';
import { openFile, revealFile } from './open-file.ts';

interface Dependencies {
  downloads: Downloads;
  settings: HostSettings;
  database: Pick<DatabaseThreads, 'ask'>;
  push: Push;
}

const SUCCESS: OpResult = { success: true };

export function transferOperations({
  downloads,
  settings,
  database,
  push,
}: Dependencies): HostOperations<TransferOperations> {
  async function recordings(): Promise<RecordingItem[]> {
    const stored = await database.ask('readRecordings');
    // Whether the file is there is looked up on each call, because files can be moved or deleted
    // outside the program. It comes after the spread, so it wins over a stored value of that name.
    return Promise.all(
      stored.map(async (entry) => ({
        ...entry,
        fileAvailability: (await exists(entry.filePath)) ? 'available' : 'missing',
      })),
    );
  }

  /** Opens nothing but what Tivox has stored. */
  const withFile =
    (action: (path: string) => Promise<void>, isOwn: (path: string) => boolean | Promise<boolean>) =>
    async (path: string): Promise<OpResult> => {
      // Ownership is checked first, so an unknown path isn't looked for on the disk; it gets the
      // same answer as a missing file.
      if (!(await isOwn(path)) || !(await exists(path))) return { success: false, error: 'File not found' };
      // When the program can't open the file, this rejects and the call fails instead of answering
      // `success: false`.
      await action(path);
      return SUCCESS;
    };
  const isDownload = (path: string) => downloads.hasFile(path);
  // Compares the text of the paths, so another spelling of the same place doesn't match.
  const isRecording = async (path: string) => (await recordings()).some((entry) => entry.filePath === path);

  return {
    downloadsStart: (request) => downloads.start(request),
    downloadsGetList: () => downloads.list(),
    downloadsGet: (id) => downloads.get(id),
    downloadsCancel: (id) => downloads.cancel(id),
    downloadsPause: (id) => downloads.pause(id),
    downloadsResume: (id, folder) => downloads.resume(id, folder),
    downloadsRetry: (id, folder) => downloads.retry(id, folder),
    downloadsRedownloadMissing: (id) => downloads.redownloadMissing(id),
    downloadsRemove: (id) => downloads.remove(id),
    downloadsClearCompleted: (playlistId) => downloads.clearCompleted(playlistId),
    downloadsUpdateMetadata: (id, snapshot) => downloads.updateMetadata(id, snapshot),
    // With `||`, an empty setting also leads to the usual folder.
    downloadsGetDefaultFolder: () => settings.current.downloadFolder || usualDownloadFolder(),
    async downloadsSelectFolder(path) {
      // Has to come before the change: when it rejects, the old folder stays in the settings.
      await requireFolder(path);
      await settings.change({ downloadFolder: path });
      return path;
    },
    listFolders,
    downloadsPlayFile: withFile(openFile, isDownload),
    downloadsRevealFile: withFile(revealFile, isDownload),

    recordingsGetList: recordings,
    recordingsGet: async (id) => (await recordings()).find((entry) => entry.id === id) ?? null,
    recordingsStop: () => ({ success: false, error: 'Nothing is being recorded' }),
    async recordingsRemove(id) {
      await database.ask('removeRecording', id);
      // The push carries no data; it only tells that the recordings have changed.
      push('onRecordingsUpdate', undefined);
      return SUCCESS;
    },
    async recordingsUpdatePrograms(targetPath, programs) {
      const entry = (await recordings()).find(({ filePath }) => filePath === targetPath);
      if (!entry) return { success: false, error: 'This recording no longer exists' };
      // The new programs replace the old ones and are not merged with them.
      await database.ask('changeRecording', { ...entry, programs });
      push('onRecordingsUpdate', undefined);
      return SUCCESS;
    },
    recordingsPlayFile: withFile(openFile, isRecording),
    recordingsRevealFile: withFile(revealFile, isRecording),
  };
}

/** The drives stand above the folders of Windows. */
const DRIVES = '';

async function listFolders(path = homedir()): Promise<FolderList> {
  if (path === DRIVES && process.platform === 'win32') {
    // 65 is the code of A, so these run from `A:\` to `Z:\`; those that don't exist are dropped
    // below.
    const letters = Array.from({ length: 26 }, (_, index) => `${String.fromCharCode(65 + index)}:\\`);
    const isThere = await Promise.all(letters.map((letter) => exists(letter)));
    return { path, folders: letters.filter((_, index) => isThere[index]) };
  }
  const entries = await readdir(path, { withFileTypes: true });
  // `isDirectory` is false for a link even when it leads to a folder, hence the second check.
  // Numeric sorting puts "Season 2" before "Season 10".
  const folders = entries
    .filter((entry) => (entry.isDirectory() || entry.isSymbolicLink()) && !entry.name.startsWith('.'))
    .map((entry) => join(path, entry.name))
    .sort((a, b) => a.localeCompare(b, undefined, { numeric: true }));
  // The top is its own `dirname`. So `C:\` gets the list of drives as its parent, `/` gets none,
  // and `/home/films` gets `/home`.
  const above = dirname(path);
  const top = process.platform === 'win32' ? { parent: DRIVES } : {};
  return { path, ...(above === path ? top : { parent: above }), folders };
}
