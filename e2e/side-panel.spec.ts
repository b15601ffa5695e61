/*
 * Checks the panel at the side of the workspace, first as a filter on the sources page and then as
 * the list of categories beside a live page. The first half works with stored sources; the second
 * uses a development page with fixed categories, whose buttons also switch the kind of page and
 * its state. Much of it follows the focus, since a panel that opens, closes or shrinks to nothing
 * must hand the focus on to a place from which the keyboard can continue.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

/**
 * Passed to test.use() below, which makes the program treat the arrow keys as those of a remote
 * control.
 */
const TV = 'Mozilla/5.0 (Linux; Android 12; BRAVIA 4K) AppleWebKit/537.36 Chrome/120.0 Safari/537.36';

/**
 * These are functions of the page and not fixed elements, so they find the current panel again
 * after a reload or a change of layout.
 */
const panel = (page: Page): Locator => page.locator('app-workspace-shell-context-sidebar aside');
const sources = (page: Page): Locator => page.getByRole('main').getByRole('listitem');
const popover = (page: Page): Locator => page.getByRole('dialog', { name: 'Choose category' });

test.describe('on the sources page', () => {
  test('the panel counts the sources of each kind and lists those of one', async ({ page }) => {
    await openWithSources(page);
    // A list of patterns demands as many buttons as patterns, in this order. The counts have to
    // agree too: one source of each of the three kinds makes 3 for All.
    await expect(panel(page).getByRole('button')).toHaveText([
      /All\s*3/,
      /M3U.*1/,
      /Xtream\s*1/,
      /Stalker\s*1/,
    ]);
    await panel(page).getByRole('button', { name: 'Xtream' }).click();
    await expect(sources(page)).toHaveText([/Home TV/]);
    await panel(page).getByRole('button', { name: 'All' }).click();
    await expect(sources(page)).toHaveCount(3);
  });

  test('it is chosen from by keyboard in the drawer of a narrow window', async ({ page }) => {
    // Set before the page is opened, so the panel starts as a closed drawer.
    await page.setViewportSize({ width: 600, height: 800 });
    await openWithSources(page);
    const toggle = page.getByRole('button', { name: 'Toggle the filters panel' });
    await expect(panel(page)).toBeHidden();
    await toggle.press('Enter');
    const choice = panel(page).getByRole('button', { name: 'Stalker' });
    // An opening drawer takes the focus when it is there.
    await expect(panel(page)).toBeFocused();
    // Presses Tab until the button has the focus, at most six times. The limit keeps a lost focus
    // from looping forever; Enter would then hit something else and the checks below would fail.
    for (let step = 0; step < 6 && !(await choice.evaluate((one) => one === document.activeElement)); step++)
      await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
    // Choosing closes the drawer, and the focus returns to the button that opened it.
    await expect(panel(page)).toBeHidden();
    await expect(toggle).toBeFocused();
    await expect(sources(page)).toHaveText([/Living room box/]);
  });

  test('its width stays', async ({ page }) => {
    await openWithSources(page);
    const width = async (): Promise<number | undefined> => (await panel(page).boundingBox())?.width;
    await expect.poll(width).toBe(290);
    // End on the separator takes the panel to its greatest width, from 290 to 440. The first poll
    // makes sure that it had its usual width before.
    await panel(page).getByRole('separator').press('End');
    await expect.poll(width).toBe(440);
    await page.reload();
    await expect.poll(width).toBe(440);
  });

  test.describe('with a remote control', () => {
    test.use({ userAgent: TV });

    test('the arrow keys lead into the panel', async ({ page }) => {
      await openWithSources(page);
      const choice = panel(page).getByRole('button', { name: 'Xtream' });
      // Two steps down from All pass M3U and arrive at Xtream, in the order that the first test
      // checks.
      await panel(page).getByRole('button', { name: 'All' }).focus();
      await page.keyboard.press('ArrowDown');
      await page.keyboard.press('ArrowDown');
      await expect(choice).toBeFocused();
      await page.keyboard.press('Enter');
      await expect(sources(page)).toHaveText([/Home TV/]);
      // To the right lies the main part. The focus must leave the panel altogether, not just move
      // to another of its buttons.
      await page.keyboard.press('ArrowRight');
      await expect(choice).not.toBeFocused();
      await expect(panel(page).locator(':focus')).toHaveCount(0);
    });
  });
});

