/*
 * Checks the pages of films and series under `/dev/`: contrast and width in both themes, the main
 * button in low windows, a very long grid, and the marking and playing of titles. Each test loads
 * its page anew and builds on the example data shown there, such as a film left at 48:12 or a
 * season of ten episodes. Changed example data therefore changes the numbers and names expected
 * here.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

const PAGES = ['films', 'film', 'series'];

test.describe('pages of films and series', () => {
  // Half shown text has half the contrast.
  test.use({ contextOptions: { reducedMotion: 'reduce' } });

  // Two widths and two themes make four tests, and each goes through the three pages.
  for (const width of [1440, 600]) {
    for (const theme of ['dark', 'light']) {
      test(`are accessible and fit into ${width} px in the ${theme} theme`, async ({ page }) => {
        await page.setViewportSize({ width, height: 900 });
        for (const name of PAGES) {
          await page.goto(`/dev/${name}`);
          await page.getByRole('heading', { level: 1 }).waitFor();
          // The second argument of `toggle` sets the class outright, so the theme that the page
          // started with does not matter. Each `goto` brings a new document, so this is done for
          // each page.
          await page.evaluate(
            (isDark) => document.body.classList.toggle('dark-theme', isDark),
            theme === 'dark',
          );
          // Compared with an empty list and not by its length, so that a failure prints the faults
          // themselves.
          expect(await accessibilityFaults(page, 'body')).toEqual([]);
          // Runs in the browser. Content 640 px wide in a view of 600 px would give 40; at 0
          // nothing can be scrolled sideways.
          const excess = (): number =>
            document.documentElement.scrollWidth - document.documentElement.clientWidth;
          expect(await page.evaluate(excess)).toBe(0);
        }
      });
    }
  }
});

test('the main button of a film is in sight in low windows', async ({ page }) => {
  for (const [width, height] of [
    [1093, 500],
    [740, 304],
    [360, 540],
  ]) {
    await page.setViewportSize({ width, height });
    await page.goto('/dev/film');
    // Ratio 1 asks for the whole button. The check does not scroll, so the button must be in sight
    // as the page opens.
    await expect(page.getByRole('button', { name: 'Resume 48:12' })).toBeInViewport({ ratio: 1 });
  }
});

test('a category of 200,000 films is refined, and gone through with the arrow keys', async ({ page }) => {
  await page.goto('/dev/films');
  const film = (name: string): Locator => page.getByRole('button', { name, exact: true });
  await expect(page.getByText('200,000 items')).toBeVisible();
  await film('The white meridian').focus();
  await page.keyboard.press('ArrowRight');
  await expect(film('Harbour of foxes')).toBeFocused();
  // Pressing the key is part of the reading: each poll goes down one step and then tells how far
  // the grid has scrolled. Polling every 20 ms thus acts much like a key held down, until 4000 px
  // are passed.
  const down = async (): Promise<number> => {
    await page.keyboard.press('ArrowDown');
    return page.locator('app-grid-list').evaluate((one) => one.scrollTop);
  };
  await expect.poll(down, { intervals: [20] }).toBeGreaterThan(4000);
  // Finds nothing if the focus got lost on the way, for example with a card that was removed while
  // scrolling.
  await expect(page.locator('app-grid-card button:focus')).toBeInViewport({ ratio: 0.9 });

  await page.getByRole('button', { name: 'Refine' }).click();
  await page.getByRole('menuitemradio', { name: '8.0 and higher' }).click();
  // A sixth of 200,000, rounded down.
  await expect(page.getByText('33,333 items')).toBeVisible();
  // The grid had scrolled beyond 4000 px; the refined list has to begin at its top again.
  await expect.poll(() => page.locator('app-grid-list').evaluate((one) => one.scrollTop)).toBe(0);
  await page.getByRole('button', { name: 'Clear 8.0 and higher rating filter' }).click();
  await expect(page.getByText('200,000 items')).toBeVisible();
});

test('a film resumes, and its button then stops the other player', async ({ page }) => {
  await page.goto('/dev/film');
  await page.getByRole('button', { name: 'Resume 48:12' }).click();
  await expect(page.getByRole('button', { name: 'Stop MPV' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Start Over' })).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Mark as Watched' })).toBeDisabled();
});

test.describe('episodes', () => {
  // The exact name is needed because other buttons contain the name of an episode too, as `Mark as
  // Watched: Sand` does.
  const episode = (page: Page, name: string): Locator => page.getByRole('button', { name, exact: true });

  test.beforeEach(({ page }) => page.goto('/dev/series'));

  test('are marked one by one and as a season, which leads to no other season', async ({ page }) => {
    const tab = page.getByRole('tab', { name: 'Season 2' });
    await expect(tab).toHaveAttribute('aria-selected', 'true');
    await page.getByRole('button', { name: 'Mark as Watched: Sand' }).click();
    // The number counts the episodes still to be marked. With `Sand` marked, 7 of 10 are left, so
    // two were marked from the start. Once the whole season is unmarked, it is 10 again.
    await page.getByRole('button', { name: 'Mark season as watched (7)' }).click();
    await page.getByRole('button', { name: 'Mark season as unwatched' }).click();
    await expect(page.getByRole('button', { name: 'Mark season as watched (10)' })).toBeVisible();
    await expect(tab).toHaveAttribute('aria-selected', 'true');
  });

  test('are one tab stop, and the list that was chosen is there again', async ({ page }) => {
    await page.getByRole('button', { name: 'List view' }).click();
    await page.reload();
    await expect(page.getByRole('button', { name: 'List view' })).toHaveAttribute('aria-pressed', 'true');
    await episode(page, 'The spring').focus();
    await page.keyboard.press('ArrowDown');
    await expect(episode(page, 'First ferry')).toBeFocused();
    // The arrow keys move between the episodes, while Tab leaves them for a control that opens a
    // dialog. That `First ferry` is busy in the end shows that the dialog belonged to the episode
    // last focused.
    await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
    await page.getByRole('dialog').getByRole('button', { name: 'Play' }).click();
    await expect(episode(page, 'First ferry')).toHaveAttribute('aria-busy', 'true');
  });
});
