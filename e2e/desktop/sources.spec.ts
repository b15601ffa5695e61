import { writeFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';

const sourceOf = (page: Page, name: string): Locator => page.getByRole('listitem').filter({ hasText: name });

/** As the user does; the test library would make a file of its own for a window that it did not open. */
async function chooseFile(page: Page, path: string): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const expression = 'document.querySelector("input[type=file]")';
  const { result } = await browser.send('Runtime.evaluate', { expression });
  await browser.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId });
}

test('shows how sources are, and reads a file again at every start', async ({ desktop, demo }) => {
  const { page } = desktop;
  const path = test.info().outputPath('list.m3u');
  await writeFile(path, '#EXTM3U\n#EXTINF:-1,One\nhttp://tv.example/1.m3u8\n');
  const dialog = page.getByRole('dialog');
  const openForm = async (tab: string): Promise<void> => {
    await page.getByRole('button', { name: 'Add source', exact: true }).click();
    await expect(dialog.getByLabel('Playlist URL')).toBeFocused();
    await page.getByRole('tab', { name: tab }).click();
  };

  await openForm('M3U file');
  await chooseFile(page, path);
  await dialog.getByLabel('Title').filter({ visible: true }).fill('From a file');
  await page.keyboard.press('Enter');
  await expect(sourceOf(page, 'From a file')).toContainText('1 channels');
  await page.getByRole('button', { name: 'More actions: From a file' }).click();
  await page.getByRole('menuitem', { name: 'Show playlist details' }).click();
  await expect(dialog).toContainText(path);
  await dialog.getByRole('switch', { name: 'Refresh at every start' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(sourceOf(page, 'From a file')).toContainText('Auto-refresh');

  await openForm('Xtream');
  for (const [label, text] of [
    ['Server URL', demo],
    ['Username', 'banned'],
    ['Password', 'demo'],
  ]) {
    await dialog
      .getByLabel(new RegExp(`^${label}`))
      .filter({ visible: true })
      .fill(text);
  }
  await page.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Add anyway' }).click();
  await expect(sourceOf(page, 'Xtream')).toContainText('Inactive');

  await writeFile(path, '#EXTM3U\n#EXTINF:-1,One\nhttp://a/1\n#EXTINF:-1,Two\nhttp://a/2\n');
  await page.reload();
  await expect(sourceOf(page, 'From a file')).toContainText('2 channels');
});
