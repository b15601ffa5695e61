import type { ParentalLockMap, PlaylistLocks } from '~common/bridge/bridge-records';
import type { StalkerCategoryType } from '~common/content-place';
import type { CategoryType } from '~common/portals/xtream-records';
import { toTrimmedString } from '~common/text/loose-values';

/** One of the lists of locked categories that a source has. */
export interface LockList<Id extends string | number> {
  read(locks: PlaylistLocks): readonly Id[] | undefined;
  replace(locks: PlaylistLocks, ids: Id[]): PlaylistLocks;
  /** The id as the list holds it; null for what can't be locked. */
  toId(value: unknown): Id | null;
}

/** Ids to withhold, or all there are. */
export interface WithheldIds {
  has(id: string | number): boolean;
  readonly size: number;
}

/** Everything counts as locked, also what has no category. */
export const WITHHOLD_ALL: WithheldIds = Object.freeze({ has: () => true, size: 1 });

export const NO_LOCKS: ParentalLockMap = Object.freeze({ version: 1, playlists: {} });

const CATEGORY_TYPES: readonly CategoryType[] = ['live', 'movies', 'series'];
const STALKER_CATEGORY_TYPES: readonly StalkerCategoryType[] = ['itv', 'vod', 'series', 'radio'];

/** Group titles exactly as the channels have them. Channels without a group are in the group "". */
export const m3uGroups: LockList<string> = {
  read: (locks) => locks.m3u,
  replace: (locks, m3u) => ({ ...locks, m3u }),
  toId: (value) => (typeof value === 'string' ? value : null),
};

export function xtreamCategories(type: CategoryType): LockList<number> {
  return {
    read: (locks) => locks.xtream?.[type],
    replace: (locks, ids) => ({ ...locks, xtream: { ...locks.xtream, [type]: ids } }),
    toId: (value) => {
      const id = Number(toTrimmedString(value) || Number.NaN);
      return Number.isFinite(id) ? id : null;
    },
  };
}

export function stalkerCategories(type: StalkerCategoryType): LockList<string> {
  return {
    read: (locks) => locks.stalker?.[type],
    replace: (locks, ids) => ({ ...locks, stalker: { ...locks.stalker, [type]: ids } }),
    // The star stands for the list of all.
    toId: (value) => [toTrimmedString(value)].find((id) => id !== '' && id !== '*') ?? null,
  };
}

/** The type under which the categories of a section are locked. */
export function xtreamLockCategoryType(section: string | null | undefined): CategoryType | null {
  return CATEGORY_TYPES.find((type) => type === (section === 'vod' ? 'movies' : section)) ?? null;
}

export function stalkerLockCategoryType(section: string | null | undefined): StalkerCategoryType | null {
  return STALKER_CATEGORY_TYPES.find((type) => type === section) ?? null;
}

export function lockedIdsOf<Id extends string | number>(
  map: ParentalLockMap,
  playlistId: string,
  list: LockList<Id>,
): readonly Id[] {
  return list.read(map.playlists[playlistId] ?? {}) ?? [];
}

/** The map with the new list, or null when that takes a lock away and `mayUnlock` is false. */
export function editLockMap<Id extends string | number>(
  map: ParentalLockMap,
  playlistId: string,
  list: LockList<Id>,
  update: (current: readonly Id[]) => readonly unknown[],
  mayUnlock: boolean,
): ParentalLockMap | null {
  const current = lockedIdsOf(map, playlistId, list);
  const ids = new Set(
    update(current)
      .map((value) => list.toId(value))
      .filter((id) => id !== null),
  );
  if (!mayUnlock && current.some((id) => !ids.has(id))) return null;
  const locks = list.replace(map.playlists[playlistId] ?? {}, [...ids]);
  if (!hasLocks(locks)) return withoutPlaylist(map, playlistId);
  return { version: 1, playlists: { ...map.playlists, [playlistId]: locks } };
}

export function withoutPlaylist(map: ParentalLockMap, playlistId: string): ParentalLockMap {
  const { [playlistId]: _removed, ...playlists } = map.playlists;
  return { version: 1, playlists };
}

/** Nothing stored means no locks. Null for anything that is no map: what it locked is not known then. */
export function readLockMap(value: unknown): ParentalLockMap | null {
  if (value === undefined) return NO_LOCKS;
  if (!isRecord(value) || value['version'] !== 1 || !isRecord(value['playlists'])) return null;
  return Object.values(value['playlists']).every(isPlaylistLocks)
    ? (value as unknown as ParentalLockMap)
    : null;
}

/** Whether a newer version of the program wrote this map. */
export function isNewerLockMap(value: unknown): boolean {
  return isRecord(value) && Number(value['version']) > 1;
}

/** Whether anything of the source is locked. */
export function hasLocks({ m3u, xtream = {}, stalker = {} }: PlaylistLocks): boolean {
  return [m3u, ...Object.values(xtream), ...Object.values(stalker)].some((ids) => !!ids?.length);
}

function isPlaylistLocks(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const { m3u, xtream = {}, stalker = {} } = value;
  return (
    isListOf('string', m3u) &&
    isRecord(xtream) &&
    Object.values(xtream).every((ids) => isListOf('number', ids)) &&
    isRecord(stalker) &&
    Object.values(stalker).every((ids) => isListOf('string', ids))
  );
}

function isListOf(type: 'string' | 'number', value: unknown): boolean {
  return value === undefined || (Array.isArray(value) && value.every((entry) => typeof entry === type));
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
