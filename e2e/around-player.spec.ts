/*
 * Drives the development page /dev/widgets, one section at a time, and checks the channel and
 * episode list of a fullscreen player, the radio player, the cards of external players and the
 * notice about the other window. Tests load their section through open, and the fullscreen ones
 * through fillScreen, which calls it. Small helpers return locators or a sample of the page's
 * state; since playback and the panel change some time after an input, such samples are mostly
 * repeated with expect.poll. What a widget reports is read from the element with the class
 * last-event. The demo fixture gives the base address of the streams.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

const TV = 'Mozilla/5.0 (SMART-TV; LINUX; Tizen 6.0) AppleWebKit/537.36 Chrome/76.0 TV Safari/537.36';

/**
 * The source is percent-encoded because it can carry a query of its own: the & in ?fail=hang&n=
 * would otherwise end the src parameter. The section goes as it stands into both the address and
 * an id selector, so it has to be valid in both. The wait for a visible button means that a caller
 * can press keys as soon as this returns.
 */
async function open(page: Page, section: string, src = ''): Promise<Locator> {
  await page.goto(`/dev/widgets?only=${section}&src=${encodeURIComponent(src)}`);
  const place = page.locator(`#${section}`);
  await place.locator('button:visible').first().waitFor();
  return place;
}

