/*
 * Drives a development page that shows the inline player, and reads what the player asks for from
 * the text of an output element. The helper open loads that page with a stream and waits until the
 * video has data to go on with, so each test starts on a player that works. The tests then go
 * through the rail, the card near the end, the fullscreen drawer, the copied address and the other
 * sources. The last ones check accessibility and width in two themes.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { waitForNotice } from './support/notices.ts';
import { expect, test } from './support/test.ts';

const ROOMY = { width: 1700, height: 1080 };

/**
 * The query is spread last, so a caller can replace kind and frame, as the film test does with
 * frame. A readyState above 2 means the video has data beyond the current moment, so a picture is
 * there before a test acts.
 */
async function open(page: Page, src: string, query: Record<string, string> = {}): Promise<void> {
  await page.goto(`/dev/player?${new URLSearchParams({ src, kind: 'film', frame: 'series', ...query })}`);
  await expect
    .poll(() => page.locator('video').evaluate(({ readyState }: HTMLVideoElement) => readyState))
    .toBeGreaterThan(2);
}

const player = (page: Page): Locator => page.getByRole('region', { name: 'Now playing' });
const rail = (page: Page): Locator => page.getByRole('complementary', { name: 'Up next' });
const output = (page: Page): Locator => page.locator('output');

test('goes on with the next season, from the rail and from the card near the end', async ({ page, demo }) => {
  await page.setViewportSize(ROOMY);
  await open(page, `${demo}/stream/film.m3u8`, { start: '95' });
  await expect(player(page).getByRole('heading').first()).toHaveText(/S02E06 - The spring/);
  await rail(page)
    .getByRole('button', { name: /S02E10/ })
    .click();
  await expect(player(page).getByRole('heading').first()).toHaveText(/S02E10/);
  // In the narrower window the rail is gone, which leaves the card inside the player as the way to
  // S03E01. Its click has 30 seconds because it must wait for playback to come near enough to the
  // end.
  await page.setViewportSize({ width: 1280, height: 900 });
  await expect(rail(page)).toHaveCount(0);
  await player(page)
    .getByRole('button', { name: /S03E01/ })
    .click({ timeout: 30_000 });
  await expect(output(page)).toContainText('play S03E01');
});

test('lends its episodes to the fullscreen player', async ({ page, demo }) => {
  await open(page, `${demo}/stream/film.m3u8`);
  // Where it begins, at the edge, the mouse would open the list, and the key close it.
  await page.mouse.move(700, 400);
  await page.keyboard.press('f');
  await page.locator('.fullscreen-channel-panel-edge').waitFor({ state: 'attached' });
  await page.keyboard.press('c');
  const drawer = page.getByRole('dialog', { name: 'Harbour Lights' });
  await drawer.getByRole('button', { name: /S02E04/ }).click();
  await expect(output(page)).toContainText('play S02E04');
  await expect(drawer).toBeHidden();
  // Choosing an episode closes the drawer but must not end fullscreen, so the element that fills
  // the screen is asked for afterwards.
  await expect
    .poll(() => page.evaluate(() => document.fullscreenElement?.tagName))
    .toBe('APP-WEB-PLAYER-VIEW');
});

test('copies the address, and closes', async ({ page, demo }) => {
  await open(page, `${demo}/movie/demo/demo/1.mp4`, { frame: 'film', copies: '3' });
  await player(page).getByRole('button', { name: 'Copy Stream URL' }).hover();
  // The stream was opened with demo/demo in its path, and the tooltip must show both parts
  // redacted.
  await expect(page.locator('.mat-mdc-tooltip')).toContainText('/movie/[Redacted]/[Redacted]/1.mp4');
  await waitForNotice(page, 'Stream URL copied', () =>
    player(page).getByRole('button', { name: 'Copy Stream URL' }).click(),
  );
  await player(page).getByRole('button', { name: 'Show alternative sources' }).click();
  // Counting starts at zero, so nth(1) is the second button, and the output names copy-1.
  await page.getByRole('button', { name: 'Play from this source' }).nth(1).click();
  await expect(output(page)).toContainText('play copy-1:xtream:1');
  await player(page).getByRole('button', { name: 'Close player' }).click();
  await expect(page.locator('video')).toHaveCount(0);
});

// Theme and size are paired, not crossed, so this makes two tests.
for (const [theme, size] of [
  ['dark', ROOMY],
  ['light', { width: 400, height: 800 }],
] as const) {
  test(`is accessible in the ${theme} theme, ${size.width} px wide`, async ({ page, demo }) => {
    await page.setViewportSize(size);
    await page.emulateMedia({ reducedMotion: 'reduce', colorScheme: theme });
    await open(page, `${demo}/stream/film.m3u8`, { copies: '3', ambient: 'on' });
    expect(await accessibilityFaults(page, 'app-portal-inline-player')).toEqual([]);
    // A positive difference would mean that the page can be scrolled sideways.
    const overflow = await page.evaluate(() => document.body.scrollWidth - innerWidth);
    expect(overflow).toBeLessThanOrEqual(0);
  });
}
