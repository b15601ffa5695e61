/*
 * Lists a real temporary folder and checks which of its directories, files and links are offered.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { FolderList } from '../../../common/bridge/transfer-operations.ts';
import type { HostSettings } from '../settings-operations.ts';
import { downloadOperations } from './download-operations.ts';
import type { Downloads } from './downloads.ts';

it('offers the folders that can be opened, also where a link leads to one', async () => {
  const path = mkdtempSync(join(tmpdir(), 'tivox-folders-'));
  onTestFinished(() => rmSync(path, { recursive: true }));
  for (const name of ['Films 10', 'Films 9', '.hidden']) mkdirSync(join(path, name));
  writeFileSync(join(path, 'film.mkv'), '');
  // One link each to a folder, a file and nothing; only the first may be offered.
  const links = { 'To films': 'Films 9', 'To a film': 'film.mkv', 'To nowhere': 'gone' };
  for (const [name, target] of Object.entries(links)) {
    // Windows lets any user make a junction, and other systems ignore the type.
    symlinkSync(join(path, target), join(path, name), 'junction');
  }

  // `listFolders` uses neither downloads nor settings, so empty objects will do.
  const { listFolders } = downloadOperations({} as Downloads, {} as HostSettings);
  const { folders } = (await listFolders(path)) as FolderList;
  // Sorted, because the order in which a folder is read is not fixed.
  expect(folders.map((folder) => basename(folder)).sort()).toEqual(['Films 10', 'Films 9', 'To films']);
});
