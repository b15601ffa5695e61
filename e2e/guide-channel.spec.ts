/*
 * Checks the two views of one channel's guide, the horizontal timeline and the list by day, on a
 * development page whose buttons switch between sets of programmes. `open` fixes the clock and
 * loads the page, `press` chooses a set or works a control, and `lastEvent` reads what the views
 * ask of their host. Many checks are about position, so `offMiddle` measures in the page and is
 * polled until scrolling has come to rest. Times are those of Berlin, where the fixed clock shows
 * 20:57.
 */
import AxeBuilder from '@axe-core/playwright';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './support/test.ts';

const NOW = new Date('2027-01-01T19:57:00Z');

test.use({ timezoneId: 'Europe/Berlin' });

const timeline = (page: Page): Locator => page.locator('app-epg-timeline');
const list = (page: Page): Locator => page.locator('app-epg-list-view');
const lastEvent = (page: Page): Locator => page.locator('header output');
/**
 * The name must match in full, and the first match is taken, since both views can hold buttons of
 * the same name. Pass one of the views to limit the search to it.
 */
const press = (place: Page | Locator, name: string): Promise<void> =>
  place.getByRole('button', { name, exact: true }).first().click();
/** How far the middle of an element lies from the middle of the ribbon. */
const offMiddle = (element: Locator): Promise<number> =>
  element.evaluate((one) => {
    // With a ribbon from 0 to 1000 and a block from 300 to 500, the middles are 500 and 400 and
    // the result is 100. An element outside a ribbon is compared with itself and gives 0, so pass
    // only those within one.
    const [a, b] = [one, one.closest('.ribbon') ?? one].map((box) => box.getBoundingClientRect());
    return Math.abs(a.left + a.width / 2 - b.left - b.width / 2);
  });

async function open(page: Page, now = NOW): Promise<void> {
  await page.clock.setFixedTime(now);
  await page.goto('/dev/guide');
  await expect(timeline(page)).toBeVisible();
}

for (const theme of ['dark', 'light']) {
  test(`both views are accessible in the ${theme} theme`, async ({ page }) => {
    // Eleven scans run in one test, so it gets three times the usual time.
    test.slow();
    // Half shown text has half the contrast.
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await open(page);
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    const violations: string[] = [];
    const scan = async (state: string, place = 'main'): Promise<void> => {
      const result = await new AxeBuilder({ page }).include(place).analyze();
      // One entry per broken rule, with the first element as a sample, is enough to find the
      // place.
      violations.push(...result.violations.map(({ id, nodes }) => `${state}: ${id} ${nodes[0].html}`));
    };
    for (const state of [
      'untidy',
      'clips',
      'loading',
      'tomorrow',
      'm3u-needs-setup',
      'error',
      'days',
      'Archive',
    ]) {
      await press(page, state);
      await scan(state);
    }
    // The loop ended with a press on `Archive`, which takes the archive away, as the next test
    // shows. This second press brings it back for `Watch from start`.
    await press(page, 'Archive');
    await list(page).getByRole('button', { name: 'Watch from start' }).last().click();
    await scan('from the archive');
    await press(list(page), 'Show details about this program');
    await expect(page.getByRole('dialog')).toBeVisible();
    await scan('card', 'mat-dialog-container');
    // The dialog covers the page, so it has to close before the panel can be collapsed.
    await page.keyboard.press('Escape');
    await timeline(page).getByRole('button', { name: 'Collapse EPG panel' }).click();
    await scan('collapsed');
    expect(violations).toEqual([]);
  });
}

test('the programme on air is in the middle, and a click on it depends on the archive', async ({ page }) => {
  await open(page);
  const current = timeline(page).locator('.is-now');
  await expect(current).toContainText('20:15 – 21:45');
  // Polled, as the ribbon may still be moving when the block is already drawn.
  await expect.poll(() => offMiddle(current)).toBeLessThan(3);
  await current.getByRole('button', { name: 'The secret life of rivers' }).click();
  // With an archive, a click on the programme on air asks for it from its start; without one,
  // further below, the same click just asks for the live channel.
  await expect(lastEvent(page)).toHaveText('timeshift: The secret life of rivers');
  await press(page, 'Archive');
  await current.getByRole('button', { name: 'The secret life of rivers' }).click();
  await expect(lastEvent(page)).toHaveText('live');
  await expect(timeline(page).getByRole('note')).toContainText('Schedule only');
});

