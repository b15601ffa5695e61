/*
 * Tests the list of channels with playlists that each test writes for itself. Most tests describe
 * their channels as entries, which addChannels turns into a file, adds through the dialog and
 * waits for, so that rows are there when it returns. From there they search, sort, group, hide,
 * lock and open menus, and several reload the page to see what was kept. The test of favourites
 * takes a list from the demo server instead, as it needs channels that can be chosen and played.
 */
import { writeFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import {
  addList,
  choose,
  chosenChannel,
  linkToAllChannels,
  openFullscreenList,
  rowOf,
  typeNumber,
} from './support/live-page.ts';
import { storeParentalLock } from './support/parental-lock.ts';
import { readSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

interface Entry {
  name: string;
  group?: string;
  attributes?: string;
  /** Absent: one of its own. */
  url?: string;
}

/** Adds a list of these channels, which is open then. */
async function addChannels(page: Page, entries: Entry[]): Promise<void> {
  const lines = entries.map(
    ({ name, group = '', attributes = '', url }, index) =>
      `#EXTINF:-1 group-title="${group}" ${attributes},${name}\n${url ?? `http://tv.example/${index}.m3u8`}\n`,
  );
  // The output path belongs to the running test, so tests that run side by side do not overwrite
  // each other's list.
  const path = test.info().outputPath('list.m3u');
  await writeFile(path, `#EXTM3U\n${lines.join('')}`);
  await page.goto('/');
  await page.getByRole('button', { name: 'Add source', exact: true }).click();
  await page.getByRole('tab', { name: 'M3U file' }).click();
  await page.locator('input[type=file]').setInputFiles(path);
  await page.getByRole('dialog').getByRole('button', { name: 'Add', exact: true }).click();
  // Waiting for a row means that the entries must hold at least one channel that is shown as one.
  await rows(page).first().waitFor();
}

const rows = (page: Page): Locator => page.locator('app-channel-row');
const names = (page: Page): Locator => rows(page).locator('.name');
/**
 * A name given as a string matches a part of the label, so 'Series' finds the button even though
 * its text goes on with a count.
 */
const group = (page: Page, name: string): Locator =>
  page.locator('app-category-view').getByRole('button', { name });
/**
 * 'Search' also matches a field named 'Search groups'. Filling needs exactly one field, so the
 * first is taken.
 */
const search = (page: Page, text: string): Promise<void> =>
  page.getByRole('searchbox', { name: 'Search' }).first().fill(text);
const openGroups = (page: Page): Promise<void> => page.getByRole('link', { name: 'Groups' }).click();

/**
 * The order matters: Sport 10 stands first and gets number 1, Sport 2 gets number 2, so neither
 * the numbers nor the order agree with the sorted names. The empty group is the one shown as
 * Ungrouped.
 */
const MIXED: Entry[] = [
  { name: 'Sport 10', group: 'SPORT 2' },
  { name: 'Sport 2', group: 'SPORT 2' },
  { name: 'Ärzte', group: 'Series' },
  { name: 'Loose', group: '' },
  { name: 'Zoo', group: 'Kids' },
];

test('shows every name as the list gives it', async ({ page }) => {
  // The name must appear with its tags as plain text, which it would not if it were read as HTML.
  const markup = '<b onclick="alert(1)">Bold</b>';
  // An unbroken word of 300 wide letters would stretch a view that does not cut or wrap it. That
  // is measured below as the width of the content beyond the visible width.
  const long = 'W'.repeat(300);
  await addChannels(
    page,
    ['HOME', 'EPG', markup, long].map((name) => ({ name, group: name })),
  );
  await expect(names(page)).toHaveText(['HOME', 'EPG', markup, long]);
  await openGroups(page);
  await expect(names(page)).toHaveCount(1);
  for (const list of ['app-groups-view', 'app-category-view']) {
    expect(await page.locator(list).evaluate((one) => one.scrollWidth - one.clientWidth)).toBeLessThanOrEqual(
      0,
    );
  }
});

test('searches and sorts the channels', async ({ page }) => {
  await addChannels(page, MIXED);
  await page.getByRole('button', { name: 'Sort channels' }).click();
  await page.getByRole('menuitemradio', { name: 'Name A-Z' }).click();
  // Ä sorts with A, and 2 comes before 10 because digits are compared as numbers. By plain
  // characters, Sport 10 would come before Sport 2 and Ärzte would be last.
  const sorted = ['Ärzte', 'Loose', 'Sport 2', 'Sport 10', 'Zoo'];
  await expect(names(page)).toHaveText(sorted);
  await page.reload();
  await expect(names(page)).toHaveText(sorted);
  await search(page, 'SPORT');
  // The numbers are those that select them.
  await expect(rows(page).locator('.channel-content')).toHaveText([/2\.\s*Sport 2$/, /1\.\s*Sport 10$/]);
  await page.keyboard.press('ArrowDown');
  await expect(rows(page).locator('.channel-content').first()).toBeFocused();
  // The whole text has to match: 'sportif' begins like two of the names but is contained in none.
  await search(page, 'sportif');
  await expect(page.getByText('No channels found')).toBeVisible();
});

test('headings part the channels, and are none themselves', async ({ page }) => {
  // Two of the channels are plain, and one carries stars around its name. The stars must not make
  // a heading of it.
  const heading = (name: string): Entry => ({ name: `### ${name} ###`, url: 'http://tv.example/' });
  const watchable = ['One', '★★★ Two ★★★', 'Three'];
  const [one, two, three] = watchable.map((name): Entry => ({ name }));
  await addChannels(page, [heading('News'), one, two, heading('Sports'), three, heading('End')]);
  await expect(names(page)).toHaveText(watchable);
  await expect(page.getByText('Sports', { exact: true })).toBeVisible();
  // The heading News stands before One, yet 1 selects One, so headings take no number.
  await typeNumber(page, '1');
  await expect(chosenChannel(page)).toHaveText('One');
  await rows(page).first().locator('.channel-content').focus();
  // The list runs News, One, Two, Sports, Three, End, and the rows count only the channels. End
  // goes to Three and not to the heading below it, ArrowUp passes over Sports to Two, ArrowDown
  // passes over it back to Three, and Home stops at One.
  for (const [key, row] of [
    ['End', 2],
    ['ArrowUp', 1],
    ['ArrowDown', 2],
    ['Home', 0],
  ] as const) {
    await page.keyboard.press(key);
    await expect(rows(page).nth(row).locator('.channel-content')).toBeFocused();
  }
  await search(page, 'sports');
  await expect(page.getByText('No channels found')).toBeVisible();
  await search(page, '');
  await openGroups(page);
  // The text is the name followed by the count: three channels, with the three headings left out.
  await expect(group(page, 'Ungrouped')).toHaveText('Ungrouped3');
});

test('shows the channels by group, without the groups that the user hides', async ({ page }) => {
  await addChannels(page, MIXED);
  await openGroups(page);
  // Each text is a name and its count run together, so 'Sport 22' is the group Sport 2 with two
  // channels.
  await expect(page.locator('app-category-view button')).toHaveText([
    'Sport 22',
    'Ungrouped1',
    'Kids1',
    'Series1',
  ]);
  await group(page, 'Ungrouped').click();
  await expect(names(page)).toHaveText(['Loose']);

  await page.getByRole('button', { name: 'Manage groups' }).click();
  await page.getByRole('checkbox', { name: 'Ungrouped' }).uncheck();
  // A click on the words has to work like one on the checkbox. With Ungrouped cleared as well, two
  // of the four groups stay selected.
  await page.getByRole('dialog').getByText('Kids').click();
  await expect(page.getByText('Selected: 2 / 4')).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('app-category-view button')).toHaveText(['Sport 22', 'Series1']);
  // The group that was open has just been hidden, so the view must move on to one that is left.
  await expect(names(page)).toHaveText(['Sport 10', 'Sport 2']);

  const hiddenGroups = async () => (await readSources(page))[0].hiddenGroupTitles;
  // Saving goes on after the dialog is closed. Reloading before both titles are stored could lose
  // them.
  await expect.poll(hiddenGroups).toHaveLength(2);
  await page.reload();
  await page.getByRole('button', { name: 'Search groups' }).click();
  await page.getByRole('searchbox', { name: 'Search groups' }).fill('series');
  await expect(names(page)).toHaveText(['Ärzte']);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Search groups' })).toBeFocused();
  // Among the groups still shown, only the names in Sport 2 contain an o. Loose and Zoo contain it
  // too, but their groups are hidden.
  await search(page, 'o');
  await expect(page.locator('app-category-view button')).toHaveText(['Sport 22']);
  await linkToAllChannels(page).click();
  // Ärzte has no o, so its return shows that the search no longer applies. Loose and Zoo stay
  // away, so hiding a group also counts in the list of all channels.
  await expect(names(page)).toHaveText(['Sport 10', 'Sport 2', 'Ärzte']);
});

test('locks groups in the same dialog as it hides them', async ({ page }) => {
  await addChannels(page, MIXED);
  await storeParentalLock(page, '4711');
  await openGroups(page);
  await expect(group(page, 'Series')).toBeVisible();
  await page.reload();
  const enterPin = async (): Promise<void> => {
    await page.getByRole('textbox', { name: 'PIN' }).fill('4711');
    await page.keyboard.press('Enter');
  };
  await page.getByRole('button', { name: 'Manage groups' }).click();
  await enterPin();
  const lock = page.getByRole('button', { name: 'Lock category: Series' });
  await expect(lock, 'the list is one tab stop').toHaveAttribute('tabindex', '-1');
  await lock.click();
  await page.getByRole('button', { name: 'Save' }).click();
  // Locking a group does not hide it at once: the PIN was given a moment ago, and the group stays
  // in view until 'Lock now' is pressed.
  await expect(group(page, 'Series')).toBeVisible();

  await page.getByRole('button', { name: 'Lock now' }).click();
  // Kids is awaited first, so that the absence of Series is not just that of a list still being
  // drawn.
  await expect(group(page, 'Kids')).toBeVisible();
  await expect(group(page, 'Series')).toHaveCount(0);
  await search(page, 'series');
  await expect(names(page)).toHaveCount(0);
  await search(page, '');
  await page.getByRole('button', { name: '1 locked' }).click();
  await enterPin();
  await expect(group(page, 'Series')).toBeVisible();
});

test('opens a menu for each channel by mouse and by key', async ({ page }) => {
  // Last is the sixth entry, which gives it the address 5.m3u8. Its attributes are what the
  // details below show as '7 days' and 'HTTP headers'.
  await addChannels(page, [...MIXED, { name: 'Last', attributes: 'tvg-rec="7" user-agent="TV"' }]);
  const menu = page.getByRole('menu');
  await rows(page).first().click({ button: 'right' });
  const { x = 0, y = 0 } = (await menu.boundingBox()) ?? {};
  // The menu stands over the rows between.
  await rows(page)
    .last()
    .click({ button: 'right', position: { x: 20, y: 20 } });
  // The menu has to move to the second row that was clicked. It is polled because the old menu may
  // still be there for a moment.
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeGreaterThan(y + 100);
  // The first click went to the middle of its row and the second to 20 px from the left edge, so
  // the menu must stand further left.
  expect((await menu.boundingBox())?.x).toBeLessThan(x);
  await page.getByRole('menuitem', { name: 'Show channel details' }).click();
  const dialog = page.getByRole('dialog', { name: 'Last' });
  for (const text of ['7 days', 'http://tv.example/5.m3u8', 'HTTP headers']) {
    await expect(dialog.getByText(text, { exact: true })).toBeVisible();
  }
  await page.keyboard.press('Escape');

  const button = rows(page).nth(1).locator('.channel-content');
  await button.focus();
  await page.keyboard.press('Shift+F10');
  await expect(page.getByRole('menuitem').first()).toBeFocused();
  // Enter takes the first item, which opens the details of the focused row. Closing them must give
  // the focus back to that row and not lose it with the menu.
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog', { name: 'Sport 2' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(button).toBeFocused();
});

test('puts favourites in order and forgets what was watched, over a fullscreen player', async ({
  page,
  demo,
}) => {
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u?channels=20`);
  const favorites = ['HLS, one quality', 'DASH with ClearKey', 'Answers slowly'];
  // The clicks go one after another, because the order in which favourites are added is the order
  // expected in the tab.
  for (const name of favorites) await rowOf(page, name).getByRole('button', { name: 'Add to fav' }).click();
  await choose(page, favorites[0]);
  const list = await openFullscreenList(page);
  await list.getByRole('tab', { name: 'Favorites' }).click();
  await expect(list.locator('.name')).toHaveText(favorites);
  await list.locator('.handle').first().hover();
  await page.mouse.down();
  const target = (await list.locator('app-channel-row').last().boundingBox()) ?? { x: 0, y: 0 };
  // Moving in eight steps gives the list a run of pointer events to follow, as a hand would,
  // instead of a single jump.
  await page.mouse.move(target.x + 20, target.y + 45, { steps: 8 });
  await page.mouse.up();
  const [first, ...others] = favorites;
  await expect(list.locator('.name')).toHaveText([...others, first]);

  await list.getByRole('tab', { name: 'Recent' }).click();
  // Only the first favourite was chosen to play, so it alone is in the history.
  await expect(list.locator('.name')).toHaveText([first]);
  await list.getByRole('button', { name: 'Remove from history' }).click();
  await expect(list.getByText('Your watching history will appear here')).toBeVisible();

  await page.reload();
  await choose(page, first);
  await (await openFullscreenList(page)).getByRole('tab', { name: 'Favorites' }).click();
  // A locator looks its elements up anew at each use, so the one made before the reload still
  // serves. The order can only have come from storage.
  await expect(list.locator('.name')).toHaveText([...others, first]);
});

for (const theme of ['dark', 'light']) {
  test.describe(`in the ${theme} theme`, () => {
    // Half shown text has half the contrast.
    test.use({ contextOptions: { reducedMotion: 'reduce' } });

    test('lists and dialogs are accessible', async ({ page }) => {
      await addChannels(page, MIXED);
      // The theme is set directly as a class on the body, so the test does not depend on the
      // settings page.
      await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
      expect(await accessibilityFaults(page, 'main')).toEqual([]);
      await rows(page).first().click({ button: 'right' });
      await page.getByRole('menuitem', { name: 'Show channel details' }).click();
      await page.getByRole('dialog').waitFor();
      // Dialogs are drawn in the overlay container and not inside main, so they need a check of
      // their own.
      expect(await accessibilityFaults(page, '.cdk-overlay-container')).toEqual([]);
      await page.keyboard.press('Escape');

      await openGroups(page);
      await page.getByRole('button', { name: 'Search groups' }).click();
      expect(await accessibilityFaults(page, 'main')).toEqual([]);
      await page.getByRole('button', { name: 'Manage groups' }).click();
      await page.getByRole('dialog').waitFor();
      expect(await accessibilityFaults(page, '.cdk-overlay-container')).toEqual([]);
    });
  });
}

// The channels fall into 500 groups of 200; number 77777 is in Group 277. The names end at 99999,
// so no other one contains these five digits.
test('finds one of 100,000 channels', async ({ page }) => {
  await addChannels(
    page,
    Array.from({ length: 100_000 }, (_, at) => ({ name: `Channel ${at}`, group: `Group ${at % 500}` })),
  );
  await openGroups(page);
  await search(page, '77777');
  await expect(names(page)).toHaveText(['Channel 77777']);
});