test.describe('the list of a fullscreen player', () => {
  const drawer = (page: Page): Locator => page.locator('.fullscreen-channel-panel');
  // The panel stays in the page while it is closed, so its presence says nothing; the inert
  // attribute tells the two states apart. This takes one sample and does not wait for a state.
  // Poll it after an input that should change the state, and read it once where the state should
  // have stayed as it was.
  const isOpen = (page: Page): Promise<boolean> =>
    drawer(page).evaluate((panel) => !panel.hasAttribute('inert'));
  const edge = (page: Page, name = 'Channel list'): Locator =>
    page.getByRole('button', { name, exact: true });
  const chosen = (page: Page): Locator => page.locator('.last-event');

  // Returns when exactly one panel is in the page, without looking whether it is open. It loads
  // the page anew each time, so a test may call it repeatedly.
  async function fillScreen(page: Page, kind: 'Channels' | 'Episodes'): Promise<void> {
    await open(page, 'fullscreen-panel');
    // Where it begins, at the edge, the mouse would open the list.
    await page.mouse.move(60, 600);
    // A click would move the mouse to the button and give up the position just chosen. Enter
    // leaves it at 60, 600.
    await page.getByRole('button', { name: `${kind} in fullscreen` }).press('Enter');
    await expect(drawer(page)).toHaveCount(1);
  }

  test('opens for a mouse that rests at the edge, and closes when it has gone', async ({ page }) => {
    await fillScreen(page, 'Channels');
    await page.mouse.move(600, 300);
    // Four steps take x from 600 over 455, 310 and 165 to 20, so the page sees a pointer that
    // travels to the edge instead of one that appears there.
    await page.mouse.move(20, 300, { steps: 4 });
    await expect.poll(() => isOpen(page)).toBe(true);
    await drawer(page).getByRole('button', { name: 'More' }).click();
    // The menu item is looked up on the whole page, not inside the drawer. A mouse that rests on
    // it must still count as using the list.
    await page.getByRole('menuitem', { name: 'Hide the list' }).hover();
    // A fixed wait, because a poll for true would succeed at once, before a delayed closing had
    // its chance.
    await page.waitForTimeout(1500);
    expect(await isOpen(page)).toBe(true);
    // This Escape belongs to the menu alone, and the list behind it has to stay.
    await page.keyboard.press('Escape');
    await expect(page.getByRole('menu')).toHaveCount(0);
    expect(await isOpen(page)).toBe(true);
    await drawer(page).getByText('Piazza').click();
    await expect(chosen(page)).toHaveText('Piazza');
    await page.mouse.move(900, 300, { steps: 4 });
    await expect.poll(() => isOpen(page)).toBe(false);
  });

  test('opens and closes with a key, and is searched', async ({ page }) => {
    await fillScreen(page, 'Channels');
    await page.keyboard.press('c');
    // A locator is resolved at each use, so this one also finds the search field of the panel that
    // the second entry into fullscreen creates.
    const field = drawer(page).getByRole('searchbox', { name: 'Search channels' });
    await expect(field).toBeFocused();
    await page.keyboard.type('cha');
    // Given an array, the assertion wants some row with this text and lets further rows pass, so
    // other hits for "cha" do no harm.
    await expect(drawer(page).locator('app-channel-list-item')).toContainText(['Channel One']);
    await drawer(page).getByRole('button', { name: 'Clear search' }).press('Enter');
    await expect(field).toBeFocused();
    // Eight rows are the whole list, which shows that the filter went away together with the text.
    await expect(drawer(page).locator('app-channel-list-item')).toHaveCount(8);
    await field.fill('river');
    // One Escape closes the list even with text in the field. The word left behind serves the last
    // check below, where a new panel must begin with an empty search.
    await page.keyboard.press('Escape');
    await expect.poll(() => isOpen(page)).toBe(false);

    await page.evaluate(() => document.exitFullscreen());
    await expect(drawer(page)).toHaveCount(0);
    await page.getByRole('button', { name: 'Channels in fullscreen' }).press('Enter');
    await edge(page).press('Enter');
    await expect(field).toBeFocused();
    await expect(field).toHaveValue('');
  });

  test('shows the episode that plays in its middle', async ({ page }) => {
    await fillScreen(page, 'Episodes');
    const playing = drawer(page).locator('[aria-current]');
    // Gives the distance in pixels between the middle of the row and that of its parent. Top plus
    // bottom is twice the middle, hence the division by two. A row from 300 to 360 in a parent
    // from 100 to 540 gives 660 less 640, which is 20, so it lies 10 pixels off. Another element
    // wrapped around the row would become the parent and change what is measured.
    const distance = (): Promise<number> =>
      playing.evaluate((row) => {
        const inner = row.getBoundingClientRect();
        const outer = row.parentElement?.getBoundingClientRect();
        return Math.abs(inner.top + inner.bottom - (outer?.top ?? 0) - (outer?.bottom ?? 0)) / 2;
      });
    await page.keyboard.press('c');
    // With episodes the focus goes to the panel itself, not to a search field as it does with
    // channels.
    await expect(drawer(page)).toBeFocused();
    await expect(playing).toContainText('S02E06');
    // Polled because scrolling can still be under way; the limit of two pixels leaves room for
    // rounding.
    await expect.poll(distance).toBeLessThan(2);

    await drawer(page).getByRole('tab', { name: 'Season 2' }).focus();
    // The arrow moves on to the next tab and Enter chooses it. Its episodes fail to load at first,
    // which brings up the message and the Retry button.
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    await expect(drawer(page).getByRole('alert')).toHaveText('The episodes could not be loaded.');
    await drawer(page).getByRole('button', { name: 'Retry' }).click();
    await expect(chosen(page)).toHaveText('Season 3');
    await drawer(page).getByRole('button', { name: 'Back to playing episode' }).click();
    await expect.poll(distance).toBeLessThan(2);

    // Choosing the episode that already plays leaves the list open, while choosing another one
    // closes it.
    await playing.click();
    expect(await isOpen(page)).toBe(true);
    await drawer(page).getByRole('button', { name: 'S02E05' }).click();
    await expect.poll(() => isOpen(page)).toBe(false);
    await page.keyboard.press('c');
    // The locator goes by aria-current, so after the change it finds the row of the new episode,
    // which must again be in the middle.
    await expect(playing).toContainText('S02E05');
    await expect.poll(distance).toBeLessThan(2);
  });

  test('everybody can use it', async ({ page }) => {
    // An element examined halfway through a fade can have other colours than at rest, so the page
    // is asked for less motion.
    await page.emulateMedia({ reducedMotion: 'reduce' });
    for (const kind of ['Channels', 'Episodes'] as const) {
      await fillScreen(page, kind);
      // Each kind is examined twice, closed and then opened with the key. The second argument of
      // expect is the label that a failure shows.
      expect(await accessibilityFaults(page, 'app-fullscreen-channel-panel'), 'closed').toEqual([]);
      await page.keyboard.press('c');
      expect(await accessibilityFaults(page, 'app-fullscreen-channel-panel'), kind).toEqual([]);
      await page.evaluate(() => document.exitFullscreen());
    }
  });

  test.describe('with a finger', () => {
    // A tap needs a context with touch turned on, and the small viewport is what the measurements
    // below are based on.
    test.use({ hasTouch: true, viewport: { width: 400, height: 700 } });

    test('opens with a tap on the edge and closes with one beside it', async ({ page }) => {
      await fillScreen(page, 'Channels');
      await edge(page).tap();
      await expect.poll(() => isOpen(page)).toBe(true);
      // A finger leaves no pointer resting on the list, so a list that closed for want of one
      // would be gone after this wait.
      await page.waitForTimeout(1500);
      expect(await isOpen(page)).toBe(true);
      // The panel keeps 8 pixels from the left, top and bottom: 700 less 16 is 684. It ends at 8 +
      // 348 = 356, so the tap at 385 falls beside it, in the 44 pixels that remain.
      expect(await drawer(page).boundingBox()).toEqual({ x: 8, y: 8, width: 348, height: 684 });
      await page.touchscreen.tap(385, 300);
      await expect.poll(() => isOpen(page)).toBe(false);
    });
  });

  test.describe('with a remote control', () => {
    test.use({ userAgent: TV });

    test('is reached from the controls', async ({ page }) => {
      await page.emulateMedia({ reducedMotion: 'reduce' });
      await fillScreen(page, 'Channels');
      await page.getByRole('button', { name: 'Pause' }).focus();
      // The left arrow has to lead from the player's controls to the edge button. Enter there puts
      // the focus on a channel, where the same button without the television's user agent puts it
      // in the search field.
      await page.keyboard.press('ArrowLeft');
      await expect(edge(page)).toBeFocused();
      await page.keyboard.press('Enter');
      await expect(drawer(page).getByRole('button', { name: 'River HD' })).toBeFocused();
      await page.keyboard.press('Enter');
      await expect(chosen(page)).toHaveText('River HD');
      await page.keyboard.press('Escape');
      await expect.poll(() => isOpen(page)).toBe(false);
    });
  });
});

