/*
 * Connects the download calls of the page with `Downloads` and the settings, and lets the page
 * browse folders. Most calls are handed on unchanged; a chosen folder is checked and remembered,
 * and playing and revealing go through a check of the path. Folders are answered as full paths, so
 * the page can send one back to list or select it.
 */
import { opendir, readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { DownloadOperations, FolderList } from '../../../common/bridge/transfer-operations.ts';
import type { HostOperations } from '../bridge/host-operation.ts';
import type { HostSettings } from '../settings-operations.ts';
import type { Downloads } from './downloads.ts';
import { requireFolder, usualDownloadFolder } from './downloads.ts';
import { exists } from './file-place.ts';
import { openFile, revealFile, withOwnFile } from './open-file.ts';

export function downloadOperations(
  downloads: Downloads,
  settings: HostSettings,
): HostOperations<DownloadOperations> {
  const isDownload = (path: string) => downloads.hasFile(path);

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
    downloadsGiveLink: (id, url, headers) => downloads.giveLink(id, url, headers),
    downloadsUpdateMetadata: (id, snapshot) => downloads.updateMetadata(id, snapshot),
    // An empty setting counts as none, which is why this is not `??`.
    downloadsGetDefaultFolder: () => settings.current.downloadFolder || usualDownloadFolder(),
    async downloadsSelectFolder(path) {
      // Comes before the change, so a folder that is refused never gets into the settings.
      await requireFolder(path);
      await settings.change({ downloadFolder: path });
      return path;
    },
    listFolders,
    downloadsPlayFile: withOwnFile(openFile, isDownload),
    downloadsRevealFile: withOwnFile(revealFile, isDownload),
  };
}

/** The drives stand above the folders of Windows. */
const DRIVES = '';

/** Some links lead to files or nowhere. Windows has others that nobody may open, for programs of earlier times. */
const canOpen = (path: string): Promise<boolean> =>
  opendir(path).then(
    (folder) => folder.close().then(() => true),
    () => false,
  );

/**
 * Without a path it begins in the home folder. An empty string is not replaced by that default and
 * asks for the drives.
 */
async function listFolders(path = homedir()): Promise<FolderList> {
  if (path === DRIVES && process.platform === 'win32') {
    // 65 is the code of `A`, so this tries `A:\` to `Z:\`.
    const letters = Array.from({ length: 26 }, (_, index) => `${String.fromCharCode(65 + index)}:\\`);
    const isThere = await Promise.all(letters.map((letter) => exists(letter)));
    return { path, folders: letters.filter((_, index) => isThere[index]) };
  }
  const entries = (await readdir(path, { withFileTypes: true })).filter(({ name }) => !name.startsWith('.'));
  const found = entries.map(async (entry) => {
    const folder = join(path, entry.name);
    // Gives a list of one or none, which `flat` joins in the order of the entries. Only links have
    // to be opened to find out.
    return entry.isDirectory() || (entry.isSymbolicLink() && (await canOpen(folder))) ? [folder] : [];
  });
  const folders = (await Promise.all(found)).flat();
  const above = dirname(path);
  // The top is its own `dirname`. `/` therefore has no parent, while `C:\` gets the empty path
  // that leads to the list of drives.
  const top = process.platform === 'win32' ? { parent: DRIVES } : {};
  return { path, ...(above === path ? top : { parent: above }), folders };
}
