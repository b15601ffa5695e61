/*
 * Checks the small widgets that lists, grids and rails are made of, one section of the
 * /dev/widgets page at a time. The function open loads a section and returns its locator, and the
 * tests then work inside it with pointer, keyboard or the keys of a remote control. What a widget
 * reports is read from the section's lastEvent text, the rest from focus, boxes and styles. Long
 * lists draw only a part of their rows, so the tests scroll far and wait for the rows they need.
 * Those about pictures hold back, break or count the requests, and have to set that up before the
 * pictures are asked for.
 */
import AxeBuilder from '@axe-core/playwright';
import type { Locator, Page, Route } from '@playwright/test';
import { expect, test } from './support/test.ts';

const TV = 'Mozilla/5.0 (SMART-TV; LINUX; Tizen 6.0) AppleWebKit/537.36 Chrome/76.0 TV Safari/537.36';
const SECTIONS = ['channel-rows', 'long-channel-list', 'content-cards', 'card-marks', 'rails', 'grid-states'];

/** Opens one section of the widgets page alone. */
async function open(page: Page, section: string): Promise<Locator> {
  await page.goto(`/dev/widgets?only=${section}`);
  const place = page.locator(`#${section}`);
  // The section is both the value in the address and the id of the element. Waiting for a visible
  // button spares callers from measuring a section that is still empty.
  await place.locator('button:visible').first().waitFor();
  return place;
}

/**
 * Holds the latest report only, such as 'clicked' or 'opened movie', so a later report replaces an
 * earlier one.
 */
const lastEvent = (place: Locator): Locator => place.locator('.last-event');

for (const theme of ['dark', 'light']) {
  test.describe(`in the ${theme} theme`, () => {
    // Without running transitions, contrast is measured on the final colours.
    test.use({ contextOptions: { reducedMotion: 'reduce' } });

    for (const section of SECTIONS) {
      test(`${section} are accessible`, async ({ page }) => {
        await open(page, section);
        await page.evaluate(
          (isDark) => document.body.classList.toggle('dark-theme', isDark),
          theme === 'dark',
        );
        const { violations } = await new AxeBuilder({ page }).include(`#${section}`).analyze();
        // Flattens the findings to one text per element, the rule's id and then the element's
        // HTML, so a failure names both.
        expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual([]);
      });
    }
  });
}

test('a grid of 100,000 films draws only those near the visible part', async ({ page }) => {
  const place = await open(page, 'large-grid');
  await place.getByRole('button', { name: 'Show all at once' }).click();
  await place.locator('.list').evaluate((one) => one.scrollTo(0, one.scrollHeight / 2));
  // Counts cards that overlap the height of the window: one from -50 to 150 counts, one that ends
  // at 0 does not.
  const inSight = (): Promise<number> =>
    place.locator('app-grid-card').evaluateAll((cards) => {
      const boxes = cards.map((card) => card.getBoundingClientRect());
      return boxes.filter(({ top, bottom }) => bottom > 0 && top < innerHeight).length;
    });
  // More than five in sight shows that the middle of the list is not blank, and fewer than 100 in
  // the page shows that the rest is not drawn. The poll has to come first, since count() does not
  // wait.
  await expect.poll(inSight).toBeGreaterThan(5);
  expect(await place.locator('app-grid-card').count()).toBeLessThan(100);
});

