/*
 * Tests the player's own controls on a development page, with mouse, keyboard, finger and remote
 * control. The helper open starts a film, or another kind through a button on the page, and
 * returns once Pause is visible. What the player does is read from the video element itself, and
 * what it shows from the class 'resting' and the labels of its buttons. As media answer late, most
 * of these values are polled. The times in the tests rest on a film of two minutes.
 */
import AxeBuilder from '@axe-core/playwright';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './support/test.ts';

const TV = 'Mozilla/5.0 (Linux; Android 12; BRAVIA 4K) AppleWebKit/537.36 Chrome/120.0 Safari/537.36';

const stage = (page: Page): Locator => page.locator('.stage');
const controls = (page: Page): Locator => page.locator('app-player-controls');
/**
 * Names must match in full, because a part would do otherwise and 'Mute' would also find 'Unmute'.
 */
const button = (page: Page, name: string | RegExp): Locator =>
  controls(page).getByRole('button', { name, exact: true });
const slider = (page: Page, name: string | RegExp): Locator => controls(page).getByRole('slider', { name });
const settings = (page: Page): Locator => page.getByRole('dialog', { name: 'Settings' });

/** Everything that the media element tells; its time in whole seconds. */
const video = (page: Page) =>
  page.locator('video').evaluate((element: HTMLVideoElement) => ({
    isPaused: element.paused,
    seconds: Math.floor(element.currentTime),
    volume: element.volume,
  }));
const isPaused = async (page: Page): Promise<boolean> => (await video(page)).isPaused;
const seconds = async (page: Page): Promise<number> => (await video(page)).seconds;
/**
 * The video is neither on its way to another place nor short of data, so a key pressed now meets a
 * running picture.
 */
const isMoving = (page: Page): Promise<boolean> =>
  page.locator('video').evaluate((element: HTMLVideoElement) => !element.seeking && element.readyState > 2);
/**
 * The stage has to fill the screen and not the video alone, since the controls would not be seen
 * outside the fullscreen element.
 */
const isFullscreen = (page: Page): Promise<boolean> =>
  page.evaluate(() => document.fullscreenElement?.className === 'stage');

/** Puts the pointer on the picture, away from all controls. */
async function point(page: Page, action: 'move' | 'click' | 'dblclick' = 'move'): Promise<void> {
  const box = await stage(page).boundingBox();
  if (!box) throw new Error('There is no player');
  await page.mouse[action](box.x + box.width / 2, box.y + box.height / 3);
}

async function open(page: Page, demo: string, kind = 'film'): Promise<void> {
  await page.goto(`/dev/controls?src=${encodeURIComponent(`${demo}/movie/demo/demo/1.mp4`)}`);
  // The page starts with a film, so only the other kinds need a click.
  if (kind !== 'film') await page.getByRole('button', { name: kind }).click();
  await expect(button(page, 'Pause')).toBeVisible();
}

