/*
 * Checks the frame around the pages in a real layout: where rail, header and page lie at several
 * window sizes, who has the focus, and how the filters drawer and the search behave. The short
 * functions at the top build locators that are looked up anew at each use, so they stay valid
 * after a reload or navigation. Tests set the window size or media first and then open the
 * workspace through openWithSources, so the first layout already has the wanted conditions.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { storeSettings } from './support/settings.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const rail = (page: Page): Locator => page.getByRole('navigation').first();
const header = (page: Page): Locator => page.getByRole('banner');
const search = (page: Page): Locator => header(page).getByRole('searchbox', { name: 'Search' });
const drawer = (page: Page): Locator => page.getByRole('dialog', { name: 'Filters' });
const drawerToggle = (page: Page): Locator => page.getByRole('button', { name: 'Toggle the filters panel' });

// At 1440 and 780 px the rail is a column and the header takes the remaining width, for example
// 780 - 56 = 724. At 640 and 360 px the rail is a bar 52 px high with the header below it.
for (const [width, railBox, headerBox] of [
  [1440, { x: 0, y: 0, width: 60, height: 900 }, { x: 60, y: 0, width: 1380, height: 56 }],
  [780, { x: 0, y: 0, width: 56, height: 900 }, { x: 56, y: 0, width: 724, height: 56 }],
  [640, { x: 0, y: 0, width: 640, height: 52 }, { x: 0, y: 52, width: 640, height: 56 }],
  [360, { x: 0, y: 0, width: 360, height: 52 }, { x: 0, y: 52, width: 360, height: 56 }],
] as const) {
  test(`rail, header and page share a window of ${width} px`, async ({ page }) => {
    await page.setViewportSize({ width, height: 900 });
    await openWithSources(page);
    expect(await rail(page).boundingBox()).toEqual(railBox);
    expect(await header(page).boundingBox()).toEqual(headerBox);
    const main = await page.getByRole('main').boundingBox();
    // The page fills what is left under the header. At 640 px it begins at 52 + 56 = 108 and is
    // 900 - 52 - 56 = 792 px high.
    expect(main).toMatchObject({ y: headerBox.y + 56, height: 900 - headerBox.y - 56 });
    expect((main?.x ?? 0) + (main?.width ?? 0)).toBe(width);

    const controls = header(page).locator('button:visible, input:visible');
    const boxes = await controls.evaluateAll((all) => all.map((one) => one.getBoundingClientRect().toJSON()));
    for (const [at, box] of boxes.entries()) {
      expect(box.right).toBeLessThanOrEqual(width);
      // Each control must begin where the one before it ends, or further right. The first has no
      // predecessor, so it is held against the left edge of the header. This relies on document
      // order being the order from left to right.
      expect(box.left).toBeGreaterThanOrEqual(boxes[at - 1]?.right ?? headerBox.x);
    }
  });
}

// 641 is one pixel more than the width at which the table above has the rail on top.
for (const width of [641, 360]) {
  test(`a long name and the lock leave room to whoever searches at ${width} px`, async ({ page }) => {
    await page.setViewportSize({ width, height: 900 });
    const title = 'Everything that my provider sends to the living room';
    // The _id has to be the one in the address opened below.
    const source = { _id: 'long', title, url: 'http://127.0.0.1:9/list.m3u', count: 1 };
    await openWithSources(page, '/workspace/playlists/long/all', [source]);
    await storeSettings(page, { parentalLockEnabled: true });
    // The setting is stored after the page has started, so a reload lets the page start with it.
    await page.reload();
    await header(page).getByRole('button', { name: 'parental' }).waitFor();
    // The press goes to the text and not to the field, yet the field must get the focus.
    await header(page).getByText('search', { exact: true }).click();
    await expect(search(page)).toBeFocused();
    expect((await search(page).boundingBox())?.width).toBeGreaterThan(80);
  });
}

for (const colorScheme of ['light', 'dark'] as const) {
  test(`the first page is accessible in the ${colorScheme} theme`, async ({ page }) => {
    await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' });
    await page.goto('/');
    await page.getByRole('main').getByRole('button').first().waitFor();
    expect(await accessibilityFaults(page)).toEqual([]);
    await openWithSources(page);
    expect(await accessibilityFaults(page)).toEqual([]);
  });
}

test('colours of the system tell which page is open', async ({ page }) => {
  // With forced colours the browser replaces the page's colours by those of the system, so a mark
  // made only with the page's own background colour would vanish.
  await page.emulateMedia({ forcedColors: 'active' });
  await openWithSources(page);
  const ground = (name: string): Promise<string> =>
    rail(page)
      .getByRole('link', { name, exact: true })
      .evaluate((link) => getComputedStyle(link).backgroundColor);
  expect(await ground('Sources')).not.toBe(await ground('Dashboard'));
});

test("a ring shows that one of the kit's buttons has the focus", async ({ page }) => {
  await openWithSources(page);
  // Browsers show :focus-visible for focus set by script when the keyboard was used last. Without
  // this key press, button.focus() might bring no ring.
  await page.keyboard.press('Tab');
  for (const name of ['Open keyboard shortcuts', 'Add source']) {
    const button = page.getByRole('button', { name });
    // Checked before the focus too, so that an outline which is there all the time does not count
    // as a ring.
    await expect(button).toHaveCSS('outline-style', 'none');
    await button.focus();
    await expect(button).toHaveCSS('outline-style', 'solid');
  }
});

test('a press ends the tooltip that would cover what it opens', async ({ page }) => {
  await openWithSources(page);
  const tooltip = page.locator('mat-tooltip-component');
  await rail(page).getByRole('link', { name: 'Sources' }).hover();
  await expect(tooltip).toBeVisible();
  // The button is not released, so the tooltip has to go on the press and cannot wait for the
  // click.
  await page.mouse.down();
  await expect(tooltip).toHaveCount(0);
});

test('Tab begins in a page that was just opened', async ({ page }) => {
  await openWithSources(page);
  await page.getByRole('main').getByRole('button').first().waitFor();
  const focused = page.getByRole('main').locator(':focus');
  await page.keyboard.press('Tab');
  await expect(focused).toHaveCount(1);
  await rail(page).getByRole('link', { name: 'settings' }).focus();
  await page.keyboard.press('Enter');
  await page.getByRole('main').getByRole('radio').first().waitFor();
  await page.keyboard.press('Tab');
  await expect(focused).toHaveCount(1);
  // One step back must leave the page, which proves that Tab had landed on its first element and
  // not somewhere in the middle.
  await page.keyboard.press('Shift+Tab');
  await expect(focused).toHaveCount(0);
});

for (const [width, height] of [
  [360, 740],
  [740, 320],
  [911, 430],
]) {
  test(`all sections of a portal can be chosen in ${width} × ${height} px`, async ({ page }) => {
    await page.setViewportSize({ width, height });
    await openWithSources(page, '/workspace/stalker/box/vod');
    // all() does not wait for elements, so the links must be there before they are listed.
    await expect(rail(page).getByRole('link', { name: 'Advanced search' })).toBeVisible();
    // A trial click scrolls to the link and checks that it can be pressed, without leaving the
    // page.
    for (const link of await rail(page).getByRole('link').all()) await link.click({ trial: true });
  });
}

test('the rail begins at the top of a low window, and is one column without an open source', async ({
  page,
}) => {
  await page.setViewportSize({ width: 863, height: 360 });
  await openWithSources(page);
  const [first, ...others] = await rail(page)
    .getByRole('link')
    .evaluateAll((links) => links.map((link) => link.getBoundingClientRect().toJSON()));
  expect(first.y).toBeLessThan(20);
  // Equal left edges mean a single column.
  for (const { x } of others) expect(x).toBe(first.x);
});

test.describe('the drawer of a narrow window', () => {
  test.beforeEach(async ({ page }) => {
    await page.setViewportSize({ width: 600, height: 800 });
    await openWithSources(page);
    await drawerToggle(page).click();
    // The tests below send keys at once, so they need the focus to be in the drawer already.
    await expect(drawer(page).locator(':focus')).toHaveCount(1);
  });

  test('holds the focus while the rest is out of reach', async ({ page }) => {
    // contains() is also true for the element itself, so focus on the dialog as a whole counts as
    // inside.
    const isInside = (): Promise<boolean> =>
      drawer(page).evaluate((element) => element.contains(document.activeElement));
    await expect.poll(isInside).toBe(true);
    // Goes forwards and then backwards, so that the focus may escape at neither end.
    for (const key of ['Tab', 'Tab', 'Tab', 'Shift+Tab', 'Shift+Tab']) {
      await page.keyboard.press(key);
      expect(await isInside()).toBe(true);
    }
    // inert takes a region out of reach of both pointer and keyboard.
    for (const region of ['app-workspace-shell-rail', 'app-workspace-shell-header', 'main'])
      await expect(page.locator(region)).toHaveAttribute('inert');
  });

  test('closes with Escape and gives the focus back', async ({ page }) => {
    await page.keyboard.press('Escape');
    await expect(drawer(page)).toHaveCount(0);
    await expect(drawerToggle(page)).toBeFocused();
  });

  test('closes with a click beside it, and when the window grows', async ({ page }) => {
    // The position is counted from the corner of the backdrop and must lie beside the drawer, or
    // the drawer would cover the point.
    await page.getByTestId('context-drawer-backdrop').click({ position: { x: 500, y: 400 } });
    await expect(drawer(page)).toHaveCount(0);
    await drawerToggle(page).click();
    await expect(drawer(page)).toBeVisible();
    await page.setViewportSize({ width: 900, height: 800 });
    await expect(drawer(page)).toHaveCount(0);
    // After growing, the focus goes to the page and not to the toggle, unlike after Escape.
    await expect(page.getByRole('main')).toBeFocused();
    // An inert left behind would make the page unusable once the drawer is gone.
    await expect(page.getByRole('main')).not.toHaveAttribute('inert');
  });
});

test('the search is kept in the address', async ({ page }) => {
  await openWithSources(page);
  await search(page).fill('home');
  await expect(page).toHaveURL(/\/workspace\/sources\?q=home$/);
  await page.reload();
  await expect(search(page)).toHaveValue('home');
});

test('Ctrl+F is left to the browser', async ({ page }) => {
  await openWithSources(page);
  await page.evaluate(() => {
    // This listener is added to the window after the page has started, so it runs after those the
    // page has put there and sees whether one of them prevented the default. The result goes to
    // data-is-taken as text. If no key event came, the attribute would be missing and the check
    // would fail.
    addEventListener('keydown', ({ key, defaultPrevented }) => {
      if (key === 'f') document.body.dataset['isTaken'] = `${defaultPrevented}`;
    });
  });
  await page.keyboard.press('Control+f');
  await expect(page.locator('body')).toHaveAttribute('data-is-taken', 'false');
  await expect(search(page)).not.toBeFocused();
});
