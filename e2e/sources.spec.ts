/*
 * Follows the life of a source from the forms that add it to its removal, in a real browser
 * against the demo provider. Beside the ordinary path it covers what can go wrong on the way:
 * refusals by the server, a cancelled request, a second window, storage that does not open, a lost
 * network and a very large list. The helpers for the forms do the filling and finding, so the
 * tests here mostly state what must hold before and after. Storage is empty at first unless a test
 * puts sources into it.
 */
import { readFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import {
  add,
  choose,
  chooseFile,
  dialogOf,
  fieldOf,
  fill,
  LIST,
  liveWithSource,
  NEW_SOURCES,
  openForm,
  showSources,
  sourceOf,
  type Tab,
} from './support/source-forms.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

/**
 * Hidden matches are dropped, so a text that is in the dialog but not shown, as in a tab that is
 * not open, does not count as a message.
 */
const messageIn = (page: Page, text: string): Locator =>
  dialogOf(page).getByText(text).filter({ visible: true });

for (const source of NEW_SOURCES) {
  test(`keeps a source from the form "${source.tab}", also an edited one, until it is removed`, async ({
    page,
    demo,
  }) => {
    await page.goto('/workspace/sources');
    await liveWithSource(page, demo, source);
  });
}

test('loses nothing when two windows change the same source', async ({ page, context }) => {
  await page.goto('/workspace/sources');
  await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Shared' });
  const other = await context.newPage();
  await other.goto('/workspace/sources');
  // Both windows open the form before either of them saves, so each holds the source as it was at
  // the start.
  for (const window of [page, other]) await choose(window, 'Shared', 'Show playlist details');
  await fill(page, { Title: 'Renamed' });
  await dialogOf(other).getByText('Advanced').click();
  await fill(other, { 'User-Agent': 'Box' });
  // The windows save one after the other. The second still knows the old title, so it must write
  // only the field that was changed in it, or "Renamed" would be lost.
  for (const window of [page, other]) {
    await dialogOf(window).getByRole('button', { name: 'Save' }).click();
    await expect(dialogOf(window)).toBeHidden();
  }
  // Finding the source under its new name proves the change of the first window, and the field
  // read below proves that of the second.
  await page.reload();
  await choose(page, 'Renamed', 'Show playlist details');
  await dialogOf(page).getByText('Advanced').click();
  await expect(fieldOf(page, 'User-Agent')).toHaveValue('Box');
});

test('leads back from a source that was removed in another window', async ({ page, context }) => {
  await openWithSources(page);
  const other = await context.newPage();
  await other.goto('/workspace/sources');
  // Two rounds, with sources of two kinds, because each kind opens a page of its own and has to
  // notice by itself that its source is gone.
  for (const name of ['Home TV', 'Public channels']) {
    await choose(other, name, 'Remove playlist');
    await dialogOf(other).getByRole('button', { name: 'Yes' }).click();
    await expect(sourceOf(other, name)).toHaveCount(0);
    // This window still lists the source although it no longer exists. Opening it must end in a
    // notice and back in the list, now without the entry.
    await sourceOf(page, name).getByRole('button').first().click();
    // The notice about the one before may still be leaving.
    await expect(page.getByText('This playlist no longer exists').last()).toBeVisible();
    await expect(sourceOf(page, name)).toHaveCount(0);
    await expect(page).toHaveURL(/workspace\/sources$/);
  }
});

test('tries again to read the sources when the browser refuses at first', async ({ page }) => {
  await openWithSources(page);
  // Runs before the scripts of the page at each load, so the very first attempt to open the
  // database already fails. It takes effect with the reload below.
  await page.addInitScript(() => {
    const open = IDBFactory.prototype.open;
    IDBFactory.prototype.open = () => {
      throw new DOMException('', 'SecurityError');
    };
    // The first key that is pressed puts the real function back. A click with the mouse fires no
    // keydown, so the first retry still fails; Enter on the button fires it before the button
    // reacts, so the second retry succeeds.
    addEventListener('keydown', () => (IDBFactory.prototype.open = open), { once: true });
  });
  await page.reload();
  const retry = page.getByRole('alert').getByRole('button', { name: 'Retry' });
  await retry.click();
  // The button has to survive a failed retry, or the user would have no further chance.
  await expect(retry).toBeVisible();
  await retry.press('Enter');
  await expect(sourceOf(page, 'Home TV')).toBeVisible();
});

/**
 * Each row holds a tab, the fields to fill in and the message to expect. DEMO stands for the
 * address of the demo provider, which is known only when the test runs. The first field of a row
 * matters most: it is the one that is checked and edited after the refusal.
 */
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
  await page.goto('/workspace/sources');
  await openForm(page, 'M3U URL');
  // All rows go through the same open dialog, so a message or a text left over from one row would
  // disturb the next.
  for (const [tab, fields, message] of REFUSALS) {
    await page.getByRole('tab', { name: tab }).click();
    await fill(
      page,
      Object.fromEntries(Object.entries(fields).map(([label, text]) => [label, text.replace('DEMO', demo)])),
    );
    await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
    await expect(messageIn(page, message)).toBeVisible();
    // Takes the first field of the row only. For an Xtream account that is the server URL, which
    // must still be there with its placeholder replaced.
    const [[label, text]] = Object.entries(fields);
    await expect(fieldOf(page, label)).toHaveValue(text.replace('DEMO', demo));
    // One more character is enough to make the message go, since it speaks of an input that no
    // longer stands.
    await fieldOf(page, label).press('x');
    await expect(messageIn(page, message)).toBeHidden();
  }
  await page.getByRole('tab', { name: 'M3U file' }).click();
  // A web page saved in place of a list is turned down by its content, as it would be when it came
  // from an address.
  await chooseFile(page, '<!doctype html>');
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(messageIn(page, 'This is not a playlist with channels.')).toBeVisible();
  await dialogOf(page).getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByText('Add your first source')).toBeVisible();
});

