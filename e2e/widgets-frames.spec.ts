/*
 * Checks the larger frames of the program on its /dev pages: empty states, side panels, search
 * pages and the detail page. The first tests look for accessibility faults in both themes and for
 * texts that overflow at three window widths. The later ones work a resizable panel, a list of
 * categories, a failed source, and the keys of a detail page, with a keyboard and as on a TV. They
 * judge by what can be seen from outside, such as focus, attributes, box sizes and what is left
 * after a reload, and poll where the page needs a moment.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { EXAMPLE_SOURCES, openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const SECTIONS = ['empty-states', 'side-panels', 'search-pages'];

async function openIn(page: Page, theme: string, address: string): Promise<void> {
  await page.goto(address);
  // An accessibility check of a page that has drawn nothing would find no faults, so the first
  // button is awaited.
  await page.locator('main button').first().waitFor();
  // The second argument of toggle sets the class instead of flipping it, so 'light' removes it
  // whatever the page began with. The flag is passed in because the callback runs in the browser
  // and cannot see theme.
  await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
}

for (const theme of ['dark', 'light']) {
  test.describe(`in the ${theme} theme`, () => {
    // Half shown text has half the contrast.
    test.use({ contextOptions: { reducedMotion: 'reduce' } });

    for (const section of SECTIONS) {
      test(`${section} are accessible`, async ({ page }) => {
        await openIn(page, theme, `/dev/widgets?only=${section}`);
        expect(await accessibilityFaults(page, 'main')).toEqual([]);
      });
    }

    test('detail pages are accessible in every state', async ({ page }) => {
      await openIn(page, theme, '/dev/detail');
      for (const state of ['film', 'broken', 'loading', 'failed', 'playing']) {
        // The name of a state is also the name of the button that brings it up.
        await page.getByRole('button', { name: state, exact: true }).click();
        expect(await accessibilityFaults(page, 'main')).toEqual([]);
      }
    });
  });
}

test('no text widens its widget, and none is taken for markup', async ({ page }) => {
  // This stands on the pages as plain text. If it were parsed, it would turn into an image element
  // and be missing from the text that expectToFit looks for.
  const markup = '<img src=x onerror=alert(1)>';
  for (const width of [1440, 600, 360]) {
    await page.setViewportSize({ width, height: 900 });
    for (const section of SECTIONS) {
      await page.goto(`/dev/widgets?only=${section}`);
      await expectToFit(page.locator('main'), markup);
    }
    await page.goto('/dev/detail');
    await page.getByRole('button', { name: 'long' }).click();
    await expectToFit(page.locator('main'), markup);
  }
});

/**
 * Waits for the text first, so that the width is measured with the text in place. Content of 372
 * pixels in a box of 360 gives 12 and fails, while content that fits gives 0.
 */
async function expectToFit(place: Locator, text: string): Promise<void> {
  await expect(place).toContainText(text);
  expect(await place.evaluate((one) => one.scrollWidth - one.clientWidth)).toBeLessThanOrEqual(0);
}