test('two quick steps lead two days on, and the days passed on the way do not show', async ({ page }) => {
  await open(page);
  const stepper = timeline(page).locator('app-epg-day-stepper');
  // The observer and its array live in the page, and the handle keeps the array within reach.
  // Later changes of the label are added to it, so even a text shown for a moment is found at the
  // end. The text node is changed in place, hence `characterData` with `subtree`.
  const shown = await stepper.locator('small').evaluateHandle((label) => {
    const texts: string[] = [];
    new MutationObserver(() => texts.push(label.textContent)).observe(label, {
      characterData: true,
      subtree: true,
    });
    return texts;
  });
  await press(stepper, 'Next day');
  // Pressed without waiting for the first step to finish; it must count from the day being headed
  // for, not from the one still in view.
  await press(stepper, 'Next day');
  // The name alone also matches earlier days, so the block must be a future one, and the last of
  // these is taken.
  const noon = timeline(page)
    .getByRole('button', { name: 'Matinee' })
    .and(page.locator('.is-future *'))
    .last();
  await expect(stepper).toContainText(/Sun,? 3 Jan/);
  // Leaves time for a late change of the label, which would show up as a third entry.
  await page.waitForTimeout(1200);
  // Joining the array puts a bare comma between entries, while a comma inside a date is followed
  // by a space. Removing only the latter makes `Sat, 2 Jan` and `Sat 2 Jan` equal and keeps the
  // entries apart.
  expect(String(await shown.jsonValue()).replaceAll(', ', ' ')).toBe('Sat 2 Jan,Sun 3 Jan');
  await expect(noon).toBeInViewport();

  // What the user scrolls to counts.
  await timeline(page).locator('.ribbon').hover();
  // The wheel acts where the pointer is, hence the hover before; a negative first value scrolls to
  // the left, towards earlier times.
  await page.mouse.wheel(-2500, 0);
  await expect(stepper).toContainText(/Sat,? 2 Jan/);
  await press(timeline(page), 'Jump to now');
  await expect(stepper).toContainText('Today');
  await expect.poll(() => offMiddle(timeline(page).locator('.is-now'))).toBeLessThan(3);
});

test('the wheel zooms around the pointer, and short programmes join until one asks for them', async ({
  page,
}) => {
  await open(page);
  await press(page, 'clips');
  const ribbon = timeline(page).locator('.ribbon');
  const zoom = timeline(page).locator('[data-zoom-level]');
  await ribbon.hover();
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, 300);
  await page.keyboard.up('Control');
  await expect(zoom).toHaveAttribute('data-zoom-level', 'day');
  const group = ribbon.getByRole('button', { name: '314 short progs' });
  await group.focus();
  await page.keyboard.press('Enter');
  await expect(zoom).toHaveAttribute('data-zoom-level', 'detail');
  // Of 314 clips counted from 1, number 158 has 157 before it and 156 after it. Opening the group
  // thus zooms in on its middle, and the focus moves there from the group's button, which no
  // longer exists at this level.
  const middle = ribbon.getByRole('button', { name: /Clip 158$/ });
  await expect(middle).toBeFocused();
  await expect.poll(() => offMiddle(middle)).toBeLessThan(30);
});

test('a card tells about a narrow programme for as long as its block is there', async ({ page }) => {
  await open(page);
  await press(page, 'clips');
  const card = page.getByRole('tooltip');
  await timeline(page)
    .locator('.is-now')
    .hover({ position: { x: 2, y: 60 } });
  await expect(card).toContainText('20:56 – 21:00 · 4 min');
  // Clicked by script so that the pointer stays where it is. A real click would leave the block,
  // and the card would close for that reason instead of the block's removal.
  await page.evaluate(() =>
    [...document.querySelectorAll('button')].find((one) => one.textContent === 'empty')?.click(),
  );
  await expect(card).toHaveCount(0);
});

test('what the card of a programme offers is done', async ({ page }) => {
  await open(page);
  // This programme ended at 20:15, before the fixed time, so it can be offered from the archive.
  const journal = timeline(page).locator('.block', { hasText: '19:00 – 20:15' }).last();
  await journal.hover();
  await press(journal, 'Show details about this program');
  await press(page.getByRole('dialog'), 'Download programme (TS)');
  await expect(lastEvent(page)).toHaveText('download-catchup: Journal');
});

test('the list goes day by day and leads back to what is on', async ({ page }) => {
  await open(page);
  const current = list(page).locator('[data-when=now]');
  await expect(current).toBeInViewport({ ratio: 1 });
  // From 20:57 to the end at 21:45 are 48 minutes.
  await expect(current).toContainText('48 min left');
  const rows = list(page).locator('.list');
  // Scrolling to the top takes the current programme out of view, which is what makes the strip
  // appear.
  await rows.evaluate((one) => one.scrollTo(0, 0));
  const strip = list(page).getByRole('button', { name: /^On now/ });
  await expect(strip).toBeVisible();
  await strip.click();
  await expect(strip).toHaveCount(0);
  await press(list(page), 'Previous day');
  await expect(list(page)).toContainText(/Thu,? 31 Dec/);
  // Another day starts at its top; only today is scrolled to the current programme.
  await expect.poll(() => rows.evaluate((one) => one.scrollTop)).toBe(0);
  await press(list(page), 'Now');
  await expect(current).toBeInViewport({ ratio: 1 });
});

