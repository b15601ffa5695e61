import { createSerialQueue, type SerialQueue } from '~/core/async/request-order';

// No Angular here: pages and workers share this file.

const AUTHORITY = 'tivox:playlist-authority';

export type PlaylistEditLock =
  | {
      status: 'acquired';
      release: () => void;
      /** Resolves when another window may edit the source. */
      released: Promise<void>;
    }
  /** Another window, or another part of this one, edits or writes the source. */
  | { status: 'busy' };

/**
 * Keeps windows, tabs and workers from writing the same source at once. Within a page the work on a source runs in
 * the order of the calls. Against others it holds two locks: a shared one, which deleting all sources takes alone,
 * and the source's own.
 *
 * Over plain http browsers have no locks between windows; then only the order within the page is kept.
 */
export class PlaylistWriteLocks {
  private readonly queues = new Map<string, SerialQueue>();
  /** Sources that this page holds for an edit. Its own writes to them would wait for it for ever. */
  private readonly edited = new Set<string>();

  constructor(private readonly locks: LockManager | undefined = navigator.locks) {}

  write<T>(id: string, work: () => Promise<T>): Promise<T> {
    return this.enqueue(id, () => {
      if (!this.locks || this.edited.has(id)) return work();
      return this.hold(AUTHORITY, 'shared', () => this.hold(lockOf(id), 'exclusive', work));
    });
  }

  /** Runs when the writes asked for so far have ended. */
  read<T>(id: string, work: () => Promise<T>): Promise<T> {
    return this.enqueue(id, work);
  }

  /** For work on all sources at once. */
  writeAll<T>(work: () => Promise<T>): Promise<T> {
    return this.hold(AUTHORITY, 'exclusive', work);
  }

  /** Reserves a source for an edit that takes longer than a write. This page's own writes to it go on. */
  tryEdit(id: string): Promise<PlaylistEditLock> {
    return this.enqueue(id, async () => {
      if (this.edited.has(id)) return { status: 'busy' };

      let released = Promise.resolve();
      const release = await new Promise<(() => void) | void>((resolve, reject) => {
        const edit = (): Promise<void> => this.edit(id, resolve);
        released = this.hold(AUTHORITY, 'shared', async () =>
          this.locks
            ? this.locks.request(lockOf(id), { ifAvailable: true }, (lock) => (lock ? edit() : resolve()))
            : edit(),
        );
        released.catch(reject);
      });
      return release ? { status: 'acquired', release, released } : { status: 'busy' };
    });
  }

  /** Lasts until it is released and the writes that counted on it have ended. */
  private edit(id: string, begin: (release: () => void) => void): Promise<void> {
    this.edited.add(id);
    return new Promise((end) => {
      let isReleased = false;
      begin(() => {
        if (isReleased) return;
        isReleased = true;
        void this.enqueue(id, () => {
          this.edited.delete(id);
          end();
        });
      });
    });
  }

  private enqueue<T>(id: string, work: () => T | Promise<T>): Promise<T> {
    let queue = this.queues.get(id);
    if (!queue) this.queues.set(id, (queue = createSerialQueue()));
    return queue(work);
  }

  private async hold<T>(name: string, mode: LockMode, work: () => Promise<T>): Promise<T> {
    return this.locks ? await this.locks.request(name, { mode }, work) : await work();
  }
}

/** The locks of this page. */
export const PLAYLIST_WRITE_LOCKS = new PlaylistWriteLocks();

/** Reserves a portal for an edit, in this and all other windows, when it is free at once. */
export function tryAcquireStalkerPlaylistEditLock(id: string): Promise<PlaylistEditLock> {
  return PLAYLIST_WRITE_LOCKS.tryEdit(id);
}

/** Why a portal can't be edited now: another window is at it, or the record has changed. */
export type EditObstacle = 'elsewhere' | 'outdated';

export class EditRefusedError extends Error {
  constructor(
    readonly obstacle: EditObstacle,
    message: string,
  ) {
    super(message);
  }
}

/** As `tryAcquireStalkerPlaylistEditLock`; gives the function that ends the reservation, or rejects. */
export async function acquireStalkerPlaylistEditLock(id: string): Promise<() => void> {
  const lock = await tryAcquireStalkerPlaylistEditLock(id);
  if (lock.status === 'acquired') return lock.release;
  throw new EditRefusedError('elsewhere', 'Stalker playlist edit already in progress');
}

function lockOf(id: string): string {
  return `${AUTHORITY}:${id}`;
}