test('leaves nothing behind when adding is cancelled', async ({ page, demo }) => {
  await page.goto('/workspace/sources');
  await openForm(page, 'M3U URL');
  await fill(page, { 'Playlist URL': `${demo}/playlist.m3u` });
  // A promise that the test settles by hand. The route waits for it, which holds the request back
  // for as long as the dialog is being cancelled.
  const cancelled = Promise.withResolvers<void>();
  await page.route(/\/api\/parse/, async (route) => {
    await cancelled.promise;
    await route.continue();
  });
  // Starts to listen before the form is sent, so the answer cannot slip by unnoticed.
  const answer = page.waitForResponse(/\/api\/parse/);
  await page.keyboard.press('Enter');
  await expect(dialogOf(page).getByRole('progressbar')).toBeVisible();
  // Escape must not close the dialog while it is at work: the button that is clicked next is
  // inside it.
  await page.keyboard.press('Escape');
  await dialogOf(page).getByRole('button', { name: 'Cancel' }).click();
  await expect(dialogOf(page)).toBeHidden();
  // Only now may the request go on, so its answer comes when nobody wants it any more. Waiting for
  // it gives a source that was added by mistake the chance to appear before the final count.
  cancelled.resolve();
  await answer;
  await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Wanted' });
  await expect(sourceOf(page, '')).toHaveCount(1);
});

test('takes an account from the address that its provider sent, and long texts and dropped files as files', async ({
  page,
  demo,
}) => {
  await page.goto('/workspace/sources');
  await openForm(page, 'Xtream');
  // Sends a made-up paste event. The browser inserts no text for such an event, so whatever the
  // fields hold afterwards was put there by the program.
  const paste = async (label: string, text: string): Promise<void> => {
    await fieldOf(page, label).evaluate((field, pasted) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text', pasted);
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    }, text);
  };
  // One address fills three fields: the part before /get.php becomes the server, and the name and
  // password are read from the query.
  await paste('Server URL', `${demo}/get.php?username=demo&password=demo&type=m3u_plus`);
  await expect(fieldOf(page, 'Server URL')).toHaveValue(demo);
  await expect(fieldOf(page, 'Username')).toHaveValue('demo');

  await page.getByRole('tab', { name: 'M3U text' }).click();
  // Line breaks fill the list up to a million characters without adding a channel. A text of this
  // length is turned into a file with a name of its own, and the title is next in line to be
  // typed.
  await paste('Paste the playlist text', LIST.padEnd(1_000_000, '\n'));
  await expect(messageIn(page, 'Playlist.m3u')).toBeVisible();
  await expect(fieldOf(page, 'Title')).toBeFocused();

  // dispatchEvent returns false when a handler has called preventDefault on a cancelable event.
  // The negation makes that true: the browser was kept from opening the file in place of the
  // program.
  const isKeptFromOpening = (): Promise<boolean> =>
    page.evaluate((text) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([text], 'Dropped.m3u8'));
      const options = { dataTransfer, bubbles: true, cancelable: true };
      return !document.body.dispatchEvent(new DragEvent('drop', options));
    }, LIST);
  // The dialog still holds the pasted text from before. The dropped file takes over, as the name
  // and the 2 channels of the stored source show.
  expect(await isKeptFromOpening()).toBe(true);
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(dialogOf(page)).toBeHidden();
  await showSources(page);
  await expect(sourceOf(page, 'Dropped.m3u8')).toContainText('2 channels');
  // The dialog is closed by now, so nothing wants the file. The drop must be stopped all the same,
  // or the browser would leave the program.
  expect(await isKeptFromOpening(), 'also where nobody takes it').toBe(true);
});