test.describe('a resizable panel', () => {
  const panel = (page: Page): Locator => page.locator('#side-panels aside');
  const handle = (page: Page): Locator => panel(page).getByRole('separator');
  // While the panel is not drawn there is no box, and 0 lets a poll try again instead of throwing.
  const width = async (page: Page): Promise<number> => (await panel(page).boundingBox())?.width ?? 0;

  test.beforeEach(async ({ page }) => {
    await page.goto('/dev/widgets?only=side-panels');
    await handle(page).scrollIntoViewIfNeeded();
  });

  test('follows the pointer within its bounds and keeps its width', async ({ page }) => {
    const box = await handle(page).boundingBox();
    if (!box) throw new Error('no handle');
    const [x, y] = [box.x + box.width / 2, box.y + 40];
    await page.mouse.move(x, y);
    await page.mouse.down();
    // 60 pixels to the right give 292, so the panel starts at 232. The 500 pixels downwards lead
    // off the handle's height and must not matter.
    await page.mouse.move(x + 60, y + 500);
    await expect.poll(() => width(page)).toBe(292);
    // 232 + 900 would be 1132, but the panel stops at its upper bound of 400.
    await page.mouse.move(x + 900, y);
    await expect(page.locator('body')).toHaveClass(/resizing-active/);
    await page.mouse.up();
    await expect(page.locator('body')).not.toHaveClass(/resizing-active/);
    // The button is up by now, so the way back to the start must not change the width any more.
    await page.mouse.move(x, y);
    await expect.poll(() => width(page)).toBe(400);

    await page.reload();
    await expect.poll(() => width(page)).toBe(400);
  });

  test('follows the arrow keys', async ({ page }) => {
    await handle(page).focus();
    await page.keyboard.press('ArrowRight');
    // One press adds 16 to the 232 pixels at the start.
    await expect(handle(page)).toHaveAttribute('aria-valuenow', '248');
    // Home goes to the lower bound, 180, which has to be kept over a reload just like a dragged
    // width.
    await page.keyboard.press('Home');
    await expect.poll(() => width(page)).toBe(180);
    await page.reload();
    await expect.poll(() => width(page)).toBe(180);
  });

  test('ends its drag when the system takes the finger away', async ({ page }) => {
    const box = await handle(page).boundingBox();
    const [x, y] = [(box?.x ?? 0) + 6, (box?.y ?? 0) + 40];
    const browser = await page.context().newCDPSession(page);
    // Raw touch events are sent over the protocol because the test needs a cancelled touch, which
    // a tap cannot give.
    await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
    await browser.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: x + 50, y }] });
    await expect.poll(() => width(page)).toBe(282);
    // A cancel takes no touch points. It has to end the drag as lifting the finger would, and the
    // 282 pixels reached so far (232 + 50) are kept.
    await browser.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] });
    await expect(page.locator('body')).not.toHaveClass(/resizing-active/);
    await page.reload();
    await expect.poll(() => width(page)).toBe(282);
  });
});

test('a list of categories shows the chosen one in its middle', async ({ page }) => {
  await page.goto('/dev/widgets?only=side-panels');
  const list = page.locator('#side-panels aside app-category-view');
  // Gives the distance in pixels between the middle of the list and that of the chosen row: 300
  // and 310 give 10, in either direction. Without a chosen row the result is NaN, which is not
  // below 2, so the poll goes on.
  const offMiddle = (): Promise<number> =>
    list.evaluate((one) => {
      const middle = (box: DOMRect | undefined): number => (box ? box.top + box.height / 2 : NaN);
      const chosen = one.querySelector('[aria-current]')?.getBoundingClientRect();
      return Math.abs(middle(one.getBoundingClientRect()) - middle(chosen));
    });
  await list.getByRole('button', { name: 'Kids' }).click();
  await expect.poll(offMiddle).toBeLessThan(2);
  // For this entry the list is expected at its very top, so it is measured by its offset and not
  // by its distance from the middle.
  await list.getByRole('button', { name: 'All channels' }).click();
  await expect.poll(() => list.locator('[data-rows]').evaluate((one) => one.scrollTop)).toBe(0);
});

test('a failed source can be removed, and leads to the start page then', async ({ page }) => {
  // Just one source is stored, so its removal leaves none, and the start page asks for a first one
  // at the end.
  await openWithSources(page, '/', EXAMPLE_SOURCES.slice(0, 1));
  // Storage belongs to an origin, so it can be written only after a page of the program has been
  // opened.
  await page.evaluate(() => localStorage.setItem('playlist-switcher:last-active-playlist-id', 'home'));
  await page.goto('/dev/widgets?only=empty-states');
  const failed = page.locator('#empty-states app-playlist-error-view').first();
  await failed.getByRole('button', { name: 'Playlist Settings' }).click();
  await expect(page.getByRole('dialog')).toContainText('Home TV');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await failed.getByRole('button', { name: 'Delete' }).click();
  // The last button of the dialog is the one that confirms.
  await page.getByRole('dialog').getByRole('button').last().click();
  await expect(page).toHaveURL(/workspace\/dashboard$/);
  await expect(page.getByRole('main')).toContainText('Add your first source');
});

