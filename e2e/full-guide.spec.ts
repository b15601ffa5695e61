/*
 * Exercises the full-screen guide on a development page, by keys, by mouse and with the user agent
 * of a TV. `open` sets the clock, loads the page and returns once the guide has scrolled to the
 * current time; the tests start from it. What the guide asks of its host is read from the page's
 * header by `lastEvent`, while `focused`, `rowOf` and `scrolled` tell where the user stands.
 * Expected names, counts and times follow from the page's fixed data and the fixed clock, so a
 * change to either breaks many lines here.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

/**
 * In Berlin, an hour ahead of UTC in winter, this is 20:57, the time that the guide shows.
 */
const NOW = new Date('2027-01-01T19:57:00Z');

test.use({ timezoneId: 'Europe/Berlin', reducedMotion: 'reduce' });

const guide = (page: Page): Locator => page.locator('app-epg-guide');
/**
 * The row is found by the exact name of its channel button, so `Fjord 2` doesn't also match `Fjord
 * 20`.
 */
const rowOf = (page: Page, channel: string): Locator =>
  guide(page)
    .getByRole('row')
    .filter({ has: page.getByRole('button', { name: channel, exact: true }) });
const focused = (page: Page): Locator => page.locator(':focus');
const lastEvent = (page: Page): Locator => page.locator('header output');
const scrolled = (page: Page): Promise<{ left: number; top: number }> =>
  guide(page)
    .locator('.scroller')
    .evaluate(({ scrollLeft, scrollTop }) => ({ left: scrollLeft, top: scrollTop }));

