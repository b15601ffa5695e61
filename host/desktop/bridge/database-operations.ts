import { hostOperations, libraryOperations } from '../../database/library-operations.ts';
import type { DatabaseThread } from '../../database/operations.ts';
import { guideOperations } from '../../epg/guide-operations.ts';
import { guideSourceOperations } from '../../epg/guides-in-use.ts';

/** All that the database's threads run, for pages and for the host itself. */
export const databaseOperations = {
  read: {
    ...libraryOperations.read,
    ...guideOperations.read,
    ...hostOperations.read,
    ...guideSourceOperations.read,
  },
  catalogue: libraryOperations.catalogue,
  write: {
    ...libraryOperations.write,
    ...hostOperations.write,
    ...guideSourceOperations.write,
  },
} satisfies Record<DatabaseThread, object>;
