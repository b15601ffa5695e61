/*
 * Writes the record of a PIN and a map of locked categories into IndexedDB of the open page, then
 * switches the lock on through storeSettings. Hashing and writing run inside the page, so both
 * values go in as arguments. The store "values" must exist already: opening the database here
 * creates none, and the transaction would throw.
 */
import type { Page } from '@playwright/test';
import type { ParentalLockMap } from '../../common/bridge/bridge-records.ts';
import { storeSettings } from './settings.ts';

/**
 * Switches the parental lock on with this PIN, as the settings do, and locks these categories. Takes effect when the page
 * is loaded.
 */
export async function storeParentalLock(
  page: Page,
  pin: string,
  playlists: ParentalLockMap['playlists'] = {},
): Promise<void> {
  const locks: ParentalLockMap = { version: 1, playlists };
  await page.evaluate(
    async ([text, map]) => {
      const toBase64 = (bytes: ArrayBuffer | Uint8Array): string =>
        btoa(String.fromCharCode(...new Uint8Array(bytes as ArrayBuffer)));
      const salt = crypto.getRandomValues(new Uint8Array(16));
      const key = await crypto.subtle.importKey('raw', new TextEncoder().encode(text), 'PBKDF2', false, [
        'deriveBits',
      ]);
      const options = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations: 1000 };
      const hash = await crypto.subtle.deriveBits(options, key, 256);
      // Salt and iterations stand beside the hash, as the same bits can't be derived without them.
      // 16 bytes of salt become 24 characters.
      const record = { version: 1, salt: toBase64(salt), iterations: 1000, hash: toBase64(hash) };

      const opening = indexedDB.open('tivox');
      await new Promise((opened) => (opening.onsuccess = opened));
      const writing = opening.result.transaction('values', 'readwrite');
      writing.objectStore('values').put(record, 'parental-lock-pin');
      writing.objectStore('values').put(map, 'parental-lock-map');
      await new Promise((written) => (writing.oncomplete = written));
      opening.result.close();
    },
    [pin, locks] as const,
  );
  await storeSettings(page, { parentalLockEnabled: true });
}
