/*
 * Gives a pasted list a guide, by address or as a file, and follows it to where programmes are
 * shown: the rows of channels, the timeline, the favourites and the list view. The helpers run in
 * a fixed order: addListAsText makes the list, addGuide leaves its details open at an empty line,
 * and the test fills that line and saves. A guide from the demo server then waits for consent,
 * while one in a local file is read without it. The second test restarts the desktop in between,
 * so it rests on what was stored.
 */
import { writeFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';
import { choose, rowOf } from '../support/live-page.ts';
import { waitForNotice } from '../support/notices.ts';
import { storeSettings } from '../support/settings.ts';
import { dialogOf, fill, openForm } from '../support/source-forms.ts';

const timeline = (page: Page): Locator => page.locator('app-epg-timeline');
const importPanel = (page: Page): Locator => page.getByRole('region', { name: 'EPG Import' });

/** A list without a guide of its own. Its first channel has an archive and is known to the guide, the second isn't. */
const listFor = (demo: string): string =>
  [
    '#EXTM3U',
    '#EXTINF:-1 tvg-id="test2.demo.uk" timeshift="7",Known',
    `${demo}/stream/2.m3u8`,
    '#EXTINF:-1,Nobody knows me',
    `${demo}/stream/2.m3u8?other`,
  ].join('\n');

async function addListAsText(page: Page, text: string): Promise<void> {
  await openForm(page, 'M3U text');
  await fill(page, { Title: 'By hand', 'Paste the playlist text': text });
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  // The row shows that the list has been read and opened, so callers can go on at once.
  await rowOf(page, 'Known').waitFor();
}

/** Opens the details of the list at a new line for a guide. */
async function addGuide(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  await page.getByRole('button', { name: 'More actions: By hand' }).click();
  await page.getByRole('menuitem', { name: 'Show playlist details' }).click();
  await page.getByRole('button', { name: 'Add EPG source' }).click();
}

async function saveAndOpenList(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Save' }).click();
  // The first button of the entry opens the list; the others, such as "More actions", belong to
  // the same entry.
  await page.getByRole('listitem').filter({ hasText: 'By hand' }).getByRole('button').first().click();
}

/** As the user does; the test library would make a file of its own for a window that it did not open. */
async function browseForGuide(page: Page, path: string): Promise<void> {
  // Interception has to be on, and the listener in place, before the click, or the system's own
  // dialog would open and the event be missed. The file is set by its path on the very input that
  // asked, so the page can learn where it really lies.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Page.enable');
  await browser.send('Page.setInterceptFileChooserDialog', { enabled: true });
  browser.once('Page.fileChooserOpened', ({ backendNodeId }) => {
    void browser.send('DOM.setFileInputFiles', { files: [path], backendNodeId });
  });
  await page.getByRole('button', { name: 'Choose a local XMLTV file' }).click();
}

test('a guide given by its address leads to programmes, a link and the archive', async ({
  desktop,
  demo,
}) => {
  const { page } = desktop;
  await addListAsText(page, listFor(demo));
  await choose(page, 'Known');
  // The same place asks for a guide now and for consent after one is saved, which tells the two
  // states apart.
  await expect(timeline(page)).toContainText('Connect a programme guide');
  await addGuide(page);
  await page.getByLabel('Enter a URL or a local file path').fill(`${demo}/guide.xml?channels=60`);
  await saveAndOpenList(page);
  await choose(page, 'Known');
  await expect(timeline(page)).toContainText('The programme guide waits for you');
  await importPanel(page).getByRole('button', { name: 'Allow source' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Allow source' }).click();
  await expect(importPanel(page)).toContainText('54');
  await expect(rowOf(page, 'Known').locator('.time-line')).toBeVisible();

  await choose(page, 'Known');
  await expect(timeline(page).locator('.is-now')).toBeInViewport();
  // The timeshift in the list gives this channel an archive, so a programme that is over can offer
  // an address.
  const past = timeline(page).locator('.is-past:is([data-tier=wide], [data-tier=med])').last();
  await past.hover();
  await past.getByRole('button', { name: 'Show details' }).click();
  await waitForNotice(page, 'Archive URL copied', () =>
    page.getByRole('button', { name: 'Copy archive URL' }).click(),
  );
  const search = page.getByRole('searchbox', { name: 'Search' });
  await search.focus();
  // Pasting reads the clipboard as a user would, so this checks what was really copied and not
  // just the notice.
  await page.keyboard.press('Control+V');
  await expect(search).toHaveValue(new RegExp(`^${demo}/stream/2.m3u8\\?utc=\\d+&lutc=\\d+$`));
  // The pasted address would otherwise stay as the search text while the next step looks for a
  // row.
  await search.fill('');

  // This channel can't be matched by an id, so it gets programmes only through a mapping made by
  // hand.
  await rowOf(page, 'Nobody').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Map EPG' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('kranich');
  await page.getByRole('dialog').getByRole('button', { name: 'Kranichfunk' }).first().click();
  await page.getByRole('button', { name: 'Save mapping' }).click();
  await expect(rowOf(page, 'Nobody').locator('.time-line')).toBeVisible();
});

test('favourites ask for the guide of their list, also after a restart, and show it when it is allowed', async ({
  desktop,
  demo,
}) => {
  await addListAsText(desktop.page, listFor(demo));
  await rowOf(desktop.page, 'Known').getByRole('button', { name: 'Add to favorites' }).click();
  await addGuide(desktop.page);
  await desktop.page.getByLabel('Enter a URL or a local file path').fill(`${demo}/guide.xml?channels=60`);
  await desktop.page.getByRole('button', { name: 'Save' }).click();
  // The form has to be closed before the host is killed, so that the kill doesn't cut into the
  // saving.
  await expect(desktop.page.getByRole('dialog')).toHaveCount(0);
  desktop.host.kill();
  // Waits for the old run to end, so that two never overlap. The new one has to find the list, the
  // favourite and the guide's address by itself, as nothing is entered again.
  await desktop.ended();
  await desktop.start();

  // Taken only now, because a page held from before the restart would belong to the window that is
  // gone. That is why the lines above go through desktop.page each time.
  const { page } = desktop;
  await page.getByRole('link', { name: 'Global favorites' }).click();
  const favorite = page.locator('app-global-favorites-list app-channel-list-item');
  await favorite.locator('.channel-content').click();
  await expect(timeline(page)).toContainText('The programme guide waits for you');
  await importPanel(page).getByRole('button', { name: 'Allow source' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Allow source' }).click();
  await expect(importPanel(page)).toContainText('54');
  await expect(favorite.locator('.time-line')).toBeVisible();
  await expect(timeline(page).locator('.is-now')).toBeVisible();
});

/** A guide whose programmes last for days. */
function guideWith(...titles: string[]): string {
  // Dropping all but the digits of an ISO time and keeping 14 leaves year, month, day, hour,
  // minute and second in UTC; the milliseconds fall away.
  const dayAt = (days: number): string =>
    new Date(Date.now() + days * 86_400_000).toISOString().replace(/\D/g, '').slice(0, 14);
  const programs = titles.map(
    (title, at) =>
      `<programme channel="test2.demo.uk" start="${dayAt(at - 0.5)}" stop="${dayAt(at + 0.5)}"><title>${title}</title></programme>`,
  );
  return `<tv><channel id="test2.demo.uk"/>${programs.join('')}</tv>`;
}

test('a guide in a file is shown as a list, also what is new in it', async ({ desktop, demo }) => {
  const { page } = desktop;
  const path = test.info().outputPath('My guide.xml');
  await writeFile(path, guideWith('Today', 'Tomorrow'));
  await storeSettings(page, { epgViewMode: 'list' });
  // The view is chosen in the stored settings, which the page reads anew when it loads.
  await page.reload();
  await addListAsText(page, listFor(demo));
  await addGuide(page);
  await browseForGuide(page, path);
  await expect(page.getByLabel('Enter a URL or a local file path')).toHaveValue(path);
  await saveAndOpenList(page);
  await expect(importPanel(page)).toContainText('…/My guide.xml');
  await choose(page, 'Known');
  const list = page.locator('app-epg-list-view');
  await expect(list.locator('[data-when=now]')).toContainText('Today');
  await list.getByRole('button', { name: 'Next day' }).click();
  await expect(list.locator('[data-when=future]')).toContainText('Tomorrow');

  // The path stays the same and only the content changes. Nothing is reloaded or chosen again
  // below, so the open view has to take up the new programme by itself.
  await writeFile(path, guideWith('Another programme'));
  await page.evaluate((source) => {
    const trust = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };
    void window.tivoxDesktop.forceFetchEpg(source, trust);
  }, path);
  await expect(list.locator('[data-when=now]')).toContainText('Another programme');
});
