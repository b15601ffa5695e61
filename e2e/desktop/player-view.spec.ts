/*
 * Opens streams on the development player page with the html5 engine. One is made unplayable on
 * its way to the page, so that the panel offers native players, and mpv is then tried with a wrong
 * path and again after a change of settings. The other needs an agent and a referer, which travel
 * in the query.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';
import { hasMpv } from '../../scripts/test-programs.ts';

test.skip(!hasMpv(), 'mpv is not installed');

async function open(page: Page, src: string, query: Record<string, string> = {}): Promise<void> {
  const { origin } = new URL(page.url());
  // The query is spread last, so a caller can replace the engine.
  await page.goto(`${origin}/dev/player?${new URLSearchParams({ src, engine: 'html5', ...query })}`);
}

test('opens in mpv what the page cannot play, and follows what comes of it', async ({ desktop, demo }) => {
  const { page } = desktop;
  const panel = page.locator('app-playback-diagnostic-panel');
  const useMpv = (mpvPlayerPath: string): Promise<unknown> =>
    page.evaluate(
      (path) =>
        window.tivoxDesktop.updateSettings({
          mpvPlayerPath: path,
          mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null',
        }),
      mpvPlayerPath,
    );
  // Only the codec named in the playlist changes, for instance avc1.64001f to hvc1.1.6.L93.B0; the
  // video itself stays as it is. The route has to stand before the page asks for the playlist.
  await page.route(/\/stream\/1\.m3u8/, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll(/avc1\.\w+/g, 'hvc1.1.6.L93.B0');
    await route.fulfill({ response, body });
  });
  await open(page, `${demo}/stream/1.m3u8`);
  await expect(panel).toContainText('Open it in a native player instead');

  await useMpv('/nowhere/mpv');
  await panel.getByRole('button', { name: 'Open in MPV' }).click();
  await expect(panel).toContainText('External player error');
  await useMpv('');
  // Where there is a libmpv, the page has a player of its own for it.
  const ways = panel.locator('app-recommendation-card').filter({ hasNotText: 'Embedded' });
  // An array demands exactly these two cards in this order, which is what makes nth(1) the one for
  // MPV.
  await expect(ways).toHaveText([/Open in VLC/, /Try MPV again/]);
  await ways.nth(1).getByRole('button').click();
  await expect(ways.nth(1)).toContainText(/Open MPV again.*Playing/);
});

test('plays streams that ask for headers', async ({ desktop, demo }) => {
  const { page } = desktop;
  const query = { agent: 'TivoxDemo/1.0', referer: 'http://demo.invalid/' };
  await open(page, `${demo}/stream/6.m3u8`, query);
  await expect(page.locator('output')).toContainText('started 1');
  await page.getByRole('button', { name: 'Again' }).click();
  await expect(page.locator('output')).toContainText('started 1');
  await expect(page.locator('output')).toContainText('issue none');
});