test('can be filled in and sent in a low window', async ({ page, demo }) => {
  await page.goto('/');
  await openForm(page, 'Xtream');
  // The window shrinks after the form has opened, as it does when a keyboard comes up on the
  // screen. The first field has to stay wholly in view.
  await page.setViewportSize({ width: 546, height: 260 });
  await expect(fieldOf(page, 'Server URL')).toBeInViewport({ ratio: 1 });
  await fill(page, { 'Server URL': demo, Username: 'demo', Password: 'demo' });
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  await expect(dialogOf(page)).toBeHidden();
});

test('can be used with the keyboard alone', async ({ page, demo }) => {
  await page.goto('/workspace/sources');
  const press = async (...keys: string[]): Promise<void> => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await page.getByRole('button', { name: 'Add source', exact: true }).focus();
  await press('Enter');
  await expect(fieldOf(page, 'Playlist URL')).toBeFocused();
  // Goes back from the first field to the tabs and two tabs to the right. The arrows move the
  // focus without opening a tab, which is why Enter follows further down.
  await press('Shift+Tab', 'ArrowRight', 'ArrowRight');
  await expect(page.getByRole('tab', { name: 'M3U text' })).toHaveCSS('outline-style', 'solid');
  // The address was left empty on the way out. Merely passing through a field must not bring up a
  // complaint.
  await expect(dialogOf(page)).not.toContainText('This field is required');
  await press('Enter');
  await expect(fieldOf(page, 'Paste the playlist text')).toBeVisible();
  await press('Tab');
  await expect(fieldOf(page, 'Paste the playlist text')).toBeFocused();
  // Inserts the text in one go without key events, so the line breaks in the list cannot act as
  // presses of Enter.
  await page.keyboard.insertText(LIST);
  await press('Tab');
  await page.keyboard.type('Zebra');
  await press('Enter');
  await expect(dialogOf(page)).toBeHidden();
  await showSources(page);
  await expect(sourceOf(page, 'Zebra')).toBeVisible();
  await openForm(page, 'M3U URL');
  await fill(page, { Title: 'Ant' });
  await fieldOf(page, 'Playlist URL').focus();
  await page.keyboard.type(`${new URL(demo).host}/playlist.m3u?channels=20`);
  await press('Enter');
  await expect(dialogOf(page)).toBeHidden();
  await showSources(page);

  const switcher = page.getByRole('button', { name: 'Switch source' });
  await switcher.focus();
  await press('ArrowDown');
  // Waits until the focus is inside the opened list. Keys sent earlier would still go to the
  // button.
  await expect(dialogOf(page).locator(':focus')).toHaveCount(1);
  // Home sets the position anew whatever the keys before it did, and one step down from the first
  // entry is the second, Ant, which was added after Zebra.
  await press('End', 'ArrowUp', 'Home', 'ArrowDown');
  await expect(dialogOf(page).getByRole('button', { name: /^Ant/ })).toBeFocused();
  await press('Enter');
  await expect(switcher).toContainText('Ant');
  await expect(switcher).toBeFocused();
  // Opened again, the list starts at the source in use and no longer at the top.
  await press('ArrowDown');
  await expect(dialogOf(page).getByRole('button', { name: /^Ant/ })).toBeFocused();
  await press('Escape');
  await expect(switcher).toBeFocused();
});

test('sorts, finds, refreshes and saves lists', async ({ page, demo }) => {
  await page.goto('/workspace/sources');
  await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Zebra' });
  await add(page, 'M3U URL', { 'Playlist URL': `${demo}/playlist.m3u?channels=20`, Title: 'Ant' });
  // The order of the names counts here. Sources stand as they were added until another order is
  // chosen, and that choice must outlive the reload below.
  await expect(page.locator('app-playlist-item')).toContainText(['Zebra', 'Ant']);
  await page.getByRole('button', { name: 'Sort: Custom order' }).click();
  await page.getByRole('menuitemradio', { name: 'Name A-Z' }).click();
  await page.reload();
  await expect(page.locator('app-playlist-item')).toContainText(['Ant', 'Zebra']);

  await choose(page, 'Ant', 'Refresh playlist');
  await expect(page.getByText('The playlist was refreshed.')).toBeVisible();
  // The wait is set up before the menu is used, because the download may begin at once. The
  // promise can be awaited repeatedly and gives the same download each time.
  const download = page.waitForEvent('download');
  await choose(page, 'Zebra', 'Export as .m3u8');
  expect((await download).suggestedFilename()).toBe('Zebra.m3u8');
  // The exported text equals the pasted one to the last character, so nothing is rewritten on the
  // way in or out.
  expect(await readFile(await (await download).path(), 'utf8')).toBe(LIST);

  await page.goto('/workspace/sources?q=zeb');
  await expect(page.locator('app-playlist-item')).toContainText(['Zebra']);
  await page.goto('/workspace/sources?q=lion');
  await expect(page.getByText('No playlists found')).toBeVisible();
});