test.describe('with a mouse', () => {
  test.beforeEach(({ page, demo }) => open(page, demo));

  test('a click pauses, a double click only fills the screen', async ({ page }) => {
    await point(page, 'click');
    await expect.poll(() => isPaused(page)).toBe(true);
    await point(page, 'click');
    await expect.poll(() => isPaused(page)).toBe(false);
    // A double click is also two clicks, and a short pause between them could slip past a poll.
    // The listener leaves a lasting trace in the title, which is read at the end.
    await page.locator('video').evaluate((element: HTMLVideoElement) => {
      element.addEventListener('pause', () => (document.title = 'paused'));
    });
    await point(page, 'dblclick');
    await expect.poll(() => isFullscreen(page)).toBe(true);
    await expect(controls(page).getByText('The secret life of rivers')).toBeVisible();
    await button(page, 'Exit fullscreen').click();
    await expect.poll(() => isFullscreen(page)).toBe(false);
    await expect(page).not.toHaveTitle('paused');
  });

  test('controls rest while it plays, and nothing on them moves then', async ({ page }) => {
    await point(page);
    await expect(controls(page)).toHaveClass(/resting/);
    // Counts every change to elements, attributes and text during two seconds of playback. Even a
    // clock that went on ticking out of sight would make the count more than zero.
    const changes = await controls(page).evaluate(async (element) => {
      let count = 0;
      const observer = new MutationObserver((records) => (count += records.length));
      observer.observe(element, { subtree: true, childList: true, attributes: true, characterData: true });
      await new Promise((passed) => setTimeout(passed, 2000));
      return count;
    });
    expect(changes).toBe(0);

    // The controls are at rest, so the hover is forced past the checks that the button could
    // otherwise fail.
    await button(page, 'Pause').hover({ force: true });
    await expect(controls(page)).not.toHaveClass(/resting/);
    // A pointer that lies still on a button keeps the controls awake. They may rest again only
    // once it is back on the picture.
    await page.waitForTimeout(3000);
    await expect(controls(page)).not.toHaveClass(/resting/);
    await point(page);
    await expect(controls(page)).toHaveClass(/resting/);
  });

  test('the seek bar tells chapters and leads to them', async ({ page }) => {
    const bar = slider(page, 'Playback position');
    const box = await bar.boundingBox();
    if (!box) throw new Error('There is no seek bar');
    // The middle of two minutes is 1:00, where the label also names the chapter.
    await page.mouse.move(box.x + box.width / 2, box.y + 8);
    await expect(controls(page).getByText('Through the gorge · 1:00')).toBeVisible();
    await page.mouse.down();
    await page.mouse.move(box.x + box.width * 0.75, box.y + 8);
    await expect(bar).toHaveAttribute('aria-valuetext', '1:30');
    // Three quarters of the way is 1:30. While the button is held the bar tells that time but the
    // film stays where it was, and the jump comes with the release.
    expect(await seconds(page)).toBeLessThan(60);
    await page.mouse.up();
    // The target is 90 seconds. The time is cut to whole seconds and the pointer may fall slightly
    // short, so 89 is enough.
    await expect.poll(() => seconds(page)).toBeGreaterThanOrEqual(89);
  });

  test('the volume stays, also for the next player', async ({ page }) => {
    const volume = async (): Promise<number> => (await video(page)).volume;
    await button(page, 'Mute').hover();
    await page.mouse.wheel(0, 100);
    await page.mouse.wheel(0, 100);
    // Each turn of the wheel takes 0.05, so two bring the volume from 1 to 0.9.
    await expect.poll(volume).toBe(0.9);
    await page.reload();
    await expect.poll(volume).toBe(0.9);
    await button(page, 'Mute').click();
    await expect.poll(volume).toBe(0);
    // Muting sets the volume of the element to 0, so the former value must be remembered for this
    // step to bring back 0.9 and not full volume.
    await button(page, 'Unmute').click();
    await expect.poll(volume).toBe(0.9);
  });

  test('settings count at once and are told in the bar', async ({ page }) => {
    await button(page, 'Subtitles: Off').click();
    await settings(page).getByRole('radio', { name: 'Deutsch', exact: true }).click();
    await settings(page).getByRole('radio', { name: '1.5×' }).click();
    // A double click is two steps of half a second, hence +1.0 s.
    await settings(page).getByRole('button', { name: 'Show subtitles later' }).dblclick();
    await expect(settings(page).getByText('+1.0 s')).toBeVisible();
    // With the settings open, a click on the picture only closes them and must not pause as well.
    await point(page, 'click');
    await expect(settings(page)).toHaveCount(0);
    expect(await isPaused(page)).toBe(false);
    await expect(button(page, 'Speed: 1.5×')).toBeVisible();
    // The right button turns the subtitles off directly, without the way through the settings.
    await button(page, 'Subtitles: Deutsch').click({ button: 'right' });
    await expect(button(page, 'Subtitles: Off')).toBeVisible();
  });
});

