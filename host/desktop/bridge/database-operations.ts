import { hostOperations, libraryOperations } from '../../database/library-operations.ts';
import type { DatabaseThread } from '../../database/operations.ts';

/** All that the database's threads run, for pages and for the host itself. */
export const databaseOperations = {
  read: { ...libraryOperations.read, ...hostOperations.read },
  catalogue: libraryOperations.catalogue,
  write: { ...libraryOperations.write, ...hostOperations.write },
} satisfies Record<DatabaseThread, object>;