test.describe('beside a live page', () => {
  const category = (page: Page, name: string): Locator =>
    panel(page).getByRole('button', { name, exact: true });
  const opener = (page: Page): Locator => page.getByRole('main').getByRole('button', { name: /^Category/ });

  // Waits until the current category is marked. Before that the page is still being built, and
  // clicks could go astray.
  test.beforeEach(async ({ page }) => {
    await page.goto('/dev/side-panel');
    await expect(category(page, 'Documentary 197')).toHaveAttribute('aria-current', 'true');
  });

  test('categories are searched, sorted and chosen', async ({ page }) => {
    await panel(page).getByRole('button', { name: 'Search', exact: true }).click();
    await expect(panel(page).getByRole('searchbox')).toBeFocused();
    await page.keyboard.type('HD');
    const found = panel(page).locator('[data-category-id]');
    // The search looks inside names, so "Sports UHD" is a hit for "HD" as well, and with the order
    // reversed it comes first.
    await expect(found).toHaveCount(16);
    await panel(page).getByRole('button', { name: 'Sort categories' }).click();
    await page.getByRole('menuitemradio', { name: 'Name Z-A' }).click();
    await expect(found.first()).toContainText('Sports UHD');
    await found.first().click();
    await expect(found.first()).toHaveAttribute('aria-current', 'true');

    // The second click closes the search, and the whole list returns with more than the 16 hits.
    // The order outlives this and the reload, as the first entry shows.
    await panel(page).getByRole('button', { name: 'Search', exact: true }).click();
    await expect.poll(() => found.count()).toBeGreaterThan(16);
    await page.reload();
    await expect(found.first()).toContainText('Sports UHD');
  });

  test('they make room, and are chosen from at a button meanwhile', async ({ page }) => {
    await panel(page).getByRole('button', { name: 'Hide categories' }).click();
    // A panel of no width could still be reached with Tab. Being inert keeps the keyboard out of
    // it, and the focus goes to the button that stands in for the panel.
    await expect(panel(page)).toHaveAttribute('inert');
    await expect.poll(async () => (await panel(page).boundingBox())?.width).toBe(0);
    await expect(opener(page)).toBeFocused();

    await page.keyboard.press('Enter');
    await expect(opener(page)).toHaveAttribute('aria-expanded', 'true');
    // The popover opens with the focus on the current category, so the user starts from where they
    // are.
    await expect(popover(page).getByRole('button', { name: 'Documentary 197' })).toBeFocused();
    await page.keyboard.press('Escape');
    await expect(popover(page)).toHaveCount(0);
    await expect(opener(page)).toBeFocused();

    await page.keyboard.press('Enter');
    await popover(page).getByRole('button', { name: 'Kids 71' }).click();
    await expect(popover(page)).toHaveCount(0);
    await expect(opener(page)).toHaveText('Category 5');

    await opener(page).click();
    await page.getByTestId('live-categories-popover-show-panel').click();
    await expect(panel(page).getByRole('button', { name: 'Hide categories' })).toBeFocused();
  });

  for (const theme of ['dark', 'light']) {
    test(`they are accessible in the ${theme} theme`, async ({ page }) => {
      await page.emulateMedia({ reducedMotion: 'reduce' });
      // Sets the theme by its class on the page, without touching any stored setting. It holds as
      // long as the page is not loaded again, which this test avoids.
      await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
      // Four states for two kinds of page make eight checks, and the message names the pair that
      // failed.
      for (const state of ['importing', 'loading', 'failed', 'ready']) {
        await page.getByRole('button', { name: state }).click();
        for (const kind of ['Stalker live', 'Xtream live']) {
          await page.getByRole('button', { name: kind }).click();
          expect(await accessibilityFaults(page, 'aside'), `${kind} ${state}`).toEqual([]);
        }
      }
      // The button for the popover is there only while the panel is hidden, so the panel has to go
      // first.
      await page.getByRole('button', { name: 'Hide categories' }).click();
      await opener(page).click();
      expect(await accessibilityFaults(page, 'app-workspace-live-categories-popover')).toEqual([]);
      await page.keyboard.press('Escape');
      for (const kind of ['Settings', 'Downloads']) {
        await page.getByRole('button', { name: kind }).click();
        expect(await accessibilityFaults(page, 'aside'), kind).toEqual([]);
      }
    });
  }
});
