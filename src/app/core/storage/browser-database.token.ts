import { DestroyRef, inject, InjectionToken } from '@angular/core';
import { BrowserDatabase } from './browser-database';

/** The one connection of the pages to the browser's database. */
export const BROWSER_DATABASE = new InjectionToken('BROWSER_DATABASE', {
  providedIn: 'root',
  factory: () => {
    const database = new BrowserDatabase();
    inject(DestroyRef).onDestroy(() => database.close());
    return database;
  },
});
