/*
 * Tests what a user meets when the host stops or brings a new release while the program is in use.
 * Each test gets a host of its own that starts with release 1, and then stops it, starts release 2
 * or holds back single files. The first two tests rely on the service worker, so they wait for
 * `installed` before they touch the host. The last group blocks the worker, so that a missing part
 * reaches the user as a message with a way to try again.
 */
import type { Locator, Page } from '@playwright/test';
import { UpdatedHost } from './support/releases.ts';
import { expect, test as base } from './support/test.ts';

const test = base.extend<{ host: UpdatedHost }>({
  host: async ({}, use) => {
    const host = new UpdatedHost();
    await host.start(1);
    // The test runs within this call. What follows it is done after a failed test too, so no host
    // is left running.
    await use(host);
    await host.end();
  },
});

test.use({ serviceWorkers: 'allow' });

async function visit(page: Page, { address }: UpdatedHost): Promise<void> {
  await page.goto(`${address}/workspace/sources`);
  await page.locator('app-workspace-sources').waitFor();
}

/** The program is there for visits without its host. */
async function installed(page: Page): Promise<void> {
  // Runs in the browser. The manifest of Angular's service worker names the files of the release,
  // and each must be found in one of the caches. A single file not yet there gives `undefined`,
  // and the poll goes on.
  const isInstalled = async (): Promise<boolean> => {
    const { hashTable } = (await (await fetch('ngsw.json')).json()) as { hashTable: object };
    const files = await Promise.all(Object.keys(hashTable).map((path) => caches.match(path)));
    return files.every((file) => file !== undefined);
  };
  // The worker fetches the files in the background, so the host has to stay up until this is
  // through.
  await expect.poll(() => page.evaluate(isInstalled), { timeout: 180_000 }).toBe(true);
}

/** Goes through parts of the program that no visit has opened before. */
async function addSource(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Add source', exact: true }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('tab', { name: 'M3U text' }).click();
  await dialog.getByLabel('Paste the playlist text').fill('#EXTM3U\n#EXTINF:-1,One\nhttp://tv.example/1');
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  // The new source opens its list of channels. Tests that go on from here find the channel on the
  // page.
  await expect(page.locator('app-channel-list-item')).toHaveText(/One/);
}

const newRelease = (page: Page): Locator => page.locator('html[data-release="2"]');

test('after one visit the program needs no host, and after an update everything works at once', async ({
  page,
  host,
}) => {
  // Triples the time limit, as the wait in `installed` alone may take up to 180 seconds.
  test.slow();
  await visit(page, host);
  await installed(page);
  await host.stop();
  // With the host stopped, the page and the parts opened next can come only from what the worker
  // has stored.
  await visit(page, host);
  await addSource(page);

  // Leaves the program before the new release is there, so that the next visit is a fresh start
  // and not a tab that was open all along.
  await page.goto('about:blank');
  await host.start(2);
  await visit(page, host);
  // Angular's worker starts a visit with the release it has stored and fetches the newer one
  // behind it. The dialog must therefore work before `Reload` brings release 2.
  await page.getByRole('button', { name: 'Add source', exact: true }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.getByRole('button', { name: 'Reload' }).click();
  await expect(newRelease(page)).toBeVisible();
  await page.locator('app-workspace-sources').waitFor();
});

test('a tab that was open during an update goes on working', async ({ page, host }) => {
  test.slow();
  await visit(page, host);
  await installed(page);
  // A worker that answered for a dead server, say with a status of 504, would let `fetch` resolve.
  // The page has to get the plain network error.
  const dead = page.evaluate(() => fetch('http://127.0.0.1:9/').then(({ status }) => status));
  await expect(dead, 'other servers speak for themselves').rejects.toThrow('Failed to fetch');
  await host.start(2);
  // Opens parts that this tab has not loaded yet, though the host now serves another release.
  await addSource(page);
  // The open tab must not change to the new release by itself.
  await expect(newRelease(page)).toHaveCount(0);
});

test.describe('without a service worker, as over plain http', () => {
  test.use({ serviceWorkers: 'block' });

  test('a missing part says so, and "Retry" loads the new version once its host is there', async ({
    page,
    host,
  }) => {
    test.slow();
    await visit(page, host);
    await host.stop();
    await page.getByRole('button', { name: 'Add source', exact: true }).click();
    const notice = page.locator('mat-snack-bar-container');
    await expect(notice).toContainText('could not be loaded');
    // The host is still down. This attempt must fail without losing the notice, as its button is
    // needed again below.
    await notice.getByRole('button', { name: 'Retry' }).click();
    await host.start(2);
    await notice.getByRole('button', { name: 'Retry' }).click();
    // Trying again has loaded the whole page anew, not just the missing part of release 1.
    await expect(newRelease(page)).toBeVisible();
    await addSource(page);
  });

  test('a channel whose player is missing says so', async ({ page, host }) => {
    await visit(page, host);
    await addSource(page);
    // Set only after the source was added, so that the parts needed up to here are loaded and the
    // player's are the ones that fail.
    await page.route('**/chunk-*.js', (route) => route.fulfill({ status: 404 }));
    await page.locator('app-channel-list-item').click();
    await expect(page.locator('app-playback-diagnostic-panel')).toContainText('it was just updated');
    await page.unroute('**/chunk-*.js');
    await page.locator('mat-snack-bar-container').getByRole('button', { name: 'Retry' }).click();
    await expect(page.locator('app-playback-diagnostic-panel')).toBeHidden();
    await page.locator('app-channel-list-item').waitFor();
  });

  test('a list that is not taken in for a missing part says so', async ({ page, host }) => {
    await visit(page, host);
    // Holds back only the worker script. The dialog itself still loads, and has to show the
    // failure in its own text.
    await page.route('**/worker-*.js', (route) => route.fulfill({ status: 404 }));
    await page.getByRole('button', { name: 'Add source', exact: true }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('tab', { name: 'M3U text' }).click();
    await dialog.getByLabel('Paste the playlist text').fill('#EXTM3U\n#EXTINF:-1,One\nhttp://tv.example/1');
    await dialog.getByRole('button', { name: 'Add', exact: true }).click();
    await expect(dialog).toContainText('it was just updated');
  });

  // Without these files the program cannot start properly, so the button must not depend on them:
  // `Retry` has to be readable even without the English texts.
  for (const part of ['main-*.js', 'assets/i18n/en.json', 'chunk-*.js']) {
    test(`a start without ${part} offers to try again`, async ({ page, host }) => {
      await page.route(`**/${part}`, (route) => route.abort());
      await page.goto(`${host.address}/workspace/sources`);
      const retry = page.getByRole('button', { name: 'Retry' });
      await expect(retry).toBeVisible();
      // The file must be within reach again before the click, or the new attempt would fail like
      // the first.
      await page.unroute(`**/${part}`);
      await retry.click();
      await page.locator('app-workspace-sources').waitFor();
    });
  }
});
