/*
 * Adds sources through the forms of the window and follows how they are listed afterwards. The
 * first test leads each entry of NEW_SOURCES through the same helper, one after the other in a
 * single window. The second compares the labels of a file and of an account that is not active,
 * then changes the file on disk.
 */
import { writeFile } from 'node:fs/promises';
import { expect, test } from '../support/desktop.ts';
import {
  choose,
  chooseFile,
  dialogOf,
  fill,
  liveWithSource,
  NEW_SOURCES,
  openForm,
  showSources,
  sourceOf,
} from '../support/source-forms.ts';

test('keeps a source of each kind, also an edited one, until it is removed', async ({ desktop, demo }) => {
  // The kinds share one test and so one time limit, which is raised to four minutes.
  test.setTimeout(240_000);
  for (const source of NEW_SOURCES) {
    await test.step(source.tab, () => liveWithSource(desktop.page, demo, source));
  }
});

test('shows how sources are, and reads a file again at every start', async ({ desktop, demo }) => {
  const { page } = desktop;
  await openForm(page, 'M3U file');
  // The path is kept because the dialog has to show it and the same file is written again at the
  // end.
  const path = await chooseFile(page, '#EXTM3U\n#EXTINF:-1,One\nhttp://tv.example/1.m3u8\n');
  await fill(page, { Title: 'From a file' });
  await page.keyboard.press('Enter');
  await expect(dialogOf(page)).toBeHidden();
  await showSources(page);
  await expect(sourceOf(page, 'From a file')).toContainText('1 channel');
  await choose(page, 'From a file', 'Show playlist details');
  await expect(dialogOf(page)).toContainText(path);
  await dialogOf(page).getByRole('switch', { name: 'Refresh at every start' }).click();
  await dialogOf(page).getByRole('button', { name: 'Save' }).click();
  await expect(sourceOf(page, 'From a file')).toContainText('Auto-refresh');

  await openForm(page, 'Xtream');
  await fill(page, { 'Server URL': demo, Username: 'banned', Password: 'demo' });
  await page.keyboard.press('Enter');
  await dialogOf(page).getByRole('button', { name: 'Add anyway' }).click();
  await expect(page.getByRole('heading', { name: 'Account inactive' })).toBeVisible();
  await showSources(page);
  await expect(sourceOf(page, 'Xtream')).toContainText('Inactive');

  await writeFile(path, '#EXTM3U\n#EXTINF:-1,One\nhttp://a/1\n#EXTINF:-1,Two\nhttp://a/2\n');
  // Loading the page anew counts as a start. The file now holds two entries, so the label goes
  // from "1 channel" to "2 channels" without a refresh by hand.
  await page.reload();
  await expect(sourceOf(page, 'From a file')).toContainText('2 channels');
});
