/*
 * Imports a guide on the development page for the full guide and disturbs its source afterwards.
 * The demo server is told to fail, to hang and to recover, and after each of the first two the
 * programmes already imported have to be there still. Then the same guide comes over HTTPS with a
 * test certificate, which takes a second consent. The steps build on each other, since the first
 * import supplies what the later ones must not lose.
 */
import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Locator, Page } from '@playwright/test';
import { CERTIFICATE } from '../../host/net/test-certificate.ts';
import { accessibilityFaults } from '../support/accessibility.ts';
import { expect, test } from '../support/desktop.ts';

const importPanel = (page: Page): Locator => page.getByRole('region', { name: 'EPG Import' });
const guide = (page: Page): Locator => page.locator('app-epg-guide');
const press = (place: Page | Locator, name: string): Promise<void> =>
  place.getByRole('button', { name, exact: true }).click();
const upToDate = (page: Page): Locator => page.getByText('Up to date');

async function importGuide(page: Page, address: string): Promise<void> {
  await page.goto(new URL('/dev/full-guide', page.url()).href);
  await page.getByLabel('Address').fill(address);
  await press(page, 'Import guide');
}

/** Answers the question that a refused source leads to. */
async function trust(page: Page, label: string): Promise<void> {
  await press(importPanel(page), label);
  await press(page.getByRole('dialog'), label);
}

/** Begins an import for which nobody is asked. */
const readGuide = (page: Page, address: string): Promise<void> =>
  page.evaluate((url) => {
    // The address is listed as allowed beforehand, so no question comes up. The promise is
    // dropped, because waiting for a source that hangs would hold up the test.
    const trust = { trustedPrivateNetworkEpgUrls: [url], trustedInsecureTlsHosts: [] };
    void window.tivoxDesktop.forceFetchEpg(url, trust);
  }, address);

async function useList(page: Page, address: string): Promise<void> {
  await page.getByLabel('Address').fill(address);
  await press(page, 'Use list');
}

test('programmes stay while their source fails, is slow, or shows a wrong certificate', async ({
  desktop,
  demo,
}) => {
  const { page } = desktop;
  // The mark in the query ties the ordered failure to this one address of the guide.
  const [source, mark] = [`${demo}/guide.xml?channels=30&trial=stay`, 'trial=stay'];
  const fail = (failure: string | null): Promise<unknown> =>
    fetch(`${demo}/control`, {
      method: 'POST',
      body: JSON.stringify({ path: '/guide.xml', query: mark, fail: failure }),
    });
  // Ends by closing the guide, so that the next call finds the button to open it again.
  const expectPrograms = async (): Promise<void> => {
    await useList(page, `${demo}/playlist.m3u?channels=30`);
    await press(page, 'Open guide');
    await expect(guide(page).locator('.is-now').first()).toBeVisible();
    await press(page, 'Close guide');
  };

  await importGuide(page, source);
  await expect(importPanel(page)).toContainText('127.0.0.1/guide.xml');
  await trust(page, 'Allow source');
  await expect(upToDate(page)).toBeVisible();
  await expectPrograms();

  await fail('500');
  await readGuide(page, source);
  // Waits until the failure has reached the page; looking for programmes sooner would prove
  // nothing.
  await expect(importPanel(page).getByRole('button', { name: 'Retry' })).toBeVisible();
  await expectPrograms();
  await fail('hang');
  await readGuide(page, source);
  await expect(importPanel(page)).toContainText('Loading...');
  await expectPrograms();
  await fail(null);
  await readGuide(page, source);
  await expect(importPanel(page)).toContainText('27');

  // Passes on the guide of the demo server. Port 0 lets the system choose a free one, which
  // address() can tell only after "listening".
  const secure = createServer(CERTIFICATE, async (_, response) => {
    response.end(Buffer.from(await (await fetch(source)).arrayBuffer()));
  }).listen(0, '127.0.0.1');
  await once(secure, 'listening');
  await importGuide(page, `https://127.0.0.1:${(secure.address() as AddressInfo).port}/guide.xml`);
  await trust(page, 'Allow source');
  // Consent to the address comes first, and only then does the certificate become the question.
  await expect(importPanel(page).getByRole('button', { name: 'Trust host' })).toBeVisible();
  // Both themes are looked at before the host is trusted, while the panel still shows the refusal.
  for (const theme of ['light', 'dark']) {
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    expect(await accessibilityFaults(page, 'app-epg-progress-panel', 'app-epg-source-status')).toEqual([]);
  }
  await trust(page, 'Trust host');
  await expect(upToDate(page)).toBeVisible();
  await expectPrograms();
  secure.close();
});