test.describe('with a keyboard', () => {
  test.beforeEach(({ page, demo }) => open(page, demo));

  test('keys act on the picture from anywhere but a control', async ({ page }) => {
    // Pausing first keeps the time still, so that from here on only the keys change it.
    await page.keyboard.press('k');
    await expect.poll(() => isPaused(page)).toBe(true);
    // Three steps of 5 seconds lead to at least 15, while the message tells the size of a single
    // step.
    for (let step = 0; step < 3; step++) await page.keyboard.press('ArrowRight');
    await expect(controls(page).getByText('+5s')).toBeVisible();
    await expect.poll(() => seconds(page)).toBeGreaterThanOrEqual(15);
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('m');
    await expect(controls(page).getByText('Muted')).toBeVisible();
    await page.keyboard.press('m');
    // ArrowDown took the volume to 95 %, and the second m must return to that value.
    await expect(controls(page).getByText(/95%/)).toBeVisible();
    await page.keyboard.press('Shift+F');
    await expect.poll(() => isFullscreen(page)).toBe(true);

    const place = await seconds(page);
    await button(page, 'Forward 10 seconds').focus();
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    // On a focused button the arrow must not seek, and Enter must press just that button. Had the
    // arrow counted too, the film would be 15 seconds further and not 10. The exact comparison is
    // possible because it is paused.
    await expect.poll(() => seconds(page)).toBe(place + 10);
  });

  test('resting controls come back under the focus and stay there', async ({ page }) => {
    await point(page);
    await expect(controls(page)).toHaveClass(/resting/);
    await button(page, 'Back 10 seconds').focus();
    await page.keyboard.press('Tab');
    await expect(button(page, 'Pause')).toBeFocused();
    await expect(controls(page)).not.toHaveClass(/resting/);
    await page.waitForTimeout(3000);
    await expect(controls(page)).not.toHaveClass(/resting/);
    await page.keyboard.press('Space');
    // Space must count once. If both the focused button and the key for the whole player answered
    // it, the film would pause and go on again.
    await expect.poll(() => isPaused(page)).toBe(true);
    // The same button stays focused while its name changes from Pause to Play.
    await expect(button(page, 'Play')).toBeFocused();
  });

  test('the settings take the focus and give it back', async ({ page }) => {
    await button(page, 'Settings').press('Enter');
    await expect(settings(page)).toBeFocused();
    const audio = settings(page).getByRole('radiogroup', { name: 'Audio tracks' }).getByRole('radio');
    await page.keyboard.press('Tab');
    await page.keyboard.press('Tab');
    await expect(audio.first()).toBeFocused();
    // From the first track ArrowUp goes round to the last, and moving also selects.
    await page.keyboard.press('ArrowUp');
    await expect(audio.last()).toBeFocused();
    await expect(audio.last()).toBeChecked();
    await page.keyboard.press('Home');
    await expect(audio.first()).toBeChecked();
    // The tracks are one tab stop, so Tab leaves them all and reaches the next group, whose choice
    // is Off.
    await page.keyboard.press('Tab');
    await expect(settings(page).getByRole('radio', { name: 'Off' })).toBeFocused();
    await page.keyboard.press('Escape');
    await expect(settings(page)).toHaveCount(0);
    await expect(button(page, 'Settings')).toBeFocused();
  });
});

test.describe('with a finger', () => {
  test.use({ hasTouch: true, viewport: { width: 400, height: 700 } });

  test('a tap shows and hides the controls and never pauses', async ({ page, demo }) => {
    await open(page, demo);
    // A place high up in the picture, away from the buttons.
    const tap = (): Promise<void> => stage(page).tap({ position: { x: 180, y: 60 } });
    await tap();
    await expect(controls(page)).toHaveClass(/resting/);
    await tap();
    await expect(controls(page)).not.toHaveClass(/resting/);
    expect(await isPaused(page)).toBe(false);

    // The first tap on the button only brings up the volume, and it takes a second one to mute.
    // The tap on the picture afterwards puts the volume away.
    await button(page, 'Mute').tap();
    await expect(controls(page).getByText('Volume 100%')).toBeVisible();
    await button(page, 'Mute').tap();
    await expect(button(page, 'Unmute')).toBeVisible();
    await tap();
    await expect(controls(page).getByText('Volume 0%')).toHaveCount(0);

    await button(page, 'Settings').tap();
    await settings(page).getByRole('radio', { name: '2×' }).tap();
    await settings(page).getByRole('button', { name: 'Close settings' }).tap();
    await expect(button(page, 'Pause')).toBeVisible();
  });
});

test.describe('with a remote control', () => {
  test.use({ userAgent: TV });

  test('the arrows seek in fullscreen until the player is paused, then they lead through the controls', async ({
    page,
    demo,
  }) => {
    await open(page, demo);
    await button(page, 'Enter fullscreen').press('Enter');
    await expect.poll(() => isFullscreen(page)).toBe(true);
    await expect(controls(page)).toHaveClass(/resting/);
    const place = await seconds(page);
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('ArrowRight');
    // At rest in fullscreen, each arrow seeks 5 seconds, so two make at least 10.
    await expect.poll(() => seconds(page)).toBeGreaterThanOrEqual(place + 10);

    // While it loads, there is nothing to pause.
    await expect.poll(() => isMoving(page)).toBe(true);
    // Enter pauses and puts the focus on Play. From then on the arrows move between the controls
    // and no longer seek.
    await page.keyboard.press('Enter');
    await expect.poll(() => isPaused(page)).toBe(true);
    await expect(button(page, 'Play')).toBeFocused();
    await page.keyboard.press('ArrowRight');
    await expect(button(page, 'Forward 10 seconds')).toBeFocused();
    await page.keyboard.press('ArrowUp');
    await expect(slider(page, 'Playback position')).toBeFocused();
    // ArrowUp led away to the seek bar, so the focus is set back before Enter can start the film.
    await button(page, 'Play').focus();
    await page.keyboard.press('Enter');
    await expect.poll(() => isPaused(page)).toBe(false);
    await expect(controls(page)).toHaveClass(/resting/);
    // Once it plays, no control may keep the focus, which is the state in which the arrows were
    // seeking before.
    await expect(controls(page).locator(':focus')).toHaveCount(0);
  });

  test('a live picture can be left for the controls without a pause', async ({ page, demo }) => {
    await open(page, demo, 'live');
    await button(page, 'Enter fullscreen').press('Enter');
    await expect(controls(page)).toHaveClass(/resting/);
    // On a live picture the arrow does not seek but wakes the controls and leads straight to
    // Pause.
    await page.keyboard.press('ArrowRight');
    await expect(button(page, 'Pause')).toBeFocused();
    // The number of buttons before Settings is left open. The limit ends the walk if it is never
    // reached, and the check of the dialog fails then.
    for (let step = 0; step < 8; step++) {
      await page.keyboard.press('ArrowRight');
      if (await button(page, 'Settings').evaluate((one) => one === document.activeElement)) break;
    }
    await page.keyboard.press('Enter');
    await expect(settings(page)).toBeFocused();
    await page.keyboard.press('ArrowDown');
    // The arrow must stay inside the dialog, where exactly one element has the focus.
    await expect(settings(page).locator(':focus')).toHaveCount(1);
    expect(await isPaused(page)).toBe(false);
  });
});

