import { PUSH_NAMES } from '../../../common/bridge/desktop-bridge.ts';
import type { DesktopOperations, LeftOut } from '../../../common/bridge/desktop-bridge.ts';
import type { GuideOperations } from '../../../common/bridge/guide-operations.ts';
import type { LibraryOperations } from '../../../common/bridge/library-operations.ts';
import type { EmbeddedMpvOperations } from '../../../common/bridge/player-operations.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import { libraryOperations } from '../../database/library-operations.ts';
import { guideOperations } from '../../epg/guide-operations.ts';
import { readArguments } from '../../threads/call-arguments.ts';
import { FinishedJson } from './host-operation.ts';
import type { HostOperations } from './host-operation.ts';

/** Made in the page: they let the user choose a file with one of these endings, and answer its path. */
export const FILE_PICKERS = {
  openEpgFileDialog: '.xml,.xmltv,.gz',
  selectEmbeddedMpvSubtitleFile: '.srt,.vtt,.ass,.ssa,.sub',
} satisfies { [Name in keyof (GuideOperations & EmbeddedMpvOperations)]?: string };

/** What the threads of the database answer. */
type Stored = Exclude<keyof LibraryOperations, 'dbDeleteAllPlaylists'> | keyof typeof guideOperations.read;

/** What the main thread answers itself. */
export type MainOperations = HostOperations<
  Omit<DesktopOperations, LeftOut | Stored | keyof typeof FILE_PICKERS>
>;

/** Who answers each operation. */
export interface OperationTable {
  operations: string[];
  pushes: typeof PUSH_NAMES;
  /** The arguments are a list in JSON. */
  call(operation: string, args: Uint8Array): unknown;
  /** The page was closed or loaded anew: what only it waits for ends. */
  pageGone(): void;
}

export function createOperationTable(
  main: MainOperations,
  database: DatabaseThreads,
  pageGone: () => void,
): OperationTable {
  const own = new Map(Object.entries(main)) as Map<string, (...args: unknown[]) => unknown>;
  const threads = [...Object.values(libraryOperations), ...Object.values(guideOperations)];
  const stored = new Set(threads.flatMap((thread) => Object.keys(thread)));
  return {
    operations: [...new Set([...own.keys(), ...stored])],
    pushes: PUSH_NAMES,
    pageGone,
    async call(operation, args) {
      const run = own.get(operation);
      if (run) return run(...readArguments(args));
      if (stored.has(operation)) return new FinishedJson(await database.call(operation, args));
      throw new Error(`There is no operation ${operation}`);
    },
  };
}
