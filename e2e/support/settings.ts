import type { Page } from '@playwright/test';
import type { AppSettings } from '../../common/settings/app-settings.ts';

/** Changes settings that have no page of their own yet. Takes effect when the page is loaded. */
export async function storeSettings(page: Page, changes: Partial<AppSettings>): Promise<void> {
  await page.evaluate(async (changed) => {
    const opening = indexedDB.open('tivox');
    await new Promise((opened) => (opening.onsuccess = opened));
    const writing = opening.result.transaction('values', 'readwrite');
    const values = writing.objectStore('values');
    const reading = values.get('settings');
    reading.onsuccess = () =>
      values.put({ ...(reading.result as object | undefined), ...changed }, 'settings');
    await new Promise((written) => (writing.oncomplete = written));
    opening.result.close();
  }, changes);
}
