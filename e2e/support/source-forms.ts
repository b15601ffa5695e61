import { writeFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './test.ts';

export type Tab = 'M3U URL' | 'M3U file' | 'M3U text' | 'Xtream' | 'Stalker';

export const LIST = `#EXTM3U
#EXTINF:-1 tvg-id="one" group-title="News",Channel One
http://tv.example/1.m3u8
#EXTINF:-1 group-title="Films",Channel Two
http://tv.example/2.m3u8
`;

export const dialogOf = (page: Page): Locator => page.getByRole('dialog');
export const sourceOf = (page: Page, name: string): Locator =>
  page.locator('app-playlist-item').filter({ hasText: name });
export const fieldOf = (page: Page, label: string): Locator =>
  dialogOf(page)
    .getByLabel(new RegExp(`^${label}`))
    .filter({ visible: true });

/** A source that was added may open its own page, and the start page shows sources too. */
export async function showSources(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  await page.waitForURL('**/workspace/sources');
}

export async function openForm(page: Page, tab: Tab): Promise<void> {
  await page.getByRole('button', { name: 'Add source', exact: true }).click();
  // An opening dialog takes the focus when it is there, also from a field that is being filled.
  await expect(fieldOf(page, 'Playlist URL')).toBeFocused();
  await page.getByRole('tab', { name: tab }).click();
}

export async function fill(page: Page, fields: Record<string, string>): Promise<void> {
  for (const [label, text] of Object.entries(fields)) await fieldOf(page, label).fill(text);
}

/** A file that lies on the disk, as the user's do. The test library would make one of its own for the desktop window. */
export async function chooseFile(page: Page, text: string): Promise<string> {
  const path = test.info().outputPath('list.m3u');
  await writeFile(path, text);
  await page.locator('input[type=file]').waitFor({ state: 'attached' });
  const browser = await page.context().newCDPSession(page);
  const expression = 'document.querySelector("input[type=file]")';
  const { result } = await browser.send('Runtime.evaluate', { expression });
  await browser.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId });
  return path;
}

/** Adds a source and goes back to the others. */
export async function add(page: Page, tab: Tab, fields: Record<string, string>): Promise<void> {
  await openForm(page, tab);
  if (tab === 'M3U file') await chooseFile(page, LIST);
  await fill(page, fields);
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(dialogOf(page)).toBeHidden();
  await showSources(page);
}

export async function choose(page: Page, source: string, action: string): Promise<void> {
  await page.getByRole('button', { name: `More actions: ${source}` }).click();
  await page.getByRole('menuitem', { name: action }).click();
}

export interface NewSource {
  tab: Tab;
  /** With `DEMO` for the address of the provider. */
  fields: Record<string, string>;
  /** What the list of sources tells of it. */
  shows: RegExp;
  edit: Record<string, string>;
}

/** One of each kind. */
export const NEW_SOURCES: NewSource[] = [
  {
    tab: 'M3U URL',
    fields: { 'Playlist URL': 'DEMO/playlist.m3u?channels=20' },
    shows: /M3U · \d+ channels/,
    edit: { 'Playlist URL': 'DEMO/playlist.m3u?channels=30' },
  },
  { tab: 'M3U file', fields: {}, shows: /2 channels/, edit: {} },
  { tab: 'M3U text', fields: { 'Paste the playlist text': LIST }, shows: /2 channels/, edit: {} },
  {
    tab: 'Xtream',
    fields: { 'Server URL': 'DEMO', Username: 'trial', Password: 'demo' },
    shows: /Expires in 1 d/,
    edit: { Username: 'forever' },
  },
  {
    tab: 'Stalker',
    fields: { 'Portal URL': 'DEMO/c/', 'MAC address': '00-1a-79-00-00-01' },
    shows: /Stalker · 127/,
    edit: { 'MAC address': '00:1A:79:00:00:05' },
  },
];

/** Adds a source, finds it after a reload, edits it, finds it again and removes it. */
export async function liveWithSource(page: Page, demo: string, source: NewSource): Promise<void> {
  const typed = (texts: Record<string, string>): Record<string, string> =>
    Object.fromEntries(Object.entries(texts).map(([label, text]) => [label, text.replace('DEMO', demo)]));
  await add(page, source.tab, { ...typed(source.fields), Title: 'My first' });
  await expect(sourceOf(page, 'My first')).toContainText(source.shows);

  await page.reload();
  await expect(sourceOf(page, 'My first')).toContainText(source.shows);
  await choose(page, 'My first', 'Show playlist details');
  await expect(fieldOf(page, 'Title')).toBeFocused();
  await fill(page, { ...typed(source.edit), Title: 'My second' });
  await dialogOf(page).getByRole('button', { name: 'Save' }).click();
  await expect(dialogOf(page)).toBeHidden();

  await page.reload();
  await choose(page, 'My second', 'Show playlist details');
  for (const [label, text] of Object.entries({ Title: 'My second', ...typed(source.edit) })) {
    await expect(fieldOf(page, label)).toHaveValue(text);
  }
  await page.keyboard.press('Escape');
  await choose(page, 'My second', 'Remove playlist');
  await dialogOf(page).getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Add your first source')).toBeVisible();
  await page.reload();
  await expect(page.getByText('Add your first source')).toBeVisible();
}
