import { type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import type { PlaylistLocks } from '../common/bridge/bridge-records.ts';
import { addList } from './support/live-page.ts';
import { enterPin, PIN } from './support/live-visit.ts';
import { storeParentalLock } from './support/parental-lock.ts';
import { startProgram } from './support/start-servers.ts';
import { openWithSources, readSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

/** A provider that only one test uses, and that can be away for a while. */
class OwnProvider {
  address = '';
  #process?: ChildProcess;

  async start(): Promise<void> {
    const port = this.address ? new URL(this.address).port : '0';
    const { address, process } = await startProgram(['demo/main.ts', '--port', port]);
    [this.address, this.#process] = [address, process];
  }

  async stop(): Promise<void> {
    if (this.#process?.kill('SIGKILL')) await once(this.#process, 'exit');
  }
}

const CATEGORY = 'Test streams';
const [HLS, TS, SLOW] = ['HLS, one quality', 'MPEG-TS without end', 'Answers slowly'];
const [BROKEN, MISSING, REFUSED] = ['Breaks off', 'Is not there (404)', 'Is forbidden (403)'];

interface Kind {
  /** Leads a new user to the channels. */
  open(page: Page, provider: string): Promise<void>;
  locks: PlaylistLocks;
}

const openPortal = (page: Page, place: string, login: object): Promise<void> =>
  openWithSources(page, `/workspace/${place}`, [{ _id: 'home', title: 'Home', ...login }]);
const list: Kind = {
  open: async (page, provider) => {
    await page.goto('/');
    await addList(page, `${provider}/playlist.m3u`);
  },
  locks: { m3u: [CATEGORY] },
};
const KINDS: Record<string, Kind> = {
  list,
  account: {
    open: (page, serverUrl) =>
      openPortal(page, 'xtreams/home/live', { serverUrl, username: 'demo', password: 'demo' }),
    locks: { xtream: { live: [1] } },
  },
  portal: {
    open: (page, provider) =>
      openPortal(page, 'stalker/home/itv', {
        portalUrl: `${provider}/portal.php`,
        macAddress: '00:1A:79:00:00:01',
      }),
    locks: { stalker: { itv: ['1'] } },
  },
  favourites: {
    open: async (page, provider) => {
      await list.open(page, provider);
      for (const name of [HLS, TS, SLOW, BROKEN, MISSING, REFUSED])
        await row(page, name).getByRole('button', { name: 'Add to favorites' }).click();
      await page.getByRole('link', { name: 'Favorites' }).last().click();
    },
    locks: list.locks,
  },
};

const row = (page: Page, name: string) => page.locator('app-channel-list-item').filter({ hasText: name });
const choose = (page: Page, name: string) => row(page, name).locator('.channel-content').click();
const stage = (page: Page) => page.locator('app-live-stage');
const retry = (page: Page) => stage(page).getByRole('button', { name: 'Retry' });

/** Resolves when the picture moves on from where it is, in the same player or the next one. */
async function expectPicture(page: Page): Promise<void> {
  const place = (): Promise<number> =>
    stage(page)
      .locator('video')
      .evaluate((video: HTMLVideoElement) => (video.paused ? 0 : video.currentTime), null, { timeout: 1000 })
      .catch(() => 0);
  const before = await place();
  await expect.poll(async () => ![0, before].includes(await place()), { timeout: 60_000 }).toBe(true);
}

for (const [kind, { open, locks }] of Object.entries(KINDS))
  test(`a channel of ${kind} says what becomes of it, and goes on when it can`, async ({ page }) => {
    const provider = new OwnProvider();
    await provider.start();
    try {
      await page.clock.install();
      await open(page, provider.address);
      const [{ _id }] = await readSources(page);
      await storeParentalLock(page, PIN, { [_id]: locks });
      await page.reload();
      await enterPin(page);
      if (kind === 'account' || kind === 'portal') await page.getByRole('button', { name: CATEGORY }).click();

      await test.step('a refusal stands in its place', async () => {
        await choose(page, REFUSED);
        await expect(retry(page)).toBeVisible();
      });
      await test.step('what was chosen is named until it plays', async () => {
        await choose(page, SLOW);
        await expect(stage(page)).toContainText(`Loading ${SLOW}`);
        await expectPicture(page);
      });
      await test.step('a dead channel leaves the fullscreen, in which one goes on', async () => {
        await page.keyboard.press('f');
        await expect(page.locator('app-live-stage :fullscreen')).toBeVisible();
        await page.keyboard.press('PageDown');
        await expect(row(page, BROKEN).locator('[aria-current]')).toBeAttached();
        await page.keyboard.press('PageDown');
        await expect(retry(page)).toBeVisible();
        await expect(page.locator('app-live-stage :fullscreen')).toBeVisible();
        await page.keyboard.press('PageUp');
        await expect(row(page, BROKEN).locator('[aria-current]')).toBeAttached();
        await page.keyboard.press('PageUp');
        await expectPicture(page);
        await page.keyboard.press('f');
      });
      for (const channel of [HLS, TS])
        await test.step(`${channel} comes back after five seconds without a provider`, async () => {
          await choose(page, channel);
          await expectPicture(page);
          await provider.stop();
          await sleep(5000);
          await provider.start();
          // What has come before still plays on.
          await sleep(5000);
          await expectPicture(page);
        });
      await test.step('it goes on after a pause of two minutes', async () => {
        await page.keyboard.press('k');
        await page.clock.fastForward('02:00');
        await page.keyboard.press('k');
        await expectPicture(page);
      });
      await test.step('the lock ends it', async () => {
        await page.getByRole('button', { name: 'Lock now' }).click();
        await expect(stage(page)).toHaveCount(0);
      });
    } finally {
      await provider.stop();
    }
  });
