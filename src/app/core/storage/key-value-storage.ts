import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { resultOf } from '~/core/async/result-of';
import { BROWSER_DATABASE } from './browser-database.token';

/**
 * Keeps single values such as the settings, in the web and in the desktop version.
 *
 * The work begins at the call, whether or not somebody subscribes. Each result gives one value and completes, or
 * fails with a `BrowserStorageError`. Writes to one key happen in the order of the calls.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStorage {
  private readonly database = inject(BROWSER_DATABASE);

  /** The stored value, undefined when there is none. */
  get(key: string): Observable<unknown> {
    return resultOf(this.database.read(['values'], ({ store }) => store.get(key)));
  }

  set(key: string, value: unknown): Observable<void> {
    return resultOf(
      this.database.change(['values'], async ({ store }) => {
        await store.put(value, key);
      }),
    );
  }

  delete(key: string): Observable<void> {
    return resultOf(this.database.change(['values'], ({ store }) => store.delete(key)));
  }
}
