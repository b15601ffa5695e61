import type { IDBPObjectStore, StoreNames } from 'idb';
import type { ParsedM3uPlaylist } from '~common/playlists/playlist';
import type { BrowserStores } from '~/core/storage/browser-database';

// No Angular here: pages and workers share this file.

/** Small enough to read one while a page draws its next picture, also on a television. */
const CHANNELS_PER_PART = 2500;

type ContentStore<Mode extends IDBTransactionMode> = IDBPObjectStore<
  BrowserStores,
  StoreNames<BrowserStores>[],
  'playlist-content',
  Mode
>;

/** All parts of a list, for reading and deleting. */
export function contentKeys(playlistId: string): IDBKeyRange {
  return IDBKeyRange.bound([playlistId], [playlistId, []]);
}

/** Goes through the parts one by one, so that a page can do other things in between. */
export async function readContentParts<Result>(
  store: ContentStore<IDBTransactionMode>,
  playlistId: string,
  read: (part: ParsedM3uPlaylist, index: number) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  for (const key of await store.getAllKeys(contentKeys(playlistId))) {
    const part = await store.get(key);
    if (part) results.push(read(part, results.length));
  }
  return results;
}

export async function readContent(
  store: ContentStore<IDBTransactionMode>,
  playlistId: string,
): Promise<ParsedM3uPlaylist | undefined> {
  const parts = await readContentParts(store, playlistId, (part) => part);
  return parts.length === 0 ? undefined : { ...parts[0], items: parts.flatMap(({ items }) => items) };
}

/** Replaces what is stored of the list. */
export async function writeContent(
  store: ContentStore<'readwrite'>,
  playlistId: string,
  { header, items }: ParsedM3uPlaylist,
): Promise<void> {
  await store.delete(contentKeys(playlistId));
  for (let part = 0; part * CHANNELS_PER_PART < items.length; part++) {
    const start = part * CHANNELS_PER_PART;
    await store.put({ header, items: items.slice(start, start + CHANNELS_PER_PART) }, [playlistId, part]);
  }
}
