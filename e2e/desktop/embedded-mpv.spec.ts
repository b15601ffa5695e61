import { expect, test } from '../support/desktop.ts';
import { hasLibmpv } from '../../scripts/test-programs.ts';

test.skip(!hasLibmpv(), 'libmpv is not installed');

test('plays in the page what its provider says browsers cannot', async ({ desktop, demo }) => {
  const { page } = desktop;
  const query = new URLSearchParams({ src: `${demo}/movie/demo/demo/1.mkv`, kind: 'film', audio: 'ac3' });
  await page.goto(`${new URL(page.url()).origin}/dev/player?${query}`);
  const canvas = page.locator('app-embedded-mpv-player canvas');
  await expect(page.locator('output')).toContainText(/at [1-9].* of 20.0, issue none/);
  // The size of the stream, not that of an empty canvas.
  expect(await canvas.evaluate((element: HTMLCanvasElement) => element.width)).toBe(640);
  await page.keyboard.press('Space');
  await expect(page.getByRole('button', { name: 'Play', exact: true }).last()).toBeVisible();
});