test.describe('pictures', () => {
  // Place and size of each button in the list, in document order. Comparing two readings shows any
  // shift, not only a change of size.
  const boxes = (place: Locator): Promise<unknown[]> =>
    place.locator('.list button').evaluateAll((buttons) =>
      buttons.map((button) => {
        const { x, y, width, height } = button.getBoundingClientRect();
        return [x, y, width, height];
      }),
    );
  /** Pictures that show without being there. */
  const broken = (place: Locator): Promise<number> =>
    place
      .locator('img:visible')
      .evaluateAll((images) => images.filter((image) => !(image as HTMLImageElement).naturalWidth).length);

  for (const section of ['long-channel-list', 'large-grid']) {
    test(`slow and broken ones leave ${section} as it is`, async ({ page }) => {
      const waiting: Route[] = [];
      // A route that is neither continued nor aborted leaves its picture loading for as long as
      // the test needs.
      await page.route('**/icon-192.png?*', (route) => void waiting.push(route));
      const place = await open(page, section);
      await expect.poll(() => waiting.length).toBeGreaterThan(5);
      const before = await boxes(place);
      // An image that is still loading has a natural width of 0, so it must stay invisible until
      // it has arrived.
      expect(await broken(place)).toBe(0);

      // Browsers differ in how many of those below they ask for, and when.
      const asked = waiting.map((route) => route.request().url());
      // At least six requests are held by now. One goes through and the others fail, so a good
      // picture stands among broken ones.
      const [first, ...others] = waiting;
      await first.continue();
      await Promise.all(others.map((route) => route.abort()));
      // Lists the pictures still in the page, but only those asked for up to that moment. Later
      // requests are still held and would blur the result. The addresses are handed over as an
      // argument, as the callback runs in the browser.
      const left = (): Promise<string[]> =>
        place
          .locator('img')
          .evaluateAll(
            (images, addresses) =>
              images.map((image) => (image as HTMLImageElement).src).filter((src) => addresses.includes(src)),
            asked,
          );
      // Only the picture that went through may keep its image element, and the failed ones have to
      // be taken out.
      await expect.poll(left).toEqual([asked[0]]);
      expect(await broken(place)).toBe(0);
      expect(await boxes(place)).toEqual(before);
    });
  }

  test('a row that becomes another channel loses its logo at once', async ({ page }) => {
    const place = await open(page, 'long-channel-list');
    await expect(place.locator('img:visible').first()).toBeVisible();
    // Set after the first logos are there: from now on no request is answered, so a logo seen
    // after the scroll could only belong to the channel the row showed before.
    await page.route('**/icon-192.png?*', () => undefined);
    // With rows of 68 pixels about 1470 lie above this offset, so Channel 1475 is among those in
    // view.
    await place.locator('.list').evaluate((one) => one.scrollTo(0, 100_000));
    await expect(place.getByRole('button', { name: 'Channel 1475', exact: true })).toBeVisible();
    await expect(place.locator('img:visible')).toHaveCount(0);
  });

  test('only those near the visible part are loaded', async ({ page }) => {
    let asked = 0;
    // Number turns true into 1 and false into 0, so only matching addresses are counted. The
    // listener comes before open, or the first requests would be missed.
    page.on('request', (request) => (asked += Number(request.url().includes('icon-192.png?'))));
    await open(page, 'long-channel-list');
    await page.waitForLoadState('networkidle');
    // The lower bound keeps the test from passing when no picture is loaded at all.
    expect(asked).toBeGreaterThan(5);
    expect(asked).toBeLessThan(40);
  });

  test('missing, broken and huge ones take the same room as others', async ({ page }) => {
    const place = await open(page, 'content-cards');
    // The sizes are made into texts because a Set compares objects by identity. Equal texts fall
    // together, and one entry means one size.
    const sizes = await place
      .locator('app-cover')
      .evaluateAll((covers) =>
        covers.map(({ clientWidth, clientHeight }) => `${clientWidth}x${clientHeight}`),
      );
    expect(new Set(sizes).size).toBe(1);
    await expect.poll(() => broken(place)).toBe(0);
  });
});

for (const [section, name] of [
  ['channel-rows', '.name'],
  ['content-cards', '.title'],
  ['grid-states', '.title'],
]) {
  test(`names of any kind stay text and fit in ${section}`, async ({ page }) => {
    const place = await open(page, section);
    // Holds tags and an escaped ampersand. The title must repeat it letter by letter, and no
    // element may arise from it.
    const markup = '<b onclick="alert(1)">Bold</b> &amp; <img src=x onerror=alert(1)>';
    const names = place.locator(name);
    await expect(names.filter({ hasText: markup }).first()).toHaveAttribute('title', markup);
    await expect(place.locator('b, img[src="x"]')).toHaveCount(0);

    // 300 letters without a space give no place to break the line, so the name has to be cut off
    // or it would widen the widget.
    const long = names.filter({ hasText: 'W'.repeat(300) }).first();
    await expect(long).toHaveAttribute('title', 'W'.repeat(300));
    expect(await long.evaluate((one) => getComputedStyle(one).overflow)).toBe('hidden');
    for (const width of [1440, 600, 360]) {
      await page.setViewportSize({ width, height: 900 });
      await expect
        .poll(() => place.evaluate((one) => one.scrollWidth - one.clientWidth))
        .toBeLessThanOrEqual(0);
    }
    // The pattern asks for at least one character, so a button that shows only an icon needs a
    // label too.
    for (const button of await place.getByRole('button').all())
      await expect(button).toHaveAccessibleName(/./);
  });
}

