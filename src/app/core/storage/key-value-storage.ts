import { inject, Injectable } from '@angular/core';
import { BROWSER_DATABASE } from './browser-database.token';

/**
 * Keeps single values, in the web and in the desktop version. Writes to one key happen in the order of the calls. Fails
 * with a `BrowserStorageError`.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStorage {
  private readonly database = inject(BROWSER_DATABASE);

  /** The stored value, undefined when there is none. */
  get(key: string): Promise<unknown> {
    return this.database.read(['values'], ({ store }) => store.get(key));
  }

  set(key: string, value: unknown): Promise<void> {
    return this.database.change(['values'], async ({ store }) => {
      await store.put(value, key);
    });
  }
}
