import { type DBSchema, type IDBPDatabase, type IDBPTransaction, openDB, type StoreNames } from 'idb';
import type { ChannelColumns } from '~common/playlists/channel-columns';
import type { ParsedM3uPlaylist, PlaylistMeta } from '~common/playlists/playlist';

// No Angular here: pages and workers share this file.

export interface BrowserStores extends DBSchema {
  /** The records of the sources, keyed by their `_id`. */
  playlists: { key: string; value: PlaylistMeta };
  /**
   * The channels of M3U sources in parts, by the `_id` of their record and the number of the part. Their lines of the
   * file lie behind them. Lists that were stored by earlier versions have both in one.
   */
  'playlist-content': {
    key: [playlistId: string, part: number] | [playlistId: string, 'raw', part: number];
    value:
      | { header: ParsedM3uPlaylist['header']; columns: ChannelColumns }
      | { raw: string[] }
      | ParsedM3uPlaylist;
  };
  /** Single values such as the settings, by name. */
  values: { key: string; value: unknown };
}

/**
 * The name stays as it is once released. A new store, and any form of what is stored that earlier versions can't read,
 * needs a higher version: they would show nothing, and write over it.
 */
export const INDEXED_DB_CONFIG = {
  name: 'tivox',
  version: 2,
  stores: {
    playlists: { keyPath: '_id' },
    'playlist-content': {},
    values: {},
  } satisfies Record<StoreNames<BrowserStores>, IDBObjectStoreParameters>,
  /** How long to wait for another tab that keeps the database closed, in milliseconds. */
  openingPatienceMs: 10_000,
};

const FAILURE_TEXTS = {
  blocked: 'Another tab keeps the browser storage closed',
  outdated: 'The browser storage belongs to a newer version of the program',
  full: 'The browser storage is full',
  refused: 'The browser refuses access to its storage',
  damaged: 'The browser storage cannot be read or written',
};

export type StorageFailure = keyof typeof FAILURE_TEXTS;

export class BrowserStorageError extends Error {
  override readonly name = 'BrowserStorageError';
  /** As of other errors, whose copies out of a worker keep it. */
  readonly code: `storage-${StorageFailure}`;

  constructor(failure: StorageFailure, cause?: unknown) {
    super(FAILURE_TEXTS[failure], { cause });
    this.code = `storage-${failure}`;
  }
}

type StoreName = StoreNames<BrowserStores>;
type Stores = [StoreName, ...StoreName[]];
type Transaction<S extends Stores, Mode extends IDBTransactionMode> = IDBPTransaction<BrowserStores, S, Mode>;

/**
 * The browser's object database. It opens at the first use. What the browser refuses reaches the caller as a
 * `BrowserStorageError`.
 */
export class BrowserDatabase {
  private connection?: Promise<IDBPDatabase<BrowserStores>>;

  constructor(private readonly config = INDEXED_DB_CONFIG) {}

  read<S extends Stores, T>(
    stores: S,
    work: (transaction: Transaction<S, 'readonly'>) => Promise<T>,
  ): Promise<T> {
    return this.run(stores, 'readonly', work);
  }

  /**
   * Reads and writes in one transaction: all of it is stored when the promise resolves, nothing when it rejects.
   * The work may wait for the database only; anything else ends the transaction early.
   */
  change<S extends Stores, T>(
    stores: S,
    work: (transaction: Transaction<S, 'readwrite'>) => Promise<T>,
  ): Promise<T> {
    return this.run(stores, 'readwrite', work);
  }

  close(): void {
    const connection = this.connection;
    this.connection = undefined;
    connection?.then(
      (database) => database.close(),
      () => undefined,
    );
  }

  private async run<S extends Stores, Mode extends 'readonly' | 'readwrite', T>(
    stores: S,
    mode: Mode,
    work: (transaction: Transaction<S, Mode>) => Promise<T>,
  ): Promise<T> {
    let transaction: Transaction<S, Mode> | undefined;
    try {
      transaction = await this.begin(stores, mode);
      const result = await work(transaction);
      await transaction.done;
      return result;
    } catch (error) {
      const reason = transaction?.error ?? error;
      if (transaction) abort(transaction);
      throw toStorageError(reason);
    }
  }

  private async begin<S extends Stores, Mode extends 'readonly' | 'readwrite'>(
    stores: S,
    mode: Mode,
  ): Promise<Transaction<S, Mode>> {
    const begin = async (): Promise<Transaction<S, Mode>> => {
      const transaction = (await this.open()).transaction(stores, mode);
      // `run` waits for the end, but only after the work; a failure before that is not to count as unhandled.
      transaction.done.catch(() => undefined);
      return transaction;
    };
    try {
      return await begin();
    } catch (error) {
      // The browser may have closed the connection by itself, as phones do with sleeping pages.
      if (nameOf(error) !== 'InvalidStateError') throw error;
      this.close();
      return await begin();
    }
  }

  private open(): Promise<IDBPDatabase<BrowserStores>> {
    return (this.connection ??= this.connect());
  }

  private connect(): Promise<IDBPDatabase<BrowserStores>> {
    const { name, version, stores, openingPatienceMs } = this.config;
    const opened = openDB<BrowserStores>(name, version, {
      upgrade: (database) => {
        for (const store of Object.keys(stores) as StoreName[]) {
          if (!database.objectStoreNames.contains(store)) database.createObjectStore(store, stores[store]);
        }
      },
      // Another tab wants to change or delete the database: let it, and open again at the next use.
      blocking: () => this.close(),
      terminated: () => this.close(),
    });

    // An opening that waits for another tab cannot be called off, and a second one would only queue behind it.
    // So callers get an error after a while, and the connection serves the later ones when it comes after all.
    let timer: ReturnType<typeof setTimeout>;
    const impatience = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new BrowserStorageError('blocked')), openingPatienceMs);
    });
    const connection = Promise.race([opened, impatience]);
    opened
      .then(
        (database) => {
          if (this.connection === connection) this.connection = Promise.resolve(database);
          else database.close();
        },
        () => {
          if (this.connection === connection) this.connection = undefined;
        },
      )
      .finally(() => clearTimeout(timer));
    return connection;
  }
}

const FAILURES: Partial<Record<string, StorageFailure>> = {
  QuotaExceededError: 'full',
  VersionError: 'outdated',
  SecurityError: 'refused',
  NotAllowedError: 'refused',
  InvalidStateError: 'refused',
  // Browsers without the database, such as some private windows.
  ReferenceError: 'refused',
  AbortError: 'damaged',
  NotFoundError: 'damaged',
  NotReadableError: 'damaged',
  UnknownError: 'damaged',
};

/** Leaves errors of the caller's own work as they are. */
function toStorageError(error: unknown): unknown {
  const failure = FAILURES[nameOf(error)];
  return failure ? new BrowserStorageError(failure, error) : error;
}

function nameOf(error: unknown): string {
  return (error as Error | null | undefined)?.name ?? '';
}

function abort(transaction: { abort(): void }): void {
  try {
    transaction.abort();
  } catch {
    // It had ended already.
  }
}
