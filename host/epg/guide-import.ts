import { setImmediate } from 'node:timers/promises';
import { hostText } from '../../common/text/host-texts.ts';
import type { Database } from '../database/database.ts';
import { NewGuide } from './new-guide.ts';
import type { GuideStats } from './new-guide.ts';
import { XmltvReader } from './xmltv-reader.ts';

export class IncompleteGuide extends Error {
  override readonly message = hostText('The guide is incomplete: it breaks off before its end');
}

/**
 * Reads a guide into the database, and lets it take the place of the source's earlier one when all of it is
 * there, or as much as that one still has. Whatever ends the import before that, the earlier one stays.
 */
export async function importGuide(
  database: Database,
  source: string,
  texts: AsyncIterable<string>,
  throwIfCancelled: () => void,
): Promise<GuideStats> {
  const startedAt = Date.now();
  const guide = new NewGuide(database);
  const reader = new XmltvReader(guide);
  try {
    for await (const text of texts) {
      throwIfCancelled();
      guide.write(() => reader.read(text));
      await setImmediate();
    }
    let isComplete = true;
    guide.write(() => (isComplete = reader.end()));
    if (guide.stats.totalChannels === 0) throw new Error(hostText('The guide names no channels'));
    while (guide.closePrograms()) {
      await setImmediate();
      throwIfCancelled();
    }
    if (!isComplete && !guide.replaces(source)) throw new IncompleteGuide();
    guide.useFor(source, startedAt);
    return isComplete ? guide.stats : { ...guide.stats, isCut: true };
  } finally {
    if (database.isInTransaction) database.execute('ROLLBACK');
  }
}