test.describe('radio', () => {
  // An element stops being paused as soon as play is called, before there is any sound, so its
  // time must have moved as well.
  const audio = (page: Page) =>
    page.locator('audio').evaluate((element: HTMLAudioElement) => ({
      isPlaying: !element.paused && element.currentTime > 0,
      volume: element.volume,
    }));
  const button = (page: Page, name: string): Locator => page.getByRole('button', { name, exact: true });

  test('plays on to the next station, and comes back from silence', async ({ page, demo }) => {
    await open(page, 'radio', `${demo}/radio/1.mp3`);
    await expect.poll(() => audio(page)).toEqual({ isPlaying: true, volume: 1 });
    await page.keyboard.press('ArrowDown');
    await expect.poll(() => audio(page)).toMatchObject({ volume: 0.95 });
    await page.keyboard.press('m');
    await expect.poll(() => audio(page)).toMatchObject({ volume: 0 });

    // Another player finds it silent, and still has to get its sound back.
    await page.reload();
    await expect.poll(() => audio(page)).toEqual({ isPlaying: true, volume: 0 });
    await button(page, 'Unmute').click();
    // The player started at volume 0 and is expected to come back at 0.5, not at the 0.95 that was
    // set before the reload.
    await expect.poll(() => audio(page)).toMatchObject({ volume: 0.5 });

    await page.keyboard.press('k');
    await expect(page.getByText('PAUSED')).toBeVisible();
    await expect.poll(() => audio(page)).toMatchObject({ isPlaying: false });
    // Going to the next station also ends the pause, and the volume stays as it was.
    await button(page, 'Next station').click();
    await expect(page.getByRole('heading', { name: 'Radio' }).last()).toBeVisible();
    await expect.poll(() => audio(page)).toEqual({ isPlaying: true, volume: 0.5 });
  });

  // The count of decoded bytes is an addition of Chromium's engine that the DOM types lack, hence
  // the cast. Together with the time it shows that sound was really decoded. An address that
  // starts with blob: means that the page feeds the element itself; otherwise the element loads
  // the station's address directly.
  const heard = (page: Page) =>
    page.locator('audio').evaluate((element) => {
      const {
        currentTime,
        src,
        webkitAudioDecodedByteCount: bytes,
      } = element as HTMLAudioElement & {
        webkitAudioDecodedByteCount: number;
      };
      return { isHeard: currentTime > 0 && bytes > 1000, isFed: src.startsWith('blob:') };
    });

  for (const [name, path] of [
    ['MP3', '/radio/1.mp3'],
    ['AAC', '/radio/4.aac'],
    ['an address without an ending', '/radio/1'],
  ]) {
    test(`plays ${name}`, async ({ page, demo }) => {
      await open(page, 'radio', demo + path);
      await expect.poll(() => heard(page)).toEqual({ isHeard: true, isFed: true });
      await expect(page.getByText('Live', { exact: true })).toBeVisible();
    });
  }

  test('plays a station that other pages may not read, also after one of the same server that they may', async ({
    page,
    demo,
  }) => {
    await open(page, 'radio', `${demo}/radio/1.mp3`);
    await expect.poll(() => heard(page)).toEqual({ isHeard: true, isFed: true });
    // Catches just the second station, whose address ends in 1.mp3?1, and must be set before the
    // click that requests it. A script may not read such an answer but an audio element may play
    // it, so isFed has to turn false while the sound is still heard.
    await page.route(/1\.mp3\?1$/, (route) => route.continue({ url: `${demo}/radio/1.mp3?fail=no-cors` }));
    await button(page, 'Next station').click();
    // What browsers play by themselves may begin only after half a megabyte.
    await expect.poll(() => heard(page), { timeout: 90_000 }).toEqual({ isHeard: true, isFed: false });
    await expect(page.getByText('Live', { exact: true })).toBeVisible();
  });

  test('says that a station does not answer', async ({ page, demo }) => {
    // The clock is replaced before the page loads, so that the timers the page sets are the ones
    // runFor moves.
    await page.clock.install();
    // The wait starts before the page is opened, because a request sent while it loads would be
    // missed afterwards.
    const request = page.waitForRequest(/\/radio\/1\.mp3\?fail=hang/);
    await open(page, 'radio', `${demo}/radio/1.mp3?fail=hang&n=`);
    await expect(page.getByText('Loading stream…')).toBeVisible();
    await request;
    await page.clock.runFor(31_000);
    await expect(page.getByText('The stream could not be loaded')).toBeVisible();
  });

  test('sounds within a second @alone', async ({ page, demo }) => {
    await open(page, 'radio', `${demo}/radio/1.mp3`);
    await expect.poll(() => heard(page)).toMatchObject({ isHeard: true });
    // Measured inside the page, so the way between test and browser does not count. The listener
    // is added in the same task as the click and the event comes in a later one, so it cannot be
    // missed.
    const wait = await page.locator('audio').evaluate(async (element: HTMLAudioElement) => {
      const start = performance.now();
      document.querySelector<HTMLElement>('[aria-label="Next station"]')?.click();
      await new Promise((resolve) => element.addEventListener('playing', resolve, { once: true }));
      return performance.now() - start;
    });
    expect(wait).toBeLessThan(1000);
  });

  test('goes on after its connection broke', async ({ page, demo }) => {
    // Some twelve seconds each time.
    await open(page, 'radio', `${demo}/radio/1.mp3?fail=cut&after=100000&n=`);
    const time = () => page.locator('audio').evaluate((element: HTMLAudioElement) => element.currentTime);
    // One connection does not reach 14 seconds, so the time gets there by going on across a break.
    await expect.poll(time, { timeout: 40_000 }).toBeGreaterThan(14);
  });

  test('says that a station is gone, and tries again', async ({ page, demo }) => {
    await open(page, 'radio', `${demo}/radio/1.mp3?fail=404&n=`);
    const message = page.getByText('The stream could not be loaded');
    await expect(message).toBeVisible();
    // The page keeps asking for the address that failed; from here on it is answered with a
    // working stream.
    await page.route(/fail=404/, (route) => route.continue({ url: `${demo}/radio/1.mp3` }));
    await button(page, 'Play').click();
    await expect(message).toHaveCount(0);
    await expect.poll(() => heard(page)).toMatchObject({ isHeard: true });
  });

  test('a station that was left loads no more', async ({ page, demo }) => {
    const ended = page.waitForEvent('requestfailed', (request) => request.url().includes('/radio/'));
    await open(page, 'radio', `${demo}/radio/1.mp3`);
    await expect.poll(() => audio(page)).toMatchObject({ isPlaying: true });
    // Changes the section without loading a new page. A real navigation would break off the
    // request by itself and prove nothing about the player.
    await page.evaluate(() => {
      history.pushState(null, '', '/dev/widgets?only=episodes');
      dispatchEvent(new PopStateEvent('popstate'));
    });
    await ended;
  });
});

