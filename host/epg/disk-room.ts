import { statfsSync } from 'node:fs';
import { dirname } from 'node:path';

/** Also what the database needs to remove the rows of a guide again. */
const LEFT_FREE = 2 ** 26;

/** Throws when the disk is nearly full: a guide isn't worth that nothing else can be saved. */
export function requireRoom(path: string): void {
  const { bavail, bsize } = statfsSync(dirname(path));
  if (bavail * bsize < LEFT_FREE) throw new Error('There is not enough room on the disk for this guide');
}
