/*
 * Drives the settings page, and works on the stored settings behind it in the browser's IndexedDB.
 * What `choose` sets stays unsaved until `saveSettings` clicks the button and sees the notice.
 * `storeSettings` and `readSettings` go around the page to the record `settings` in the store
 * `values`. They need a page that is already open on the program's origin, since the browser keeps
 * a database per origin.
 */
import type { Locator, Page } from '@playwright/test';
import type { AppSettings } from '../../common/settings/app-settings.ts';
import { waitForNotice } from './notices.ts';

/** By section; the settings of each by the ids of their rows. */
export type Choices = Record<string, Record<string, string | boolean>>;

/** One row of the settings page. */
export const setting = (page: Page, id: string): Locator => page.locator(`[data-setting-id="${id}"]`);
export const unsavedBar = (page: Page): Locator => page.getByText('You have unsaved changes');

/** Opens a section of the settings from wherever the user is. */
export async function openSettings(page: Page, section: string): Promise<void> {
  const link = page.locator('aside').getByRole('link', { name: section, exact: true });
  // The link to the settings is needed only from outside them. Within them the links to the
  // sections are already at hand.
  if (!page.url().includes('/workspace/settings')) {
    await page.getByRole('link', { name: 'Open settings' }).click();
  }
  await link.click();
  await page.locator('[data-setting-id]').first().waitFor();
}

/** Chooses on the page of the settings, without saving. */
export async function choose(page: Page, choices: Choices): Promise<void> {
  for (const [section, values] of Object.entries(choices)) {
    await openSettings(page, section);
    for (const [id, value] of Object.entries(values)) await chooseIn(page, setting(page, id), value);
  }
}

async function chooseIn(page: Page, row: Locator, value: string | boolean): Promise<void> {
  // Several elements of a row can match, as a radio group and the radio inputs within it do. The
  // first in document order is the outer one, whose role decides below how the value is set.
  const control = row
    .getByRole('checkbox')
    .or(row.locator('[role=combobox], [role=radiogroup], input, textarea'))
    .first();
  await control.waitFor();
  // Sets a state and does not toggle: a box that is already as wanted is left alone. Past this
  // line the value is a string.
  if (typeof value === 'boolean') return row.getByRole('checkbox').setChecked(value);
  switch (await control.getAttribute('role')) {
    case 'combobox':
      await control.click();
      // Looked for on the whole page, since an opened list need not lie within its row.
      return page.getByRole('option', { name: value, exact: true }).click();
    case 'radiogroup':
      return control.getByRole('radio', { name: value, exact: true }).check();
    default:
      return control.fill(value);
  }
}

export const saveSettings = (page: Page): Promise<void> =>
  waitForNotice(page, 'Configuration was saved', () =>
    page.getByRole('button', { name: 'Save changes' }).click(),
  );

/** Changes settings without their page. Takes effect when the page is loaded. */
export async function storeSettings(page: Page, changes: Partial<AppSettings>): Promise<void> {
  await page.evaluate(async (changed) => {
    const opening = indexedDB.open('tivox');
    await new Promise((opened) => (opening.onsuccess = opened));
    const writing = opening.result.transaction('values', 'readwrite');
    const values = writing.objectStore('values');
    const reading = values.get('settings');
    // Writes from within the answer to the read, while the transaction is still active, so no
    // other write can come between the two. The merge is shallow: a changed key replaces its old
    // value whole, the other keys stay, and a missing record counts as empty.
    reading.onsuccess = () =>
      values.put({ ...(reading.result as object | undefined), ...changed }, 'settings');
    // The end of the transaction, not that of the single write, tells that the change will be
    // there for the next load.
    await new Promise((written) => (writing.oncomplete = written));
    opening.result.close();
  }, changes);
}

/** What the browser has stored. The page shows a choice before that. */
export function readSettings(page: Page): Promise<AppSettings> {
  return page.evaluate(async () => {
    const opening = indexedDB.open('tivox');
    await new Promise((opened) => (opening.onsuccess = opened));
    const reading = opening.result.transaction('values').objectStore('values').get('settings');
    await new Promise((read) => (reading.onsuccess = read));
    opening.result.close();
    return reading.result as AppSettings;
  });
}
