import { statfsSync } from 'node:fs';
import { hostText } from '../../common/text/host-texts.ts';
import type { Database } from '../database/database.ts';

/** Also what the database needs to remove the rows of a guide again. */
const LEFT_FREE = 2 ** 26;

/**
 * Throws when the disk is nearly full: a guide isn't worth that nothing else can be saved. Room within the
 * database counts too, as a guide is stored there first.
 */
export function requireRoom(folder: string, database: Database): void {
  const { bavail, bsize } = statfsSync(folder);
  const { bytes = 0 } =
    database.first<{ bytes: number }>`
      SELECT freelist_count * page_size AS bytes FROM pragma_freelist_count, pragma_page_size` ?? {};
  if (bavail * bsize + bytes < LEFT_FREE)
    throw new Error(hostText('There is not enough room on the disk for this guide'));
}