test('takes in 100,000 channels, and shows that it is at work', async ({ page, demo }) => {
  // Triples the time allowed for this test, since two lists of this size are taken in one after
  // the other.
  test.slow();
  const address = `${demo}/playlist.m3u?channels=100000`;
  // Fetched by the test itself and not by the page, so that the same list can be handed over as a
  // file later.
  const list = await (await fetch(address)).text();
  await page.goto('/workspace/sources');
  // Enter sends the form from the field that was filled last, so this has to follow directly on
  // fill(). The progress bar must be seen before the dialog closes, which shows that the page
  // still draws while it works.
  const expectLargeList = async (name: string): Promise<void> => {
    await page.keyboard.press('Enter');
    await expect(dialogOf(page).getByRole('progressbar')).toBeVisible();
    await expect(dialogOf(page)).toBeHidden({ timeout: 240_000 });
    await showSources(page);
    // Accepts 100,000 to 109,999, because the list may hold some channels beyond the number asked
    // for. A list that was cut short would fall below it.
    await expect(sourceOf(page, name)).toContainText(/10\d,\d{3} channels/);
  };
  await openForm(page, 'M3U URL');
  await fill(page, { 'Playlist URL': address, Title: 'By address' });
  await expectLargeList('By address');

  await openForm(page, 'M3U file');
  await chooseFile(page, list);
  await fill(page, { Title: 'From a file' });
  await expectLargeList('From a file');
});

for (const colorScheme of ['light', 'dark'] as const) {
  test(`can be read and operated by everybody in the ${colorScheme} theme`, async ({ page }) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.goto('/workspace/sources');
    await page.evaluate(
      (isDark) => document.body.classList.toggle('dark-theme', isDark),
      colorScheme === 'dark',
    );
    // The empty page is examined first, as it can be seen only until a source is added.
    await expect(page.getByText('Add your first source')).toBeVisible();
    expect(await accessibilityFaults(page, 'app-workspace-sources')).toEqual([]);
    await add(page, 'M3U text', { 'Paste the playlist text': LIST, Title: 'Mine' });
    expect(await accessibilityFaults(page, 'app-workspace-sources')).toEqual([]);
    for (const tab of ['M3U URL', 'M3U file', 'Stalker'] as const) {
      await openForm(page, tab);
      // Dialogs and menus are drawn in the overlay container, outside the workspace element, so
      // they need a check of their own.
      expect(await accessibilityFaults(page, '.cdk-overlay-container')).toEqual([]);
      await page.keyboard.press('Escape');
      await expect(dialogOf(page)).toBeHidden();
    }
    await choose(page, 'Mine', 'Show playlist details');
    expect(await accessibilityFaults(page, '.cdk-overlay-container')).toEqual([]);
    await page.keyboard.press('Escape');
    await expect(dialogOf(page)).toBeHidden();
    await page.getByRole('button', { name: 'Switch source' }).click();
    expect(await accessibilityFaults(page, '.cdk-overlay-container')).toEqual([]);
  });
}

for (const kind of ['Xtream', 'Stalker'])
  test(`${kind}: a source that was out of reach comes with the network`, async ({ page, demo }) => {
    // Both sources use the same account and differ only in id and title. What works for the first
    // must therefore work for the second as soon as the network allows it.
    const account =
      kind === 'Xtream'
        ? { serverUrl: demo, username: 'demo', password: 'demo' }
        : { portalUrl: `${demo}/stalker_portal/server/load.php`, macAddress: '00:1A:79:00:00:01' };
    await openWithSources(page, '/workspace/sources', [
      { _id: 'one', title: 'First', ...account },
      { _id: 'two', title: 'Second', ...account },
    ]);
    const main = page.getByRole('main');
    const openFilms = async (name: RegExp): Promise<void> => {
      await main.getByRole('button', { name }).click();
      await page.getByRole('link', { name: 'Movies' }).click();
    };
    // Its pages are loaded by then.
    await openFilms(/^First/);
    await expect(main.getByText(/\d+ items/)).toBeVisible();
    await page.getByRole('link', { name: 'Sources' }).click();
    // Goes offline only after the first source has shown its films. The code of the page is then
    // present, and what fails for the second source is the request for its data.
    await page.context().setOffline(true);
    await openFilms(/^Second/);
    await expect(main.getByText('Portal unavailable')).toBeVisible();
    // Nothing is clicked after this: the items have to appear on their own once the browser is
    // online again.
    await page.context().setOffline(false);
    await expect(main.getByText(/\d+ items/)).toBeVisible();
  });
