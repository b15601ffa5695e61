/*
 * Merges the operation tables of the catalogue, library and source modules into groups keyed by
 * the thread that answers: `read`, `catalogue` and `write`. The tables are joined by spreading, so
 * of two operations with the same name in one group only the later would remain. The groups for
 * pages are compared with `LibraryOperations` by type alone, at no cost at run time, while the
 * host's own operations stand in a separate object.
 */
import type { LibraryOperations } from '../../common/bridge/library-operations.ts';
import { categoryOperations } from './catalogue/categories.ts';
import { catalogueImportOperations } from './catalogue/content-import.ts';
import { contentOperations } from './catalogue/content.ts';
import { searchOperations } from './catalogue/search.ts';
import { titleColumnOperations } from './catalogue/title-columns.ts';
import { titleOperations } from './catalogue/titles.ts';
import { collectionOperations } from './library/collections.ts';
import { keptValueOperations, settingsCopyOperations } from './library/kept-values.ts';
import { parentalLockOperations } from './library/parental-locks.ts';
import { startOperations } from './start-operations.ts';
import { positionOperations } from './library/positions.ts';
import { transferOperations } from './library/transfers.ts';
import { sourcePinOperations } from './library/source-pins.ts';
import { m3uOperations, sourceOperations } from './sources/source-records.ts';

const read = {
  ...sourceOperations.read,
  ...categoryOperations.read,
  ...contentOperations.read,
  ...searchOperations.read,
  ...titleOperations.read,
  ...collectionOperations.read,
  ...sourcePinOperations.read,
  ...keptValueOperations.read,
  ...positionOperations.read,
};
const catalogue = {
  ...sourceOperations.catalogue,
  ...contentOperations.catalogue,
};
const write = {
  ...sourceOperations.write,
  ...categoryOperations.write,
  ...contentOperations.write,
  ...collectionOperations.write,
  ...sourcePinOperations.write,
  ...keptValueOperations.write,
  ...positionOperations.write,
  ...parentalLockOperations.write,
};

/** What pages can ask of the library, under the thread that answers. */
export const libraryOperations = { read, catalogue, write };

/**
 * Comes to `never` once each name of the interface stands in at least one group. With
 * `dbIsFavorite` absent from all three, the constant below would have the type `'dbIsFavorite'`,
 * which `true` does not fit. A name that is in a group but not in the interface goes unnoticed
 * here.
 */
type Missing = Exclude<
  keyof LibraryOperations,
  keyof typeof read | keyof typeof catalogue | keyof typeof write
>;
/** When this does not compile, the message names the operation that is missing. */
const _nothingMissing: [Missing] extends [never] ? true : Missing = true;

/**
 * `Missing` does not look at these groups, so a table left out here is not reported by the check
 * above.
 */
export const hostOperations = {
  read: { ...settingsCopyOperations.read, ...transferOperations.read },
  write: {
    ...startOperations.write,
    ...m3uOperations.write,
    ...catalogueImportOperations.write,
    ...titleColumnOperations.write,
    ...settingsCopyOperations.write,
    ...transferOperations.write,
  },
};