test.describe('Escape on a detail page', () => {
  const back = (page: Page): Locator => page.getByRole('button', { name: 'Back', exact: true });
  // The page counts its steps back in a text, so a step too many shows as a wrong number.
  const wentBack = (page: Page): Locator => page.getByText('times back');
  const play = (page: Page): Promise<void> => page.getByRole('button', { name: 'Resume' }).click();
  const player = (page: Page): Locator => page.getByRole('button', { name: 'Close the player' });

  test.beforeEach(async ({ page }) => {
    await page.goto('/dev/detail');
    // Escape works only from inside the page, so the tests must not press it before the page has
    // the focus.
    await expect(page.getByRole('region', { name: 'The long way north' })).toBeFocused();
  });

  test('goes back, once for a press, and only from inside the page', async ({ page }) => {
    await page.keyboard.press('Escape');
    await expect(wentBack(page)).toHaveText('1 times back');
    // Neither Escape with Shift nor Escape on a button outside the page may count, so the number
    // stays at 1.
    await page.keyboard.press('Shift+Escape');
    await page.getByRole('button', { name: 'Theme' }).focus();
    await page.keyboard.press('Escape');
    await expect(wentBack(page)).toHaveText('1 times back');
  });

  test('closes the player from anywhere but a field or a menu, and the main button gets the focus', async ({
    page,
  }) => {
    await play(page);
    await expect(page.getByRole('region', { name: 'The long way north' })).toBeFocused();
    // While the player is open Escape belongs to it, so the title of the Back button does not
    // promise the key. It does again once the player is closed.
    await expect(back(page)).toHaveAttribute('title', 'Back');
    await page.getByLabel('Search in the player').focus();
    await page.keyboard.press('Escape');
    // A bare element with the role is enough to act as an open menu. The focus stays on the
    // player's button, so the mere presence of the menu has to hold the key back.
    await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<div role="menu">Menu</div>'));
    await player(page).focus();
    await page.keyboard.press('Escape');
    await expect(player(page)).toBeVisible();

    await page.evaluate(() => document.querySelector('[role=menu]')?.remove());
    // The focus has not moved since the last press. With the menu gone, the same key now closes
    // the player.
    await page.keyboard.press('Escape');
    await expect(player(page)).toHaveCount(0);
    await expect(page.getByRole('button', { name: 'Resume' })).toBeFocused();
    await expect(back(page)).toHaveAttribute('title', 'Back (Esc)');
    // The press was used up by the player and must not lead back as well.
    await expect(wentBack(page)).toHaveText('0 times back');
  });
});

test.describe('with the remote control of a TV', () => {
  // The user agent is the one thing here that marks the browser as a TV, and the arrow keys stand
  // for those of the remote control.
  test.use({
    userAgent: 'Mozilla/5.0 (SMART-TV; Linux; Tizen 7.0) AppleWebKit/537.36 Chrome/108 TV Safari/537.36',
  });

  test('the buttons of a detail page are reached and pressed', async ({ page }) => {
    await page.goto('/dev/detail');
    const resume = page.getByRole('button', { name: 'Resume' });
    await expect(resume).toBeVisible();
    // The number of presses that lead to the button is left open: up to six are tried, ending as
    // soon as it has the focus. The expectation after the loop fails if six were not enough.
    for (let press = 0; press < 6; press++) {
      if (await resume.evaluate((one) => one === document.activeElement)) break;
      await page.keyboard.press('ArrowDown');
    }
    await expect(resume).toBeFocused();
    await page.keyboard.press('ArrowRight');
    await expect(page.getByRole('button', { name: 'Favourite' })).toBeFocused();
    // Returns to 'Resume', so that Enter starts the player and not the neighbour's action.
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.press('Enter');
    await expect(page.getByRole('button', { name: 'Close the player' })).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(resume).toBeFocused();
  });

  test('categories are chosen', async ({ page }) => {
    await page.goto('/dev/widgets?only=side-panels');
    const category = (name: string): Locator =>
      page.locator('#side-panels aside').getByRole('button', { name });
    await category('News').focus();
    await page.keyboard.press('ArrowDown');
    await expect(category('Sports')).toBeFocused();
    await page.keyboard.press('Enter');
    await expect(category('Sports')).toHaveAttribute('aria-current', 'true');
  });
});
