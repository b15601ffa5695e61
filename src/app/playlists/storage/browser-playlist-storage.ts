/*
 * Keeps playlists in IndexedDB, with the records in `playlists` and their channels in parts in
 * `playlist-content`. Reads, edits and deletions run on the page, each inside one transaction, so
 * a record and its channels are seen or removed together. M3U intake and refresh go through
 * `runInWorker`, which posts one request to a fresh worker and turns its one answer into a result
 * or a thrown error. The worker stores what it reads itself, so the page gets back only records.
 */
import { inject, Injectable } from '@angular/core';
import { matchFavoriteChannels } from '~common/playlists/favorite-channels';
import type { Playlist, PlaylistMeta } from '~common/playlists/playlist';
import { buildM3uText } from '~common/playlists/write-m3u';
import { getBackendUrl } from '~/core/environment';
import { BROWSER_DATABASE } from '~/core/storage/browser-database.token';
import { playlistChanges } from '../records/playlist-patch';
import { contentKeys, readContent, readContentParts } from './playlist-content';
import {
  type FavoriteChannel,
  type NewM3uSource,
  type PlaylistReadOptions,
  type PlaylistRefresh,
  PlaylistStorage,
} from './playlist-storage';
import { type IntakeAnswer, type IntakeRequest, toError } from './worker-answer';

/**
 * Records in the browser's database, each change in one transaction. The channels lie apart from the rest, so that
 * small changes stay small; only a worker writes them.
 */
@Injectable({ providedIn: 'root' })
export class BrowserPlaylistStorage extends PlaylistStorage {
  private readonly database = inject(BROWSER_DATABASE);

  async list(): Promise<PlaylistMeta[]> {
    const playlists = await this.database.read(['playlists'], ({ store }) => store.getAll());
    // A record without `importDate` counts as an empty string and so comes first. The dates are
    // compared as text, and equal ones keep the order in which the database gave them.
    const addedAt = ({ importDate = '' }: PlaylistMeta): string => importDate;
    return playlists.sort((a, b) => (addedAt(a) < addedAt(b) ? -1 : addedAt(a) > addedAt(b) ? 1 : 0));
  }

  read(id: string, { raw = true }: PlaylistReadOptions = {}): Promise<Playlist | undefined> {
    return this.database.read(['playlists', 'playlist-content'], async (stores) => {
      const playlist = await stores.objectStore('playlists').get(id);
      // The channels are looked up only for a record that exists. A record without stored channels
      // comes back as it is, without a `playlist` field.
      const content = playlist && (await readContent(stores.objectStore('playlist-content'), id, { raw }));
      return content ? { ...playlist, playlist: content } : playlist;
    });
  }

  favoriteChannels(id: string): Promise<FavoriteChannel[]> {
    return this.database.read(['playlists', 'playlist-content'], async (stores) => {
      const favorites = (await stores.objectStore('playlists').get(id))?.favorites ?? [];
      if (favorites.length === 0) return [];
      // Matching goes part by part, without the raw lines. The flattened matches follow the order
      // of the parts.
      const matches = await readContentParts(stores.objectStore('playlist-content'), id, ({ items }) =>
        matchFavoriteChannels(favorites, items),
      );
      return matches.flat();
    });
  }

  exportM3u(id: string): Promise<Blob[]> {
    // Each stored part becomes a Blob of its own, and only part 0 writes the header, which would
    // otherwise turn up again in the middle of the file. With 6000 channels in parts of 2500 this
    // gives three Blobs, of 2500, 2500 and 1000 channels.
    return this.database.read(['playlist-content'], (stores) =>
      readContentParts(
        stores.objectStore('playlist-content'),
        id,
        ({ header, items }, index) => new Blob([buildM3uText(index === 0 ? { header, items } : { items })]),
        { raw: true },
      ),
    );
  }

  async add(source: PlaylistMeta): Promise<void> {
    await this.database.change(['playlists'], async ({ store }) => {
      await store.put(source);
    });
    askToKeepData();
  }

  /**
   * Reading and writing share one transaction, so no other write can come between them.
   * `transform` therefore has to answer synchronously.
   */
  change(id: string, transform: (stored: PlaylistMeta) => PlaylistMeta | null): Promise<PlaylistMeta | null> {
    return this.database.change(['playlists'], async ({ store }) => {
      const stored = await store.get(id);
      const changed = stored ? transform(stored) : null;
      // The whole record is put back, but only if something differs. The caller gets `changed`
      // either way.
      if (stored && changed && playlistChanges(stored, changed)) await store.put(changed);
      return changed;
    });
  }

  delete(id: string): Promise<void> {
    return this.database.change(['playlists', 'playlist-content'], async (stores) => {
      await stores.objectStore('playlists').delete(id);
      // The key range takes in the channel parts as well as their raw lines, which lie under
      // longer keys.
      await stores.objectStore('playlist-content').delete(contentKeys(id));
    });
  }

  deleteAll(): Promise<void> {
    return this.database.change(['playlists', 'playlist-content'], async (stores) => {
      await stores.objectStore('playlists').clear();
      await stores.objectStore('playlist-content').clear();
    });
  }

  async importM3u(source: NewM3uSource): Promise<PlaylistMeta> {
    const playlist = await runInWorker<PlaylistMeta>({ add: source });
    // Reached only after the worker has stored the list; a failed import throws before it.
    askToKeepData();
    return playlist;
  }

  refreshM3u(playlists: PlaylistMeta[]): Promise<PlaylistRefresh> {
    return runInWorker({ refresh: playlists });
  }
}

/** A browser that runs out of space removes the data of pages that never asked. Plain http has no such question. */
function askToKeepData(): void {
  // Where `storage` or `persist` is absent, the optional chain skips `catch` too. Nobody waits for
  // the answer, and a rejection is swallowed.
  navigator.storage?.persist?.().catch(() => false);
}

/** Each request has a worker of its own, which gives its memory back at the end. */
async function runInWorker<Result>(
  request: { add: NewM3uSource } | { refresh: PlaylistMeta[] },
): Promise<Result> {
  // The URL is written out inside the `Worker` call because bundlers look for this form to find
  // and build the worker script.
  const worker = new Worker(new URL('./playlist-import.worker', import.meta.url), { type: 'module' });
  try {
    const answer = await new Promise<IntakeAnswer<Result>>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      // Without a message the browser could not get its script, as after an update of the host.
      worker.onerror = ({ message }) =>
        reject(
          message
            ? new Error(message)
            : Object.assign(new Error('The playlist worker is missing'), { code: 'part-missing' }),
        );
      // A worker resolves relative addresses against its own.
      const backendUrl = new URL(getBackendUrl(), document.baseURI).href;
      worker.postMessage({ ...request, backendUrl } satisfies IntakeRequest);
    });
    // Failures arrive as plain data, and `toError` makes an error with `status` and `code` of them
    // again.
    if ('failure' in answer) throw toError(answer.failure);
    return answer.result;
  } finally {
    // Runs after a result, a failure and a script error alike. The worker answers only when its
    // storing is done, so ending it here cuts nothing off.
    worker.terminate();
  }
}
