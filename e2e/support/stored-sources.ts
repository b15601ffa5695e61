/*
 * Writes sources straight into the browser's IndexedDB and reads them back, so that a test need
 * not fill in the form for them. `openWithSources` loads the program twice: once to have its
 * origin and its database, and again so that it starts with the new records.
 */
import type { Page } from '@playwright/test';
import type { PlaylistMeta } from '../../common/playlists/playlist.ts';

export const EXAMPLE_SOURCES: PlaylistMeta[] = [
  { _id: 'home', title: 'Home TV', serverUrl: 'http://127.0.0.1:9', username: 'a', password: 'b' },
  { _id: 'public', title: 'Public channels', url: 'http://127.0.0.1:9/list.m3u', count: 1912 },
  {
    _id: 'box',
    title: 'Living room box',
    portalUrl: 'http://127.0.0.1:9/c',
    macAddress: '00:1A:79:00:00:01',
  },
];

/** Opens the program with these sources in the browser's storage, as if they had been added before. */
export async function openWithSources(
  page: Page,
  path = '/workspace/sources',
  sources = EXAMPLE_SOURCES,
): Promise<void> {
  await page.goto('/');
  // The database has to exist before it is opened below. Opening a missing one would create it
  // without stores, and the transaction on `playlists` would throw.
  await page.locator('app-workspace-shell').waitFor();
  await page.evaluate(async (records) => {
    const opening = indexedDB.open('tivox');
    await new Promise((opened) => (opening.onsuccess = opened));
    const writing = opening.result.transaction('playlists', 'readwrite');
    // One transaction for the records: they are stored together or not at all.
    for (const record of records) writing.objectStore('playlists').put(record);
    await new Promise((written) => (writing.oncomplete = written));
    opening.result.close();
  }, sources);
  // IndexedDB does not tell a running page of new records, hence the second load.
  await page.goto(path);
  await page.locator('app-workspace-shell').waitFor();
}

/** What the browser has stored. Pages show a choice before that. */
export function readSources(page: Page): Promise<PlaylistMeta[]> {
  // The records come in the order of their keys, not in that of their adding. Without sources the
  // list is empty.
  return page.evaluate(async () => {
    const opening = indexedDB.open('tivox');
    await new Promise((opened) => (opening.onsuccess = opened));
    const reading = opening.result.transaction('playlists').objectStore('playlists').getAll();
    await new Promise((read) => (reading.onsuccess = read));
    opening.result.close();
    return reading.result as PlaylistMeta[];
  });
}
