import { readFile, writeFile } from 'node:fs/promises';
import { AxeBuilder } from '@axe-core/playwright';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './support/test.ts';

type Tab = 'M3U URL' | 'M3U file' | 'M3U text' | 'Xtream' | 'Stalker';

const LIST = `#EXTM3U
#EXTINF:-1 tvg-id="one" group-title="News",Channel One
http://tv.example/1.m3u8
#EXTINF:-1 group-title="Films",Channel Two
http://tv.example/2.m3u8
`;

const dialogOf = (page: Page): Locator => page.getByRole('dialog');
const sourceOf = (page: Page, name: string): Locator => page.getByRole('listitem').filter({ hasText: name });
const fieldOf = (page: Page, label: string): Locator =>
  dialogOf(page)
    .getByLabel(new RegExp(`^${label}`))
    .filter({ visible: true });

const messageIn = (page: Page, text: string): Locator =>
  dialogOf(page).getByText(text).filter({ visible: true });

async function openForm(page: Page, tab: Tab): Promise<void> {
  await page.getByRole('button', { name: 'Add source', exact: true }).click();
  // An opening dialog takes the focus when it is there, also from a field that is being filled.
  await expect(fieldOf(page, 'Playlist URL')).toBeFocused();
  await page.getByRole('tab', { name: tab }).click();
}

async function fill(page: Page, fields: Record<string, string>): Promise<void> {
  for (const [label, text] of Object.entries(fields)) await fieldOf(page, label).fill(text);
}

/** A file that lies on the disk, as the user's do. */
async function chooseFile(page: Page, text: string): Promise<void> {
  const path = test.info().outputPath('list.m3u');
  await writeFile(path, text);
  await page.locator('input[type=file]').setInputFiles(path);
}

async function add(page: Page, tab: Tab, fields: Record<string, string>): Promise<void> {
  await openForm(page, tab);
  if (tab === 'M3U file') await chooseFile(page, LIST);
  await fill(page, fields);
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(dialogOf(page)).toBeHidden();
}

async function choose(page: Page, source: string, action: string): Promise<void> {
  await page.getByRole('button', { name: `More actions: ${source}` }).click();
  await page.getByRole('menuitem', { name: action }).click();
}

/** With `DEMO` for the address of the provider. */
const SOURCES: {
  tab: Tab;
  fields: Record<string, string>;
  shows: RegExp;
  edit: Record<string, string>;
}[] = [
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

for (const { tab, fields, shows, edit } of SOURCES) {
  test(`keeps a source from the form "${tab}", also an edited one, until it is removed`, async ({
    page,
    demo,
  }) => {
    const typed = (texts: Record<string, string>): Record<string, string> =>
      Object.fromEntries(Object.entries(texts).map(([label, text]) => [label, text.replace('DEMO', demo)]));
    await page.goto('/');
    await add(page, tab, { ...typed(fields), Title: 'My first' });
    await expect(sourceOf(page, 'My first')).toContainText(shows);

    await page.reload();
    await expect(sourceOf(page, 'My first')).toContainText(shows);
    await choose(page, 'My first', 'Show playlist details');
    await expect(fieldOf(page, 'Title')).toBeFocused();
    await fill(page, { ...typed(edit), Title: 'My second' });
    await dialogOf(page).getByRole('button', { name: 'Save' }).click();
    await expect(dialogOf(page)).toBeHidden();
    await expect(sourceOf(page, 'My second')).toBeVisible();

    await page.reload();
    await choose(page, 'My second', 'Show playlist details');
    for (const [label, text] of Object.entries({ Title: 'My second', ...typed(edit) })) {
      await expect(fieldOf(page, label)).toHaveValue(text);
    }
    await page.keyboard.press('Escape');
    await choose(page, 'My second', 'Remove playlist');
    await dialogOf(page).getByRole('button', { name: 'Yes' }).click();
    await expect(page.getByText('Add your first source')).toBeVisible();
    await page.reload();
    await expect(page.getByText('Add your first source')).toBeVisible();
  });
}

const REFUSALS: [Tab, Record<string, string>, string][] = [
  ['M3U URL', { 'Playlist URL': 'DEMO/nothing.m3u' }, 'No playlist was found at this URL.'],
  [
    'M3U URL',
    { 'Playlist URL': 'DEMO/playlist.m3u?fail=401' },
    'The server requires a login for this playlist.',
  ],
  ['M3U URL', { 'Playlist URL': 'DEMO/playlist.m3u?fail=html' }, 'This is not a playlist with channels.'],
  ['M3U URL', { 'Playlist URL': 'http://127.0.0.1:9/list.m3u' }, 'The playlist could not be loaded.'],
  ['M3U text', { 'Paste the playlist text': 'Dear customer' }, 'This is not a playlist with channels.'],
  [
    'Xtream',
    { 'Server URL': 'DEMO', Username: 'demo', Password: 'wrong' },
    'The account is inactive or the credentials are incorrect.',
  ],
  [
    'Xtream',
    { 'Server URL': 'DEMO', Username: 'expired', Password: 'demo' },
    'The subscription has expired.',
  ],
  [
    'Stalker',
    { 'Portal URL': 'DEMO/stalker_portal/c/', 'MAC address': '00:1A:79:00:00:02' },
    'This portal requires a login and password.',
  ],
  [
    'Stalker',
    { 'Portal URL': 'DEMO/stalker_portal/c/', 'MAC address': '00:1A:79:00:00:03' },
    'The portal refused access for this device. The portal reported:',
  ],
];

test('says in the dialog why a source is refused, and keeps what was typed', async ({ page, demo }) => {
  await page.goto('/');
  await openForm(page, 'M3U URL');
  for (const [tab, fields, message] of REFUSALS) {
    await page.getByRole('tab', { name: tab }).click();
    await fill(
      page,
      Object.fromEntries(Object.entries(fields).map(([label, text]) => [label, text.replace('DEMO', demo)])),
    );
    await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
    await expect(messageIn(page, message)).toBeVisible();
    const [[label, text]] = Object.entries(fields);
    await expect(fieldOf(page, label)).toHaveValue(text.replace('DEMO', demo));
  }
  await page.getByRole('tab', { name: 'M3U file' }).click();
  await chooseFile(page, '<!doctype html>');
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(messageIn(page, 'This is not a playlist with channels.')).toBeVisible();
  await dialogOf(page).getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByText('Add your first source')).toBeVisible();
});

