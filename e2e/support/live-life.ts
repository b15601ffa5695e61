/*
 * Takes live channels through refusal, slow loading, fullscreen, an outage, a long pause and the
 * parental lock, in the same way for each kind of source. An entry of KINDS knows how to open its
 * channels and which category to lock; goThroughLife does the rest through the shared locators.
 * Each run starts its own provider, because it kills and restarts it midway. The steps build on
 * each other: the fullscreen step goes on from the channel that the step before it left playing.
 */
import { type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import type { PlaylistLocks } from '../../common/bridge/bridge-records.ts';
import type { PlaylistMeta } from '../../common/playlists/playlist.ts';
import { addList } from './live-page.ts';
import { enterPin, PIN } from './live-visit.ts';
import { storeParentalLock } from './parental-lock.ts';
import { startProgram } from './start-servers.ts';
import { expect, test } from './test.ts';

/** A provider that only one test uses, and that can be away for a while. */
class OwnProvider {
  address = '';
  #process?: ChildProcess;

  async start(): Promise<void> {
    // The first start takes any free port, and later ones take the same port again, so the
    // addresses the program has stored stay valid.
    const port = this.address ? new URL(this.address).port : '0';
    const { address, process } = await startProgram(['demo/main.ts', '--port', port]);
    [this.address, this.#process] = [address, process];
  }

  async stop(): Promise<void> {
    // kill returns false for a process that has already ended. Waiting for its exit then would
    // never finish, so stop can be called twice.
    if (this.#process?.kill('SIGKILL')) await once(this.#process, 'exit');
  }
}

const CATEGORY = 'Test streams';
const [HLS, TS, SLOW] = ['HLS, one quality', 'MPEG-TS without end', 'Answers slowly'];
const [BROKEN, MISSING, REFUSED] = ['Breaks off', 'Is not there (404)', 'Is forbidden (403)'];

/** Puts a source where the program keeps them, and opens a page of it. */
export type StoreSource = (page: Page, source: PlaylistMeta, path: string) => Promise<void>;

interface Kind {
  /** Leads a new user to the channels. */
  open(page: Page, provider: string, store: StoreSource): Promise<void>;
  /**
   * What to lock, in the form that this kind of source uses: a list names the category, the others
   * give its number.
   */
  locks: PlaylistLocks;
}

const list: Kind = {
  open: async (page, provider) => {
    // A fresh page has no address yet and takes the one from the environment; a page that is
    // already open stays with its own server.
    await page.goto(new URL('/', page.url() === 'about:blank' ? process.env['TIVOX_URL'] : page.url()).href);
    await addList(page, `${provider}/playlist.m3u`);
  },
  locks: { m3u: [CATEGORY] },
};
const home = { _id: 'home', title: 'Home' };
/**
 * Checked against Kind, but the exact names remain known to the compiler for the types below.
 */
const KINDS = {
  list,
  account: {
    open: (page, serverUrl, store) =>
      store(page, { ...home, serverUrl, username: 'demo', password: 'demo' }, '/workspace/xtreams/home/live'),
    locks: { xtream: { live: [1] } },
  },
  portal: {
    open: (page, provider, store) => {
      const box = { portalUrl: `${provider}/portal.php`, macAddress: '00:1A:79:00:00:01' };
      return store(page, { ...home, ...box }, '/workspace/stalker/home/itv');
    },
    locks: { stalker: { itv: ['1'] } },
  },
  favourites: {
    open: async (page, provider, store) => {
      await list.open(page, provider, store);
      // PageDown later has to lead from SLOW to BROKEN and on to a channel that fails, so the
      // order matters here too.
      for (const name of [HLS, TS, SLOW, BROKEN, MISSING, REFUSED])
        await row(page, name).getByRole('button', { name: 'Add to favorites' }).click();
      await page.getByRole('link', { name: 'Favorites' }).last().click();
    },
    locks: list.locks,
  },
} satisfies Record<string, Kind>;

export const KINDS_OF_CHANNELS = Object.keys(KINDS) as (keyof typeof KINDS)[];

const row = (page: Page, name: string) => page.locator('app-channel-list-item').filter({ hasText: name });
const choose = async (page: Page, name: string): Promise<void> => {
  // Only rows in sight exist.
  await page.getByRole('region', { name: 'Channels' }).evaluate((list) => list.scrollTo(0, 0));
  await row(page, name).locator('.channel-content').click();
};
const stage = (page: Page) => page.locator('app-live-stage');
const retry = (page: Page) => stage(page).getByRole('button', { name: 'Retry' });

/** Resolves when the picture moves on from where it is, in the same player or the next one. */
async function expectPicture(page: Page): Promise<void> {
  // Zero stands for no running picture: the video is paused, or none is found within a second.
  const place = (): Promise<number> =>
    stage(page)
      .locator('video')
      .evaluate((video: HTMLVideoElement) => (video.paused ? 0 : video.currentTime), null, { timeout: 1000 })
      .catch(() => 0);
  const before = await place();
  // With 12.4 before, neither 12.4 nor 0 will do, but 12.9 does, and so does 0.3 in a new player.
  await expect.poll(async () => ![0, before].includes(await place()), { timeout: 60_000 }).toBe(true);
}

/** What every live channel goes through, wherever it comes from. */
export async function goThroughLife(page: Page, kind: keyof typeof KINDS, store: StoreSource): Promise<void> {
  const provider = new OwnProvider();
  await provider.start();
  try {
    // Has to come before the page opens, so that its timers run on this clock and can be moved on
    // later.
    await page.clock.install();
    const { open, locks }: Kind = KINDS[kind];
    await open(page, provider.address, store);
    const ofSource = ['playlists', 'xtreams', 'stalker'].map((type) => `[href*="/${type}/"]`).join();
    const link = await page.locator(`a:is(${ofSource})`).first().getAttribute('href');
    // Takes the part before the last one: /workspace/xtreams/home/live gives home. A list gets its
    // id from the program, so it has to be read from a link.
    const [id = ''] = /[\w-]+(?=\/\w+$)/.exec(link ?? '') ?? [];
    await storeParentalLock(page, PIN, { [id]: locks });
    await page.reload();
    await enterPin(page);
    // These two kinds show categories first, and the rows exist only once one is open.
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
      // Waits until the row is marked as current, so the next key starts from this channel and not
      // from the one before.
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
        // The picture has to run first, or the outage would hit a channel that is still loading.
        await expectPicture(page);
        await provider.stop();
        // Real time in the test's own process, which the clock of the page does not touch.
        await sleep(5000);
        await provider.start();
        // What has come before still plays on.
        await sleep(5000);
        await expectPicture(page);
      });
    await test.step('it goes on after a pause of two minutes', async () => {
      await page.keyboard.press('k');
      // Moves the page's clock on by two minutes at once, so the test does not have to wait for
      // them.
      await page.clock.fastForward('02:00');
      await page.keyboard.press('k');
      await expectPicture(page);
    });
    await test.step('the lock ends it', async () => {
      await page.getByRole('button', { name: 'Lock now' }).click();
      // The channel belongs to the locked category, so the whole stage has to go, not just the
      // picture.
      await expect(stage(page)).toHaveCount(0);
    });
  } finally {
    // Also runs when a step fails, so that no provider is left behind.
    await provider.stop();
  }
}