test('a channel row tells a click, a double click and a key press apart', async ({ page }) => {
  const place = await open(page, 'channel-rows');
  const row = place.getByRole('button', { name: 'Channel One' }).first();
  // Its very edge is a part of the row too.
  await place
    .locator('.channel-list-item')
    .first()
    .click({ position: { x: 2, y: 20 } });
  await expect(lastEvent(place)).toHaveText('clicked');
  // A double click also sends its single clicks, so 'activated' has to be what remains in the end.
  await row.dblclick();
  await expect(lastEvent(place)).toHaveText('activated');
  await row.press('Enter');
  await expect(lastEvent(place)).toHaveText('by keyboard');

  // Sets the text back to 'clicked' and puts the focus on the row. Two tab stops further, Space
  // must press the favourites button alone: if the key reached the row as well, the text would
  // read 'by keyboard'.
  await row.click();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  await expect(place.getByRole('button', { name: 'Add to favorites' }).first()).toBeFocused();
  await expect(lastEvent(place)).toHaveText('clicked');

  // One stop back is the row's programme, and Enter opens its card.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  const card = page.getByRole('dialog', { name: 'The secret life of rivers' });
  await expect(card).toContainText('20:15 – 21:45');
  await expect(card.getByRole('button')).toHaveText(['Close']);
  await page.keyboard.press('Escape');
  await expect(card).toBeHidden();
});