test('leaves nothing behind when adding is cancelled', async ({ page, demo }) => {
  await page.goto('/');
  await openForm(page, 'M3U URL');
  await fill(page, { 'Playlist URL': `${demo}/playlist.m3u?fail=slow` });
  const answer = page.waitForResponse(/\/api\/parse/);
  await page.keyboard.press('Enter');
  await expect(dialogOf(page).getByRole('progressbar')).toBeVisible();
  await page.keyboard.press('Escape');
  await dialogOf(page).getByRole('button', { name: 'Cancel' }).click();
  await answer;
  await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Wanted' });
  await expect(page.getByRole('listitem')).toHaveCount(1);
});

test('adds an account from the address that its provider sent, and a dropped file', async ({
  page,
  demo,
}) => {
  await page.goto('/');
  await openForm(page, 'Xtream');
  const paste = async (text: string): Promise<void> => {
    await fieldOf(page, 'Server URL').evaluate((field, pasted) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text', pasted);
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    }, text);
  };
  await paste(`${demo}/get.php?username=demo&password=demo&type=m3u_plus`);
  await expect(fieldOf(page, 'Server URL')).toHaveValue(demo);
  await expect(fieldOf(page, 'Username')).toHaveValue('demo');

  await page.evaluate((text) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File([text], 'Dropped.m3u8'));
    const options = { dataTransfer, bubbles: true, cancelable: true };
    const isTaken = !document.body.dispatchEvent(new DragEvent('drop', options));
    if (!isTaken) throw new Error('The browser would open the file');
  }, LIST);
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(sourceOf(page, 'Dropped.m3u8')).toContainText('2 channels');
});

test('can be used with the keyboard alone', async ({ page, demo }) => {
  await page.goto('/');
  const press = async (...keys: string[]): Promise<void> => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await page.getByRole('button', { name: 'Add source', exact: true }).focus();
  await press('Enter');
  await expect(fieldOf(page, 'Playlist URL')).toBeFocused();
  await press('Shift+Tab', 'ArrowRight', 'ArrowRight', 'Enter', 'Tab');
  await expect(fieldOf(page, 'Paste the playlist text')).toBeFocused();
  await page.keyboard.insertText(LIST);
  await press('Tab');
  await page.keyboard.type('Zebra');
  await press('Enter');
  await expect(sourceOf(page, 'Zebra')).toBeVisible();
  await add(page, 'M3U URL', { 'Playlist URL': `${demo}/playlist.m3u?channels=20`, Title: 'Ant' });

  const switcher = page.getByRole('button', { name: 'Switch source' });
  await switcher.focus();
  await press('ArrowDown', 'End', 'ArrowUp', 'Home', 'ArrowDown');
  await expect(dialogOf(page).getByRole('button', { name: /^Ant/ })).toBeFocused();
  await press('Enter');
  await expect(switcher).toContainText('Ant');
  await expect(switcher).toBeFocused();
  await press('ArrowDown');
  await expect(dialogOf(page).getByRole('button', { name: /^Ant/ })).toBeFocused();
  await press('Escape');
  await expect(switcher).toBeFocused();
});