test('near its end an episode offers the next one', async ({ page, demo }) => {
  await open(page, demo, 'episode');
  const card = controls(page).getByRole('button', { name: 'Up next: S01E02 – The other side of the river' });
  // The bar counts in seconds. At 75 there are 45 left, too many for the card, while at 90 there
  // are 30, and the pattern allows for up to ten seconds passing before it is read.
  await slider(page, 'Playback position').fill('75');
  await expect(card).toHaveCount(0);
  await slider(page, 'Playback position').fill('90');
  await expect(controls(page).getByText(/in (2\d|30) s/)).toBeVisible();
  await card.click();
  await expect(page.getByRole('status').getByText('next')).toBeVisible();
  // The event for the next episode does not remove the card on this page, so it can still be
  // hidden by its own button.
  await button(page, 'Hide up next').click();
  await expect(card).toHaveCount(0);
});

test('an engine with its own controls gets the buttons for episodes', async ({ page, demo }) => {
  await open(page, demo, 'episode');
  await page.getByRole('button', { name: 'controls on or off' }).click();
  await expect(button(page, 'Pause')).toHaveCount(0);
  const episodes = page.getByRole('navigation', { name: 'Seasons and Episodes' });
  await expect(episodes.getByRole('button', { name: 'Previous episode' })).toBeDisabled();
  await episodes.getByRole('button', { name: 'Next episode' }).click();
  await expect(page.getByText('next', { exact: true })).toBeVisible();
  // With the player's own controls switched off, neither a click nor the key may act on the
  // picture. The short wait gives a late pause time to show.
  await point(page, 'click');
  await page.keyboard.press('k');
  await page.waitForTimeout(400);
  expect(await isPaused(page)).toBe(false);
});

test('a tooltip in fullscreen is not hidden by the player', async ({ page, demo }) => {
  await open(page, demo);
  await point(page, 'dblclick');
  await button(page, 'Settings').hover();
  // In fullscreen the browser draws only the fullscreen element and what is inside it, so the
  // tooltip's container has to be within the stage.
  await expect(stage(page).locator('.cdk-overlay-container').getByText('Settings')).toBeVisible();
});

for (const width of [400, 800, 1440]) {
  test(`the controls are accessible, ${width} px wide`, async ({ page, demo }) => {
    await page.setViewportSize({ width, height: 900 });
    await open(page, demo, 'episode');
    const violations = async (): Promise<string[]> => {
      // Contrast is wrong while something fades in, so the animations that run once are awaited.
      // Those that repeat are passed over, as an endless one would never finish.
      await page.evaluate(() =>
        Promise.all(
          document
            .getAnimations()
            .map(({ finished, effect }) => effect?.getTiming().iterations === 1 && finished),
        ),
      );
      const { violations } = await new AxeBuilder({ page }).include('app-player-controls').analyze();
      // One line for each faulty element, with the rule and its markup, so that a failed
      // comparison tells where to look.
      return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
    };
    // At 100 of 120 seconds the card for the next episode is up and is checked along with the
    // rest. The pause that follows holds the film there.
    await slider(page, 'Playback position').fill('100');
    await page.keyboard.press('k');
    expect(await violations(), 'episode').toEqual([]);
    await button(page, 'Settings').click();
    expect(await violations(), 'settings').toEqual([]);
    await page.keyboard.press('Escape');
    await page.getByRole('button', { name: 'live' }).click();
    await button(page, 'Stream info').click();
    expect(await violations(), 'live').toEqual([]);
  });
}