test('a day without programmes leads to the nearest one that has some', async ({ page }) => {
  await open(page);
  await press(page, 'tomorrow');
  await press(timeline(page), 'Nearest day with programme');
  await expect(timeline(page)).toContainText(/Sat,? 2 Jan/);
  // The aim is a day rather than an exact programme, so the limit is far wider than for `Jump to
  // now`.
  await expect
    .poll(() => offMiddle(timeline(page).getByRole('button', { name: 'Matinee' })))
    .toBeLessThan(300);
  await expect(list(page)).toContainText('Matinee');
});

test('at midnight today is another day', async ({ page }) => {
  // `install` is used here because the clock must move on. It starts at 23:59 in Berlin, and 95
  // seconds later it is 35 seconds past midnight.
  await page.clock.install({ time: new Date('2027-01-01T22:59:00Z') });
  await page.goto('/dev/guide');
  const day = list(page).locator('app-epg-day-stepper');
  // Leads away from today and back, so that the day shown has been chosen by the user. At midnight
  // it must stay 1 January and merely lose the name `Today`, until `Now` is pressed.
  await press(day, 'Next day');
  await press(day, 'Previous day');
  await expect(day).toContainText(/TodayFri,? 1 Jan/);
  await page.clock.runFor(95_000);
  await expect(day).toContainText(/FriFri,? 1 Jan/);
  await press(list(page), 'Now');
  await expect(day).toContainText(/TodaySat,? 2 Jan/);
});

test('the Tab key enters the ribbon where the user looks', async ({ page }) => {
  await open(page);
  await press(page, 'weeks');
  const ribbon = timeline(page).locator('.ribbon');
  // The ribbon must have come to rest before its position is noted, or its own movement would look
  // like an effect of the Tab key.
  await expect.poll(() => offMiddle(timeline(page).locator('.is-now'))).toBeLessThan(3);
  const before = await ribbon.evaluate((one) => one.scrollLeft);
  await timeline(page).getByRole('button', { name: 'Next day' }).focus();
  await page.keyboard.press('Tab');
  await expect(ribbon.locator(':focus')).toBeInViewport();
  // The focus must go to a block that is already in view, so the ribbon has no reason to scroll.
  expect(await ribbon.evaluate((one) => one.scrollLeft)).toBe(before);
});

test.describe('with the remote control of a TV', () => {
  test.use({
    userAgent: 'Mozilla/5.0 (SMART-TV; Linux; Tizen 7.0) AppleWebKit/537.36 Chrome/108 TV Safari/537.36',
  });

  test('programmes, their details and the buttons are reached and pressed', async ({ page }) => {
    await open(page);
    const ribbon = timeline(page).locator('.ribbon');
    const focused = page.locator(':focus');
    await timeline(page).getByRole('button', { name: 'Jump to now' }).focus();
    await page.keyboard.press('ArrowDown');
    await expect(ribbon.locator(':focus')).toBeInViewport();
    const day = timeline(page).locator('app-epg-day-stepper');
    // How many programmes lie before the next day isn't fixed here, so the steps go on until the
    // date shows. The limit of 60 ends the loop if the focus gets stuck, and the expectation below
    // then fails.
    for (let step = 0; step < 60 && !(await day.textContent())?.includes('2 Jan'); step++) {
      await page.keyboard.press('ArrowRight');
    }
    await expect(day).toContainText(/Sat,? 2 Jan/);
    await expect(ribbon.locator(':focus')).toBeInViewport();

    await press(list(page), 'Now');
    // Only the starting point is set by script; from here the details button, the dialog and its
    // second button are reached by keys.
    await list(page).locator('[data-when=now] .open').focus();
    await page.keyboard.press('ArrowRight');
    await expect(focused).toHaveAccessibleName('Show details about this program');
    await page.keyboard.press('Enter');
    await expect(page.getByRole('dialog')).toContainText('The secret life of rivers');
    // The dialog opens with the focus on `Close`, so one step to the right leads to the button
    // that plays from the start.
    await expect(focused).toHaveText('Close');
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    await expect(lastEvent(page)).toHaveText('timeshift: The secret life of rivers');
  });
});