test('sorts, finds, refreshes and saves lists', async ({ page, demo }) => {
  await page.goto('/');
  await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Zebra' });
  await add(page, 'M3U URL', { 'Playlist URL': `${demo}/playlist.m3u?channels=20`, Title: 'Ant' });
  await expect(page.getByRole('listitem')).toContainText(['Zebra', 'Ant']);
  await page.getByRole('button', { name: 'Sort: Custom order' }).click();
  await page.getByRole('menuitemradio', { name: 'Name A-Z' }).click();
  await page.reload();
  await expect(page.getByRole('listitem')).toContainText(['Ant', 'Zebra']);

  await choose(page, 'Ant', 'Refresh playlist');
  await expect(page.getByText('The playlist was refreshed.')).toBeVisible();
  const download = page.waitForEvent('download');
  await choose(page, 'Zebra', 'Export as .m3u8');
  expect((await download).suggestedFilename()).toBe('Zebra.m3u8');
  expect(await readFile(await (await download).path(), 'utf8')).toBe(LIST);

  await page.goto('/workspace/sources?q=zeb');
  await expect(page.getByRole('listitem')).toContainText(['Zebra']);
  await page.goto('/workspace/sources?q=lion');
  await expect(page.getByText('No playlists found')).toBeVisible();
});

test('takes in 100,000 channels without holding up the page', async ({ browser, page, demo }) => {
  const address = `${demo}/playlist.m3u?channels=100000`;
  const list = await (await fetch(address)).text();
  await page.goto('/');
  await expect(page.getByText('Add your first source')).toBeVisible();
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline'] });

  await openForm(page, 'M3U URL');
  await fill(page, { 'Playlist URL': address, Title: 'By address' });
  await page.keyboard.press('Enter');
  await expect(dialogOf(page).getByRole('progressbar')).toBeVisible();
  await expect(sourceOf(page, 'By address')).toContainText(/10\d,\d{3} channels/, { timeout: 30_000 });

  await openForm(page, 'M3U file');
  await chooseFile(page, list);
  await fill(page, { Title: 'From a file' });
  await page.keyboard.press('Enter');
  await expect(dialogOf(page).getByRole('progressbar')).toBeVisible();
  await expect(sourceOf(page, 'From a file')).toContainText(/10\d,\d{3} channels/, { timeout: 30_000 });
  expect(longestTask(await browser.stopTracing())).toBeLessThan(200);
});

/** On the threads of pages, in milliseconds of processor time: whoever else uses the machine doesn't count. */
function longestTask(trace: Buffer): number {
  const { traceEvents } = JSON.parse(trace.toString()) as {
    traceEvents: { name: string; pid: number; tid: number; tdur?: number; args: { name?: string } }[];
  };
  const threads = traceEvents.filter(({ args }) => args.name === 'CrRendererMain');
  const tasks = traceEvents.filter(
    ({ name, pid, tid }) =>
      name === 'RunTask' && threads.some((thread) => thread.pid === pid && thread.tid === tid),
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
}

for (const colorScheme of ['light', 'dark'] as const) {
  test(`can be read and operated by everybody in the ${colorScheme} theme`, async ({ page }) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.goto('/');
    await page.evaluate(
      (isDark) => document.body.classList.toggle('dark-theme', isDark),
      colorScheme === 'dark',
    );
    const findFaults = async (part: string): Promise<string[]> => {
      const { violations } = await new AxeBuilder({ page }).include(part).analyze();
      return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
    };
    await expect(page.getByText('Add your first source')).toBeVisible();
    expect(await findFaults('app-workspace-sources')).toEqual([]);
    await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Mine' });
    expect(await findFaults('app-workspace-sources')).toEqual([]);
    for (const tab of ['M3U URL', 'M3U file', 'Stalker'] as const) {
      await openForm(page, tab);
      expect(await findFaults('.cdk-overlay-container')).toEqual([]);
      await page.keyboard.press('Escape');
      await expect(dialogOf(page)).toBeHidden();
    }
    await choose(page, 'Mine', 'Show playlist details');
    expect(await findFaults('.cdk-overlay-container')).toEqual([]);
    await page.keyboard.press('Escape');
    await expect(dialogOf(page)).toBeHidden();
    await page.getByRole('button', { name: 'Switch source' }).click();
    expect(await findFaults('.cdk-overlay-container')).toEqual([]);
  });
}
