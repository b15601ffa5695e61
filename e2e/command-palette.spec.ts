/*
 * Tests two dialogs over pages with stored sources: the palette that finds and runs commands, and
 * the list of keyboard shortcuts. Input goes in as real key presses, and the result is read from
 * the selected option, the focus and the message that a command leaves. Each theme gets an
 * accessibility check of both dialogs, and one test repeats the main path with the user agent of a
 * television.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const TV = 'Mozilla/5.0 (SMART-TV; Linux; Tizen 7.0) AppleWebKit/537.36 Chrome/94.0 TV Safari/537.36';

const palette = (page: Page): Locator => page.getByRole('dialog', { name: 'Search commands and settings' });
const field = (page: Page): Locator => palette(page).getByRole('combobox');
/**
 * The selected option is not the focused element: the focus stays in the field while the arrows
 * move the selection.
 */
const selected = (page: Page): Locator => palette(page).getByRole('option', { selected: true });
const shortcuts = (page: Page): Locator => page.getByRole('dialog', { name: 'Keyboard shortcuts' });

test('finds and runs commands from the keyboard, and offers them again after a restart', async ({ page }) => {
  await openWithSources(page);
  await page.keyboard.press('Control+k');
  await expect(field(page)).toBeFocused();
  await expect(selected(page)).toContainText('Open');
  // The players are last, and come next before the first command.
  for (const [key, name] of [
    ['ArrowUp', 'ArtPlayer'],
    ['ArrowDown', 'Open'],
    ['ArrowUp', 'ArtPlayer'],
    ['ArrowUp', 'HTML5'],
  ]) {
    // The selection runs in a circle. From Open, up leads round to ArtPlayer, down returns to
    // Open, and twice up ends at HTML5. Checking after each press makes sure that a key was taken
    // in before the next one.
    await page.keyboard.press(key);
    await expect(selected(page)).toContainText(name);
  }
  await page.keyboard.press('Enter');
  await expect(palette(page)).toHaveCount(0);
  await expect(page.getByText('Player set to HTML5 video player')).toBeVisible();

  await page.keyboard.press('Control+k');
  await expect(field(page)).toBeFocused();
  await page.keyboard.type('ARTP');
  // Half a word in capitals is enough to find the command.
  await expect(selected(page)).toContainText('ArtPlayer');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Player set to ArtPlayer')).toBeVisible();

  await page.reload();
  // A key press waits for no element, as a click would, so the shell has to be there first.
  await page.locator('app-workspace-shell').waitFor();
  await page.keyboard.press('Control+k');
  const recent = palette(page).getByRole('group', { name: 'Recently used' });
  // An array asks for exactly this one entry. Two commands were run, but ArtPlayer, by then the
  // player in use, is not expected among them.
  await expect(recent.getByRole('option')).toHaveText([/HTML5/]);
  await field(page).fill('nothing like this');
  await expect(palette(page)).toContainText('No commands or settings found');
});

test('begins with the text of the header, and leaves without a trace', async ({ page }) => {
  await openWithSources(page, '/workspace/sources?q=mpv');
  const search = page.getByRole('banner').getByRole('searchbox');
  await search.focus();
  await page.keyboard.press('Control+k');
  await expect(field(page)).toHaveValue('mpv');
  // The new text replaces "mpv" and is not added to it; otherwise the field would hold
  // "mpvplayer".
  await page.keyboard.type('player');
  await expect(field(page)).toHaveValue('player');
  await page.keyboard.press('Escape');
  await expect(palette(page)).toHaveCount(0);
  await expect(search).toBeFocused();
  await expect(search).toHaveValue('mpv');

  await page.keyboard.press('Control+k');
  // The same key opens and closes, so the second press has to wait until the palette is visible.
  await expect(palette(page)).toBeVisible();
  await page.keyboard.press('Control+k');
  await expect(palette(page)).toHaveCount(0);
});

test('the question mark lists the shortcuts, except where somebody types', async ({ page }) => {
  await openWithSources(page);
  await page.getByRole('banner').getByRole('searchbox').focus();
  await page.keyboard.press('?');
  // In a search field the question mark is plain text and ends up in the address, bare or encoded.
  // Waiting for that shows that the key was handled, since the count of zero below would pass at
  // once.
  await expect(page).toHaveURL(/q=\?|q=%3F/);
  await expect(shortcuts(page)).toHaveCount(0);
  await page.getByRole('main').focus();
  await page.keyboard.press('?');
  await expect(
    shortcuts(page).getByRole('listitem').filter({ hasText: 'Open command palette' }),
  ).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(shortcuts(page)).toHaveCount(0);
});

for (const theme of ['dark', 'light']) {
  test(`the palette and the list of shortcuts are accessible in the ${theme} theme`, async ({ page }) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await openWithSources(page);
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    for (const [key, dialog] of [
      ['Control+k', palette(page)],
      ['?', shortcuts(page)],
    ] as const) {
      await page.keyboard.press(key);
      await dialog.waitFor();
      expect(await accessibilityFaults(page, 'mat-dialog-container')).toEqual([]);
      await page.keyboard.press('Escape');
      // Both dialogs are examined through the same container, so the first must be gone before the
      // second opens.
      await expect(dialog).toHaveCount(0);
    }
  });
}

test.describe('with a remote control', () => {
  test.use({ userAgent: TV });

  test('the palette opens, moves and runs', async ({ page }) => {
    // A page without a search: there the whole field opens it.
    await openWithSources(page, '/workspace/browse');
    const opener = page.getByRole('button', { name: 'Open command palette' });
    await opener.focus();
    await page.keyboard.press('Enter');
    await expect(field(page)).toBeFocused();
    // Down and twice up leads from the first option to the second, back, and round to the last.
    // The focus must stay in the field although a remote control's arrows can also move between
    // controls.
    await page.keyboard.press('ArrowDown');
    await expect(field(page)).toBeFocused();
    await page.keyboard.press('ArrowUp');
    await page.keyboard.press('ArrowUp');
    await expect(selected(page)).toContainText('ArtPlayer');
    await page.keyboard.press('Enter');
    await expect(page.getByText('Player set to ArtPlayer')).toBeVisible();
  });
});