async function press(page: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

async function open(page: Page): Promise<void> {
  // The clock is set before the page loads, so that its first drawing already uses this time.
  await page.clock.setFixedTime(NOW);
  await page.goto('/dev/full-guide');
  await page.getByRole('button', { name: 'Open guide' }).click();
  // Waits until the guide has scrolled to the programme on air. Without this, keys and scroll
  // positions would meet a guide still on its way.
  await expect(rowOf(page, 'Piazza 2').locator('.is-now')).toBeInViewport();
}

for (const theme of ['dark', 'light']) {
  test(`is accessible in the ${theme} theme`, async ({ page }) => {
    await open(page);
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    // Faults are gathered with the name of their state and compared once at the end, so one run
    // reports all states. The states build on each other, hence the order of the steps matters.
    const faults: string[] = [];
    const scan = async (state: string, ...places: string[]): Promise<void> => {
      for (const fault of await accessibilityFaults(page, ...places)) faults.push(`${state}: ${fault}`);
    };
    await press(page, 'ArrowRight', 'ArrowRight');
    await scan('open', 'main');
    await guide(page).getByRole('button', { name: 'Compact rows' }).click();
    await guide(page).getByRole('button', { name: 'Channels shown' }).click();
    await expect(page.getByRole('menu')).toBeVisible();
    await scan('compact rows, open menu', 'main', '[role=menu]');
    // The open menu has to go before the fields behind it can be used.
    await press(page, 'Escape');
    await guide(page).getByPlaceholder('Search programmes…').fill('journal');
    await expect(guide(page).getByRole('listitem').first()).toBeVisible();
    await scan('results', 'main');
    await guide(page).getByPlaceholder('Search programmes…').fill('no such thing');
    await guide(page).getByPlaceholder('Filter channels…').fill('nothing');
    await expect(guide(page)).toContainText('No channels match "nothing"');
    await scan('nothing found', 'main');
    await page.getByRole('button', { name: 'Collapse player' }).click();
    await page.getByRole('button', { name: 'Map channel' }).click();
    await page.getByRole('dialog').getByRole('textbox').fill('river');
    await expect(page.getByRole('dialog')).toContainText('No EPG channels found');
    await scan('mapping', 'mat-dialog-container');
    expect(faults).toEqual([]);
  });
}

test('is driven by keys alone', async ({ page }) => {
  await open(page);
  // The current time stands in the first third, and the channel that plays near the top.
  await expect(guide(page).locator('.now')).toHaveText('20:57');
  await expect(rowOf(page, 'Piazza 2')).toBeInViewport({ ratio: 0.2 });

  await press(page, 'ArrowDown');
  // A name of nothing but the letter W: this neighbour of `Piazza 2` is found by its pattern,
  // whatever its length.
  await expect(focused(page)).toHaveAccessibleName(/^W+$/);
  await press(page, 'ArrowUp', 'ArrowRight');
  await expect(focused(page)).toHaveClass(/is-now/);
  const programme = await focused(page).locator('.title').innerText();
  await press(page, 'i');
  const card = page.getByRole('dialog');
  await expect(card).toContainText(programme);
  await press(page, 'Escape');
  await expect(card).toHaveCount(0);
  // Closing the card must hand the focus back to the programme it was opened from, or the next key
  // would go nowhere.
  await expect(focused(page)).toHaveClass(/is-now/);

  await press(page, 'PageDown');
  await expect(guide(page).locator('app-epg-day-stepper')).toContainText(/Sat,? 2 Jan/);
  // The line of the current time belongs to today, so it is gone on the next day.
  await expect(guide(page).locator('.now')).toHaveCount(0);
  await press(page, 'n');
  await expect(guide(page).locator('app-epg-day-stepper')).toContainText('Today');
  await expect(focused(page)).toHaveAccessibleName('Piazza 2');

  // Far below what was drawn.
  for (let row = 0; row < 30; row++) await press(page, 'ArrowDown');
  // `Piazza 2` is row 12 if numbers follow the rows: `Fjord 2`, two below it, reports 14 in other
  // tests. Thirty steps lead to 42, the number awaited after Enter.
  await expect(focused(page)).toHaveAccessibleName('Channel One 6');
  await expect(focused(page)).toBeInViewport({ ratio: 1 });
  await press(page, 'Enter');
  // Enter on a channel plays it and closes the guide, whereas a single click leaves the guide
  // open.
  await expect(guide(page)).toHaveCount(0);
  await expect(lastEvent(page)).toHaveText('activated: 42');
  await page.getByRole('button', { name: 'Open guide' }).focus();
  await press(page, 'Enter');
  await expect(rowOf(page, 'Channel One 6')).toContainText('Playing');
  // Opened again, the guide starts at the channel that plays now, not at the one it began with.
  await expect(focused(page)).toHaveAccessibleName('Channel One 6');
  await press(page, 'Escape');
  await expect(guide(page)).toHaveCount(0);
  await expect(focused(page)).toHaveAccessibleName('Open guide');
});

test('filters channels without losing the focused one, and Escape leaves step by step', async ({ page }) => {
  await open(page);
  // Two steps down lead to `Fjord 2` and one to the right to its programme. The filter `fjord`
  // keeps that row, so the focus mark must stay on it although its position in the list changes.
  await press(page, 'ArrowDown', 'ArrowDown', 'ArrowRight');
  const filter = guide(page).getByPlaceholder('Filter channels…');
  await filter.fill('fjord');
  // The count covers all rows that pass the filter, also those that aren't drawn.
  await expect(guide(page).getByRole('grid')).toHaveAttribute('aria-rowcount', '125');
  await expect(guide(page)).toContainText('125 / 1,000');
  await expect(guide(page).locator('.is-focused')).toContainText('Fjord 2');

  // In the field the arrows edit the text.
  await press(page, 'ArrowDown');
  await expect(guide(page).locator('.is-focused')).toContainText('Fjord 2');
  // The first Escape empties the field, the second leaves it, and only a later one, outside the
  // field, closes the guide.
  await press(page, 'Escape');
  await expect(filter).toHaveValue('');
  await press(page, 'Escape');
  await expect(filter).not.toBeFocused();
  await expect(guide(page)).toBeVisible();

  await guide(page).getByText('Only with EPG').click();
  await expect(guide(page).getByRole('grid')).toHaveAttribute('aria-rowcount', '728');
  // It would take the key.
  await page.mouse.move(0, 0);
  await expect(page.locator('mat-tooltip-component')).toHaveCount(0);
  await press(page, 'Escape');
  await expect(guide(page)).toHaveCount(0);
  await page.getByRole('button', { name: 'Open guide' }).click();
  // The switch must survive closing and opening the guide.
  await expect(guide(page).getByRole('switch')).toBeChecked();
});

test("the keys are the grid's also after a click on a button", async ({ page }) => {
  await open(page);
  await guide(page).getByRole('button', { name: 'Now', exact: true }).click();
  await press(page, 'ArrowRight');
  await expect(focused(page)).toHaveClass(/is-now/);
  // After this click the focus would rest on the button; a single Escape must still close the
  // guide.
  await guide(page).getByRole('button', { name: 'Now', exact: true }).click();
  await press(page, 'Escape');
  await expect(guide(page)).toHaveCount(0);
});

test('clicks play what is on, show the card of others, and watch from the archive', async ({ page }) => {
  await open(page);
  const row = rowOf(page, 'Fjord 2');
  await row.locator('.is-now').click();
  await expect(lastEvent(page)).toHaveText('activated: 14');
  // The row is still there to be read, as a click on what is on air leaves the guide open.
  await expect(row).toContainText('Playing');
  await row.getByRole('button', { name: 'Journal' }).hover();
  await row.getByRole('button', { name: 'Watch', exact: true }).last().click();
  await expect(lastEvent(page)).toHaveText('watch: Journal');
  await row.getByRole('button', { name: 'Concert from Oslo' }).click();
  await expect(page.getByRole('dialog')).toContainText('Fjord 2');
  await press(page, 'Escape');
  // It plays from the archive, so this is another request; a second click closes the guide.
  await row.getByRole('button', { name: 'Fjord 2', exact: true }).dblclick();
  await expect(guide(page)).toHaveCount(0);
  await expect(lastEvent(page)).toHaveText('activated: 14');
});

test('finds programmes and leads to their channel', async ({ page }) => {
  await open(page);
  const field = guide(page).getByPlaceholder('Search programmes…');
  await field.fill('weather');
  const hits = guide(page).getByRole('listitem');
  // The first hit lies two days back, so the search isn't limited to today or to what is still to
  // come.
  await expect(hits.first()).toContainText(/Wed,? 30 Dec, 06:30 · River HD 1/);
  await hits.first().getByRole('button').click();
  await expect(page.getByRole('dialog')).toContainText('River HD 1');
  await press(page, 'Escape');
  await expect(rowOf(page, 'River HD 1')).toBeInViewport({ ratio: 0.2 });
  // The Escape before has closed the card; this one moves the focus from the search to the channel
  // that the hit led to.
  await press(page, 'Escape');
  await expect(focused(page)).toHaveAccessibleName('River HD 1');
  // One letter is too short for a search and also clears the earlier hits.
  await field.fill('w');
  await expect(hits).toHaveCount(0);
});

test('keeps its place when zoom and rows change', async ({ page }) => {
  await open(page);
  const before = await scrolled(page);
  const zoom = guide(page).getByRole('slider', { name: 'Zoom' });
  await zoom.fill('480');
  const middle = 600;
  // Zoom goes from 240 to 480, so all distances double while the time in the middle, 600 pixels
  // from the left edge, stays put. From a left of 1000 the middle is at 1600, then at 3200, which
  // gives a new left of 2600. Up to 20 pixels of deviation are accepted.
  await expect
    .poll(async () => Math.abs((await scrolled(page)).left + middle - 2 * (before.left + middle)))
    .toBeLessThan(20);
  await guide(page).getByRole('button', { name: 'Compact rows' }).click();
  // Rows shrink from 60 to 44 pixels, and the top row must stay the same: 600 pixels, ten rows
  // down, become 440.
  await expect.poll(async () => (await scrolled(page)).top).toBe((before.top * 44) / 60);
  await zoom.fill('240');
  await expect.poll(async () => Math.abs((await scrolled(page)).left - before.left)).toBeLessThan(20);
});

test.describe('with the remote control of a TV', () => {
  // The page sees only the user agent of a TV; the keys are sent as from a keyboard.
  test.use({
    userAgent: 'Mozilla/5.0 (SMART-TV; Linux; Tizen 7.0) AppleWebKit/537.36 Chrome/108 TV Safari/537.36',
  });

  test('OK plays the channel that the arrows have reached', async ({ page }) => {
    await open(page);
    await rowOf(page, 'Piazza 2').getByRole('button', { name: 'Piazza 2', exact: true }).focus();
    await press(page, 'ArrowDown', 'ArrowDown');
    await expect(focused(page)).toHaveAccessibleName('Fjord 2');
    await expect(focused(page)).toBeInViewport({ ratio: 1 });
    await press(page, 'Enter');
    await expect(lastEvent(page)).toHaveText('activated: 14');
    await expect(guide(page)).toHaveCount(0);
  });
});
