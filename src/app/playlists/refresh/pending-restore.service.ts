import { Injectable } from '@angular/core';
import { createSerialQueue, type SerialQueue } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { removeLocal, writeLocalText } from '~/core/storage/local-storage';
import type { XtreamRestoreState } from '../xtream/xtream-data-source';

/** Parked data as it was read, to tell later whether it is still the same. */
export interface PendingRestoreSnapshot {
  playlistId: string;
  /** The stored text. */
  revision: string;
  state: XtreamRestoreState;
}

/**
 * Keeps what the user made of an Xtream catalogue (favourites, history, positions) while the catalogue is deleted and
 * loaded anew, also over the end of the program.
 */
@Injectable({ providedIn: 'root' })
export class PendingRestoreService {
  private readonly logger = createLogger('PendingRestoreService');
  private readonly queues = new Map<string, SerialQueue>();
  /** What the browser refused to store. */
  private readonly unstored = new Map<string, string>();
  /** The revision of each source that was last put back. */
  private readonly consumed = new Map<string, string>();

  /** Stores the data; what was parked before is replaced. */
  park(playlistId: string, state: XtreamRestoreState): void {
    if (Object.values(state).every((list) => !list?.length)) return;
    const text = JSON.stringify(state);
    if (writeLocalText(keyOf(playlistId), text)) {
      this.unstored.delete(playlistId);
    } else {
      this.logger.error('User data of a refreshed source is kept until the page is closed only');
      this.unstored.set(playlistId, text);
    }
  }

  /** Null also when the data cannot be read. */
  get(playlistId: string): XtreamRestoreState | null {
    try {
      return this.getOrThrow(playlistId);
    } catch {
      return null;
    }
  }

  /** Throws when the browser refuses access, so that nobody takes parked data for absent. */
  getOrThrow(playlistId: string): XtreamRestoreState | null {
    return this.getSnapshotOrThrow(playlistId)?.state ?? null;
  }

  getSnapshotOrThrow(playlistId: string): PendingRestoreSnapshot | null {
    const revision = this.read(playlistId);
    const state = revision === null ? null : parseRestoreState(revision);
    return revision !== null && state ? { playlistId, revision, state } : null;
  }

  /**
   * Puts the data back with the given action, then forgets it, one call after the other.
   *
   * `consumed`: done, or done before for the same data. `superseded`: there are other data by now, or none.
   * `consume-failed`: the data are still parked. Rejects when the action does; the data stay then.
   */
  async applyAndConsume(
    playlistId: string,
    snapshot: PendingRestoreSnapshot,
    action: (state: XtreamRestoreState) => Promise<unknown>,
  ): Promise<'consumed' | 'superseded' | 'consume-failed'> {
    const { revision, state } = snapshot;
    if (snapshot.playlistId !== playlistId) return 'consume-failed';
    let queue = this.queues.get(playlistId);
    if (!queue) this.queues.set(playlistId, (queue = createSerialQueue()));
    return queue(async () => {
      if (this.read(playlistId) !== revision) {
        return this.consumed.get(playlistId) === revision ? 'consumed' : 'superseded';
      }
      await action(state);
      if (this.read(playlistId) !== revision) return 'superseded';
      this.discard(playlistId);
      if (this.read(playlistId) !== null) return 'consume-failed';
      this.consumed.set(playlistId, revision);
      return 'consumed';
    });
  }

  discard(playlistId: string): void {
    this.unstored.delete(playlistId);
    removeLocal(keyOf(playlistId));
  }

  private read(playlistId: string): string | null {
    return this.unstored.get(playlistId) ?? localStorage.getItem(keyOf(playlistId));
  }
}

/**
 * Adds the data of a second refresh to those that still wait from the first. The catalogue in between may have known
 * only some of them.
 */
export function joinRestoreStates(parked: XtreamRestoreState, next: XtreamRestoreState): XtreamRestoreState {
  const itemKey = (item: { contentType: string; xtreamId: number }): string =>
    `${item.contentType}:${item.xtreamId}`;
  return {
    hiddenCategories: join(
      parked.hiddenCategories,
      next.hiddenCategories,
      ({ categoryType, xtreamId }) => `${categoryType}:${xtreamId}`,
    ),
    favorites: join(parked.favorites, next.favorites, itemKey),
    recentlyViewed: join(parked.recentlyViewed, next.recentlyViewed, itemKey),
    playbackPositions: join(
      parked.playbackPositions,
      next.playbackPositions,
      ({ contentType, contentXtreamId }) => `${contentType}:${contentXtreamId}`,
      (old, { updatedAt = '' }) => (old.updatedAt ?? '') > updatedAt,
    ),
    sourcePins: join(parked.sourcePins ?? [], next.sourcePins ?? [], ({ matchKey }) => matchKey),
  };
}

/** The new entries, then the old ones that are not among them. */
function join<Entry>(
  parked: Entry[],
  next: Entry[],
  keyOfEntry: (entry: Entry) => string,
  isOldBetter: (old: Entry, entry: Entry) => boolean = () => false,
): Entry[] {
  const rest = new Map(parked.map((entry) => [keyOfEntry(entry), entry]));
  const joined = next.map((entry) => {
    const key = keyOfEntry(entry);
    const old = rest.get(key);
    rest.delete(key);
    return old && isOldBetter(old, entry) ? old : entry;
  });
  return [...joined, ...rest.values()];
}

function parseRestoreState(text: string): XtreamRestoreState | null {
  try {
    const stored: Partial<XtreamRestoreState> | null = JSON.parse(text);
    if (typeof stored !== 'object' || !stored) return null;
    const { hiddenCategories, favorites, recentlyViewed, playbackPositions, sourcePins } = stored;
    return {
      hiddenCategories: listOr(hiddenCategories),
      favorites: listOr(favorites),
      recentlyViewed: listOr(recentlyViewed),
      playbackPositions: listOr(playbackPositions),
      ...(Array.isArray(sourcePins) && { sourcePins }),
    };
  } catch {
    return null;
  }
}

function listOr<Entry>(list: Entry[] | undefined): Entry[] {
  return Array.isArray(list) ? list : [];
}

function keyOf(playlistId: string): string {
  return `xtream-restore-${playlistId}`;
}
