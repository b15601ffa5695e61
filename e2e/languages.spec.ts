/*
 * Checks that a change of language reaches every text on the pages it visits. It reads the English
 * and Arabic tables from disk, keeps the English texts whose translation differs, and looks for
 * them among the texts and labels of the page. The search must first find something before the
 * language is saved, and then nothing, on each page in turn and on the notice shown when the
 * program can not load.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { choose, setting } from './support/settings.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

interface Texts {
  [name: string]: string | Texts;
}

/**
 * Flattens the nested table into dotted keys: { A: { B: 'x' } } becomes 'A.B' with the text 'x'.
 */
async function readTable(language: string): Promise<Map<string, string>> {
  const texts = JSON.parse(await readFile(`public/assets/i18n/${language}.json`, 'utf8')) as Texts;
  const listed = (group: Texts, path: string): [string, string][] =>
    Object.entries(group).flatMap(([name, text]) =>
      typeof text === 'string' ? [[path + name, text]] : listed(text, `${path}${name}.`),
    );
  return new Map(listed(texts, ''));
}

/** Everything that is to be read on the page, also by screen readers. */
function readPage(page: Page): Promise<string[]> {
  // This function runs in the browser and can not see variables of the test, so the list of
  // attributes is made inside it. Only an element's own text nodes are taken, so a parent does not
  // repeat the text of its children.
  return page.evaluate(() => {
    const names = ['aria-label', 'aria-description', 'title', 'placeholder', 'alt'];
    const texts = [...document.body.querySelectorAll(':not(mat-icon, script, style)')].flatMap((element) => [
      ...names.map((name) => element.getAttribute(name) ?? ''),
      ...[...element.childNodes].map((node) => (node instanceof Text ? node.data : '')),
    ]);
    return texts.map((text) => text.trim());
  });
}

test('another language takes over the whole program at once', async ({ page }) => {
  const [english, arabic] = await Promise.all([readTable('en'), readTable('ar')]);
  // A text that is the same in both languages is left out, since finding it on the page would
  // prove nothing.
  const translated = new Set([...english].flatMap(([key, text]) => (arabic.get(key) === text ? [] : text)));
  const leftInEnglish = async (): Promise<string[]> =>
    (await readPage(page)).filter((text) => translated.has(text));

  await openWithSources(page, '/workspace/settings');
  await choose(page, { General: { language: 'العربية' } });
  // Finding an English text here shows that the search works, which gives the empty results below
  // their meaning.
  expect(await leftInEnglish()).toContain('Save changes');
  await page.getByRole('button', { name: 'Save changes' }).click();
  await expect(page.getByText(arabic.get('SETTINGS.SETTINGS_SAVED') ?? '')).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
  // If the key were absent, an empty string would be contained in any text, so the fallback is a
  // word that makes the check fail.
  await expect(setting(page, 'language')).toContainText(arabic.get('SETTINGS.LANGUAGE') ?? 'nothing');
  expect(await leftInEnglish()).toEqual([]);

  // What had its texts before keeps none of them.
  for (const path of ['dashboard', 'sources', 'browse', 'global-favorites']) {
    await page.locator(`a[href$="/workspace/${path}"]`).first().click();
    await expect(page).toHaveURL(new RegExp(path));
    await page.getByRole('main').getByRole('heading').first().waitFor();
    expect(await leftInEnglish(), path).toEqual([]);
  }

  // Without its main script the program can not start after the reload, yet the button to try
  // again must still be in Arabic.
  await page.route('**/main-*.js', (route) => route.abort());
  await page.reload();
  await expect(page.getByRole('button', { name: arabic.get('RETRY') })).toBeVisible();
  expect(await leftInEnglish()).toEqual([]);
});