for (const theme of ['dark', 'light']) {
  for (const section of ['episodes', 'radio', 'external-players']) {
    test(`${section} are accessible in the ${theme} theme`, async ({ page, demo }) => {
      await page.emulateMedia({ reducedMotion: 'reduce' });
      await open(page, section, `${demo}/radio/1.mp3`);
      // The second argument forces the class on or off, whatever the page had chosen before.
      await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
      expect(await accessibilityFaults(page, `#${section}`)).toEqual([]);
    });
  }
}

test('the card of an external player tells no secrets and offers what fits its state', async ({ page }) => {
  const place = await open(page, 'external-players');
  const cards = place.locator('app-external-playback-dock');
  await expect(cards.nth(2)).toContainText('Could not open');
  // Comes after the wait for the failure text, because a card that is still empty would pass this
  // check too.
  await expect(cards.nth(2)).not.toContainText('secret/');
  await cards.nth(2).getByRole('button', { name: 'Dismiss' }).click();
  await expect(place.locator('.last-event')).toHaveText('dismiss');
  // A single pattern demands a single element, so a second button on this card would fail the
  // test.
  await expect(cards.first().getByRole('button')).toHaveText(/Close player/);
  await cards.nth(1).getByRole('button', { name: 'View in portal' }).click();
  await expect(place.locator('.last-event')).toHaveText('artwork');
});

test('the notice about the other window can be kept away', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const place = await open(page, 'external-players');
  await place.getByRole('button', { name: 'Notice' }).click();
  const notice = page.getByRole('dialog', { name: 'Information' });
  await expect(notice.getByRole('button', { name: 'Close' })).toBeFocused();
  expect(await accessibilityFaults(page, 'mat-dialog-container')).toEqual([]);
  // Reads the stored text once, without waiting, so the choice must be stored as soon as the box
  // changes. Unticking stores "false" and does not remove the entry.
  const kept = () => page.evaluate(() => localStorage.getItem('hideExternalInfoDialog'));
  await notice.getByRole('checkbox').check();
  expect(await kept()).toBe('true');
  await notice.getByRole('checkbox').uncheck();
  expect(await kept()).toBe('false');
});