test('a long list is one tab stop, and the keys lead through its rows', async ({ page }) => {
  const list = (await open(page, 'long-channel-list')).getByRole('region', { name: 'Channels' });
  // A locator is looked up anew at each use, so this one follows the focus.
  const focused = list.locator(':focus');
  const row = (number: number): Locator =>
    list.getByRole('button', { name: `Channel ${number}`, exact: true });
  await row(1).focus();
  // The steps build on each other: from row 1 to the last, one up, back to the first and one down.
  // They leave the focus on row 2, where the paging below begins.
  for (const [key, number] of [
    ['End', 100_000],
    ['ArrowUp', 99_999],
    ['Home', 1],
    ['ArrowDown', 2],
  ] as const) {
    await page.keyboard.press(key);
    await expect(row(number)).toBeFocused();
  }
  // How far a page leads depends on the height of the list, so it is only checked that the focus
  // has moved and is fully in view. PageUp has to undo exactly that.
  await page.keyboard.press('PageDown');
  await expect(row(2)).not.toBeFocused();
  await expect(focused).toBeInViewport({ ratio: 1 });
  await page.keyboard.press('PageUp');
  await expect(row(2)).toBeFocused();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  // Two steps to the right reached the favourites button of row 2. ArrowDown keeps to that column,
  // so the focus is now on the same button of row 3.
  await page.keyboard.press('ArrowDown');
  await expect(list.getByRole('button', { name: 'Add to favorites' }).and(focused)).toBeVisible();
  // From inside a row, a single stop leads out of the list. Tab then returns to row 3, where the
  // focus was last, and not to the first row.
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByRole('link', { name: 'A list of 100,000 channels' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(row(3)).toBeFocused();

  const position = (): Promise<number> => list.evaluate((one) => one.scrollTop);
  // The wheel should add its full 9000 pixels, so the target is worked out before it turns.
  const top = (await position()) + 9000;
  await list.hover();
  await page.mouse.wheel(0, 9000);
  await expect.poll(position).toBe(top);
  // The row that had the focus is no longer drawn. Tabbing out of the list must work all the same.
  await expect(row(3)).toHaveCount(0);
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByRole('link', { name: 'A list of 100,000 channels' })).toBeFocused();
  // Row 3 cannot take the focus back, so a row in view has to, and the list must not jump to get
  // there.
  await page.keyboard.press('Tab');
  await expect(focused).toBeInViewport({ ratio: 1 });
  expect(await position()).toBe(top);
});

test('channel rows keep their height and drop what has no room', async ({ page }) => {
  const place = await open(page, 'channel-rows');
  // The Set keeps each height once, with the placeholder rows included, so a placeholder of a
  // height of its own would show up as a third value.
  const heights = await place
    .locator('app-channel-list-item, app-channel-list-item-skeleton')
    .evaluateAll((rows) => [...new Set(rows.map((row) => row.getBoundingClientRect().height))]);
  expect(heights.sort()).toEqual([52, 68]);

  const narrow = place
    .locator('app-widget-state', { hasText: 'In narrow lists' })
    .locator('.channel-list-item');
  // Gives 1 for each row that shows the part and 0 where it is hidden or not there at all.
  const shown = (part: string): Promise<number[]> =>
    narrow.evaluateAll(
      (rows, selector) => rows.map((row) => Number(row.querySelector(selector)?.checkVisibility() ?? false)),
      part,
    );
  // At 340, 300, 260 and 200 px, each with its programme and without.
  expect(await shown('.stop')).toEqual([1, 0, 0, 0, 0, 0, 0, 0]);
  // Read in pairs: the start time holds out down to 260 pixels and is gone at 200. Rows without a
  // programme have none at any width.
  expect(await shown('.start')).toEqual([1, 0, 1, 0, 1, 0, 0, 0]);
  // At 260 pixels the logo makes way in the row with a programme, while the row without one still
  // has room for it.
  expect(await shown('.logo')).toEqual([1, 1, 1, 1, 0, 1, 0, 0]);
  expect(await shown('.actions')).toEqual([1, 1, 1, 1, 1, 1, 1, 0]);
});

test('cards open and go by keyboard, without scrolling the page', async ({ page }) => {
  const place = await open(page, 'content-cards');
  await place.getByRole('button', { name: 'Harbour lights' }).first().focus();
  await page.keyboard.press('Space');
  await expect(lastEvent(place)).toHaveText('opened movie');
  // Space scrolls a page by default, so the offset shows whether the card kept the key to itself.
  expect(await page.locator('app-widgets-page').evaluate((one) => one.scrollTop)).toBe(0);
  // The next stop is the card's remove button. If Enter opened the card after removing it, the
  // text would say so instead.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(lastEvent(place)).toHaveText('removed movie');
});

test('covers stand alone when the user wants it, except for channels and searches', async ({ page }) => {
  const place = await open(page, 'content-cards');
  await page.getByRole('button', { name: 'Cover titles' }).click();
  // The cards are taken by their order in the section: the first is a film, the second is skipped,
  // the third is a channel.
  const [film, , channel] = await place.locator('app-content-card').all();
  await expect(channel.locator('.title')).not.toHaveClass(/visually-hidden/);
  const title = film.locator('.overlay');
  // The title is still there but transparent, until the pointer rests on the card.
  await expect(title).toHaveCSS('opacity', '0');
  await film.hover();
  await expect(title).toHaveCSS('opacity', '1');
  // Without a picture the title is all there is.
  await expect(
    place.locator('app-content-card', { hasText: 'Second orbit' }).first().locator('.title'),
  ).toHaveCSS('opacity', '1');
});

for (const direction of ['ltr', 'rtl']) {
  test(`a rail scrolls with its buttons, ${direction}`, async ({ page }) => {
    // Runs in the browser before the page's own scripts. It cannot see the test's variables, so
    // the direction is handed over as an argument.
    await page.addInitScript((dir) => {
      document.addEventListener('DOMContentLoaded', ({ target }) => {
        const root = (target as Document).documentElement;
        // This goes through the built-in setter and writes the attribute. The property defined
        // after it hides that setter, so later assignments change a plain value and leave the
        // attribute alone.
        root.dir = dir;
        // The program may set that of its language later.
        Object.defineProperty(root, 'dir', { value: dir, writable: true });
      });
    }, direction);
    const place = await open(page, 'rails');
    const rail = place.locator('app-content-rail-shell').first();
    // The classes name real sides. In a right-to-left page the rail begins on the right, so
    // 'right' is the button that has to be hidden at first.
    const [start, end] = direction === 'ltr' ? ['left', 'right'] : ['right', 'left'];
    await rail.locator('.viewport').hover();
    await expect(rail.locator(`.${start}`)).toBeHidden();
    const forth = rail.locator(`.${end}`);
    await expect(forth).toBeVisible();
    // It goes with the last step, and a step takes its time.
    await expect(async () => {
      // The button may vanish just before the click, so a click that fails is ignored. The check
      // after it decides whether toPass goes round again.
      await forth.click({ timeout: 1000 }).catch(() => undefined);
      await expect(forth).toBeHidden({ timeout: 1000 });
    }).toPass({ timeout: 60_000 });
    await expect(rail.getByText('Film 24')).toBeInViewport();
    await expect(rail.locator(`.${start}`)).toBeVisible();
    // Both buttons are in the page though neither is visible. The count comes first, or the check
    // after it would pass with wrong class names too.
    await expect(place.locator('app-content-rail-shell').last().locator('.left, .right')).toHaveCount(2);
    await expect(
      place.locator('app-content-rail-shell').last().locator('.left:visible, .right:visible'),
    ).toHaveCount(0);
  });
}

test('a grid has cards wherever it is scrolled to, also after they changed their size', async ({ page }) => {
  const list = (await open(page, 'large-grid')).locator('.list');
  await page.getByRole('button', { name: 'Show all at once' }).click();
  // Tells whether a card lies at the middle of the list or 40 pixels to the right and below.
  // Outside the window elementFromPoint gives null, which counts as no card.
  const cardInMiddle = (): Promise<boolean> =>
    list.evaluate((one) => {
      const { x, y, width, height } = one.getBoundingClientRect();
      // Beside the middle, where there may be a gap.
      const places = [0, 40].map((aside) => [x + width / 2 + aside, y + height / 2 + aside]);
      return places.some(([left, top]) => document.elementFromPoint(left, top)?.closest('app-grid-card'));
    });
  // Two jumps down and one far back up, so that both directions are covered.
  for (const top of [500_000, 3_000_000, 40_000]) {
    await list.evaluate((one, to) => one.scrollTo(0, to), top);
    await expect.poll(cardInMiddle).toBe(true);
  }
  await page.getByRole('button', { name: 'Cover size' }).click();
  // Awaited so that the next look is taken with the new size. The offset stays in pixels while the
  // rows change their height, so other cards have to be drawn there.
  await expect(page.locator('html')).toHaveAttribute('data-cover-size', 'large');
  await expect.poll(cardInMiddle).toBe(true);
  await page.setViewportSize({ width: 600, height: 900 });
  await expect.poll(cardInMiddle).toBe(true);
});

test('the keys that scroll a grid go on working when the focused card is gone', async ({ page }) => {
  const list = (await open(page, 'large-grid')).locator('.list');
  await page.getByRole('button', { name: 'Show all at once' }).click();
  await list.getByRole('button', { name: 'Film 2', exact: true }).focus();
  const top = (): Promise<number> => list.evaluate((one) => one.scrollTop);
  // Each press has to bring the list past another 400 pixels, so after the sixth it is beyond
  // 2400. Waiting after each one also shows which press had no effect.
  for (let press = 1; press <= 6; press++) {
    await page.keyboard.press('PageDown');
    await expect.poll(top).toBeGreaterThan(press * 400);
  }
  // The card of Film 2 has been left far behind. Tab has to find a button within the list even so.
  await page.keyboard.press('Tab');
  await expect(list.locator('button:focus')).toHaveCount(1);
});

test.describe('with a remote control', () => {
  test.use({ userAgent: TV });

  const control = (page: Page, name: string): Locator => page.getByRole('button', { name, exact: true });

  test('every card of a long grid and every channel of a long list is reached', async ({ page }) => {
    await open(page, 'large-grid');
    await control(page, 'Film 1').focus();
    await page.keyboard.press('ArrowRight');
    await expect(control(page, 'Film 2')).toBeFocused();
    for (let row = 1; row <= 40; row++) {
      // With eight cards to a row, the one below Film 2 is Film 10, and the last of the 40 steps
      // ends at Film 322.
      const below = control(page, `Film ${2 + 8 * row}`);
      // No thumb is as quick as a test.
      await expect(below).toBeAttached();
      await page.keyboard.press('ArrowDown');
      await expect(below).toBeFocused();
    }

    await open(page, 'long-channel-list');
    await control(page, 'Channel 1').focus();
    // One channel to a row here, so 39 presses lead from Channel 1 to Channel 40, which Enter then
    // chooses.
    for (let row = 2; row <= 40; row++) {
      const below = control(page, `Channel ${row}`);
      await expect(below).toBeAttached();
      await page.keyboard.press('ArrowDown');
      await expect(below).toBeFocused();
    }
    await page.keyboard.press('Enter');
    await expect(control(page, 'Channel 40')).toHaveAttribute('aria-current', 'true');
  });

  test('OK opens a card once, and reaches the buttons of a row', async ({ page }) => {
    const cards = await open(page, 'content-cards');
    await cards.getByRole('button', { name: 'Harbour lights' }).first().focus();
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    // To the right there may be the card's own remove button or the next card, so either report
    // will do. 'opened movie' would mean that the first card took the key.
    await expect(lastEvent(cards)).toHaveText(/removed movie|opened series/);

    const rows = await open(page, 'channel-rows');
    await rows.getByRole('button', { name: 'Channel One' }).first().focus();
    // The first step reaches the row's programme and the second its favourites button, which must
    // keep the focus after Enter.
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    await expect(rows.getByRole('button', { name: 'Add to favorites' }).first()).toBeFocused();
  });
});
