/*
 * Drives the desktop window and two phone-sized browser pages side by side: the window switches
 * its remote control on at a chosen port, and the pages at that port show and change the channel.
 * What one phone does is checked in the window and on the other phone, so state has to travel both
 * ways. The steps build on each other, since the channel number read early is typed in later. The
 * last part switches the control off and expects the port to be closed.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';
import {
  addList,
  choose as watch,
  chosenChannel,
  openListAnew,
  waitForPicture,
} from '../support/live-page.ts';
import { choose, saveSettings, setting } from '../support/settings.ts';

/**
 * Port 0 lets the system pick a free port. It has to be read before the server closes, as the
 * address is gone afterwards, and the close is awaited so that the window can listen there itself.
 */
async function freePort(): Promise<number> {
  const server = createServer();
  await once(server.listen(0), 'listening');
  const { port } = server.address() as AddressInfo;
  await once(server.close(), 'close');
  return port;
}

/**
 * The exact match matters for digits: "1" would otherwise also match any button with a 1 somewhere
 * in its name.
 */
const press = (phone: Page, name: string): Promise<void> =>
  phone.getByRole('button', { name, exact: true }).click();

test('two phones control the window until that is switched off', async ({ desktop, demo, browser }) => {
  const { page } = desktop;
  const port = await freePort();
  await addList(page, `${demo}/playlist.m3u`);
  await choose(page, { Remote: { 'remote-control': true, 'remote-control-port': String(port) } });
  await saveSettings(page);
  const address = setting(page, 'remote-control-url');
  await address.getByRole('button').first().click();
  await expect(address.getByRole('img', { name: `:${port}` })).toBeVisible();
  const phones = await Promise.all(
    [1, 2].map(async () => {
      const phone = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true });
      await phone.goto(`http://127.0.0.1:${port}`);
      return phone;
    }),
  );
  const [first, second] = phones;
  for (const phone of phones) await expect(phone.getByRole('heading')).toHaveText('No channel is playing');

  await openListAnew(page);
  await watch(page, 'HLS, one quality');
  await waitForPicture(page);
  await expect(first.getByRole('heading')).toHaveText('HLS, one quality');
  const number = await first.locator('#number').innerText();
  await press(first, 'Next channel');
  await expect(chosenChannel(page)).not.toHaveText('HLS, one quality');
  const next = await chosenChannel(page).innerText();
  for (const phone of phones) await expect(phone.getByRole('heading')).toHaveText(next);
  // The number shown for the first channel is typed digit by digit on the other phone, so "12"
  // would be two presses. Nothing is chosen until "Go to channel" is pressed.
  for (const digit of number) await press(second, digit);
  await press(second, 'Go to channel');
  await expect(chosenChannel(page)).toHaveText('HLS, one quality');

  await waitForPicture(page);
  await press(second, 'Mute');
  await page.waitForFunction(() => {
    const video = document.querySelector('video');
    return video && (video.muted || video.volume === 0);
  });
  await expect(first.getByRole('button', { name: 'Mute' })).toHaveAttribute('aria-pressed', 'true');

  await choose(page, { Remote: { 'remote-control': false } });
  await expect(setting(page, 'remote-control-port')).toHaveCount(0);
  await saveSettings(page);
  // fetch rejects when there is no connection, while an error status would still resolve. The
  // rejection therefore proves that nobody listens on the port any more.
  await expect(fetch(`http://127.0.0.1:${port}`)).rejects.toThrow();
  for (const phone of phones) await expect(phone.getByRole('heading')).toHaveText('Not connected');
});
