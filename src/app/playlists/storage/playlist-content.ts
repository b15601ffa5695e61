import type { IDBPObjectStore, StoreNames } from 'idb';
import { fromColumns, toColumns } from '~common/playlists/channel-columns';
import type { ParsedM3uPlaylist } from '~common/playlists/playlist';
import type { BrowserStores } from '~/core/storage/browser-database';
import type { PlaylistReadOptions } from './playlist-storage';

// No Angular here: pages and workers share this file.

/** Small enough to read one while a page draws its next picture, also on a television. */
const CHANNELS_PER_PART = 2500;

type ContentStore<Mode extends IDBTransactionMode> = IDBPObjectStore<
  BrowserStores,
  StoreNames<BrowserStores>[],
  'playlist-content',
  Mode
>;

/** All that is stored of a list, for deleting. */
export function contentKeys(playlistId: string): IDBKeyRange {
  return IDBKeyRange.bound([playlistId], [playlistId, []]);
}

/**
 * Goes through the parts one by one, so that a page can do other things in between. The channels have their lines of
 * the file only when `raw` is asked for.
 */
export async function readContentParts<Result>(
  store: ContentStore<IDBTransactionMode>,
  playlistId: string,
  read: (part: ParsedM3uPlaylist, index: number) => Result,
  { raw = false }: PlaylistReadOptions = {},
): Promise<Result[]> {
  const count = await store.count(IDBKeyRange.bound([playlistId], [playlistId, Infinity]));
  const results: Result[] = [];
  let coming = store.get([playlistId, 0]);
  for (let index = 0; index < count; index++) {
    const part = await coming;
    // The browser fetches the next part while the page works on this one. A failure counts when its turn comes.
    coming = store.get([playlistId, index + 1]);
    coming.catch(() => undefined);
    if (!part || 'raw' in part) continue;
    const lines = raw ? await store.get([playlistId, 'raw', index]) : undefined;
    const rawOfChannels = lines && 'raw' in lines ? lines.raw : [];
    const items = 'items' in part ? part.items : fromColumns(part.columns, rawOfChannels);
    results.push(read({ header: part.header, items }, index));
  }
  return results;
}

export async function readContent(
  store: ContentStore<IDBTransactionMode>,
  playlistId: string,
  options?: PlaylistReadOptions,
): Promise<ParsedM3uPlaylist | undefined> {
  const parts = await readContentParts(store, playlistId, (part) => part, options);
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
    const channels = items.slice(part * CHANNELS_PER_PART, (part + 1) * CHANNELS_PER_PART);
    await store.put({ header, columns: toColumns(channels) }, [playlistId, part]);
    await store.put({ raw: channels.map(({ raw }) => raw) }, [playlistId, 'raw', part]);
  }
}
