import { setImmediate } from 'node:timers/promises';
import type { Database } from '../database/database.ts';
import { NewGuide } from './new-guide.ts';
import type { GuideStats } from './new-guide.ts';
import { XmltvReader } from './xmltv-reader.ts';

/**
 * Reads a guide into the database, and lets it take the place of the source's earlier one when all of it is
 * there. Whatever ends the import before that, the earlier one stays.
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
    guide.write(() => reader.end());
    if (guide.stats.totalChannels === 0) throw new Error('The guide names no channels');
    while (guide.closePrograms()) {
      await setImmediate();
      throwIfCancelled();
    }
    guide.useFor(source, startedAt);
    return guide.stats;
  } finally {
    if (database.isInTransaction) database.execute('ROLLBACK');
  }
}
