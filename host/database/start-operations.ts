import { deleteAllUnfinishedContent } from './catalogue/content-import.ts';
import type { HostDatabaseOperations } from './host-operations.ts';
import { readSettings, writeHostValue } from './library/kept-values.ts';
import type { OperationsByThread } from './operations.ts';

export const startOperations = {
  write: {
    /** The page that unlocked the last time is gone; until a new one has spoken, what the settings say counts. */
    prepareStart(database) {
      deleteAllUnfinishedContent(database);
      if (readSettings(database).parentalLockEnabled) writeHostValue(database, 'parentalLockActive', true);
    },
  },
} satisfies OperationsByThread<HostDatabaseOperations>;
