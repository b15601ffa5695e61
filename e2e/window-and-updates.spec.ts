/*
 * Runs the page against a desktop bridge made inside the browser, so that window buttons, updates,
 * imports and an external player can be tested without a desktop host. openDesktopWindow installs
 * the bridge before the page's own scripts start and waits until the workspace is drawn. From then
 * on data goes two ways: the page calls bridge methods, some of which are noted in `calls`, and a
 * test pushes events to the page through the `report…` functions. Both live on the page's window,
 * so tests reach them through page.evaluate.
 */
import type { Page } from '@playwright/test';
import type { AppUpdateStatus, WindowState } from '../common/bridge/bridge-records.ts';
import type { EpgImportProgress } from '../common/guide-records.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

/** What the page calls, and what the host reports to it. */
interface HostWindow extends Window {
  /**
   * Holds 'minimize', 'close' and 'install' in the order of the calls. The other bridge methods
   * leave no entry.
   */
  calls: unknown[];
  reportWindow(state: WindowState): void;
  reportUpdate(status: Partial<AppUpdateStatus>): void;
  reportPlayer(session: object): void;
  reportImport(progress: EpgImportProgress): void;
}

/** Stands for a desktop host that has no title bar and can install new versions. */
async function openDesktopWindow(page: Page): Promise<void> {
  // Playwright sends this function to the browser as text and runs it before the page's scripts on
  // each load. It can therefore use nothing from this module except types, and a reload starts
  // with a new bridge and empty `calls`.
  await page.addInitScript(() => {
    const host = window as unknown as HostWindow;
    // Ties one event to both sides: it puts the reporting function on the window under the given
    // name and returns the subscribe method for the bridge. After listen('reportWindow'), calling
    // host.reportWindow(state) runs whatever was passed to onWindowStateChange.
    const listen = (name: `report${string}` & keyof HostWindow) => {
      const listeners: ((event: never) => void)[] = [];
      host[name] = (event: never) => listeners.forEach((listener) => listener(event));
      return (listener: (event: never) => void) => {
        listeners.push(listener);
        // Unsubscribing does nothing, so a listener keeps getting events until the page is loaded
        // again.
        return () => undefined;
      };
    };
    host.calls = [];
    const bridge = {
      platform: 'linux',
      getWindowState: () => Promise.resolve({ isMaximized: false, isFullScreen: false }),
      onWindowStateChange: listen('reportWindow'),
      minimizeWindow: () => Promise.resolve(host.calls.push('minimize')),
      // No event follows this answer, so the page has to take the new state from the answer
      // itself.
      toggleMaximizeWindow: () => Promise.resolve({ isMaximized: true, isFullScreen: false }),
      closeWindow: () => Promise.resolve(host.calls.push('close')),
      getAppUpdateStatus: () => Promise.resolve({ status: 'available', latestVersion: '1.2.0' }),
      onAppUpdateStatusChange: listen('reportUpdate'),
      downloadAppUpdate: () =>
        Promise.resolve({ status: 'downloading', latestVersion: '1.3.0', progress: { percent: 70 } }),
      installAppUpdate: () => Promise.resolve(host.calls.push('install')),
      onExternalPlayerSessionUpdate: listen('reportPlayer'),
      onEpgProgress: listen('reportImport'),
      // Only the step to the next release fails. Its message has the wrapping that Electron puts
      // around errors of a remote method, and the notes test expects the bare "no answer" from it.
      getAppUpdateReleaseNotes: ({ direction }: { direction?: string }) =>
        direction === 'next'
          ? Promise.reject(new Error("Error invoking remote method 'notes': Error: no answer"))
          : Promise.resolve({
              tagName: 'v1.2.0',
              releaseName: 'The winter release',
              publishedAt: '2026-12-01T10:00:00Z',
              bodyMarkdown: '**Faster** lists, see [the notes](https://tivox.invalid/notes)',
              hasPrevious: false,
              hasNext: true,
            }),
    };
    // Answers for whatever the bridge above does not define. A name that starts with "on" becomes
    // a subscribe method that returns an unsubscribe function, and another name becomes a method
    // that resolves to an empty list. The page can thus start without each method being written
    // out here.
    const answers = new Proxy<Record<string, unknown>>(bridge, {
      get: (given, name: string) =>
        given[name] ?? (name.startsWith('on') ? () => () => undefined : () => Promise.resolve([])),
    });
    Object.assign(window, { tivoxDesktop: answers });
  });
  await page.goto('/');
  // Events are not stored for later listeners, so a report sent before the page has subscribed
  // would be lost.
  await page.locator('app-workspace-shell').waitFor();
}

/**
 * The status travels as an argument because the inner function runs in the browser and cannot see
 * variables of the test.
 */
const report = (page: Page, status: Partial<AppUpdateStatus>): Promise<void> =>
  page.evaluate((update) => (window as unknown as HostWindow).reportUpdate(update), status);

test('the buttons of the window can be used over a dialog, and are gone in full screen', async ({ page }) => {
  await openDesktopWindow(page);
  await page.keyboard.press('Control+k');
  await page.getByRole('dialog').waitFor();
  const controls = page.locator('app-window-controls');
  // Playwright clicks only where the element itself would receive the press, so this fails if the
  // dialog or its backdrop covers the button.
  await controls.getByLabel('Minimize').click();
  await controls.getByLabel('Maximize').click();
  await expect(controls.getByLabel('Restore')).toBeVisible();
  expect(await page.evaluate(() => (window as unknown as HostWindow).calls)).toEqual(['minimize']);

  const header = await page.locator('app-workspace-shell-header .actions').boundingBox();
  // The right edge of the header's buttons must lie left of the window buttons. If those have no
  // box, the limit becomes 0 and the check fails.
  expect((header?.x ?? 0) + (header?.width ?? 0)).toBeLessThan((await controls.boundingBox())?.x ?? 0);
  await page.evaluate(() =>
    (window as unknown as HostWindow).reportWindow({ isMaximized: true, isFullScreen: true }),
  );
  await expect(controls).toBeHidden();
});

test('a new version is offered, loaded and installed', async ({ page }) => {
  await openDesktopWindow(page);
  const notice = page.getByRole('region', { name: 'Application update' });
  await expect(notice).toContainText('Version 1.2.0 is available');
  await notice.getByRole('button', { name: 'Close' }).click();
  await expect(notice).toHaveCount(0);

  // Version 1.2.0 was closed above; a newer one has to bring the notice back.
  await report(page, { status: 'available', latestVersion: '1.3.0', supportedSelfUpdate: true });
  await notice.getByRole('button', { name: 'Update', exact: true }).click();
  // The 70 comes from the answer of downloadAppUpdate, as no progress event is reported here.
  await expect(notice.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '70');
  await expect(notice.getByRole('button', { name: 'Update', exact: true })).toBeDisabled();

  await report(page, { status: 'downloaded', latestVersion: '1.3.0' });
  await notice.getByRole('button', { name: 'Restart application' }).click();
  await expect.poll(() => page.evaluate(() => (window as unknown as HostWindow).calls)).toEqual(['install']);
  await report(page, { status: 'error', latestVersion: '1.3.0' });
  await expect(notice).toHaveCount(0);
});

for (const width of [1280, 600, 400]) {
  test(`what floats in a window of ${width} px covers nothing that floats or plays there`, async ({
    page,
  }) => {
    await page.setViewportSize({ width, height: 800 });
    await openDesktopWindow(page);
    await page.evaluate(() => {
      const host = window as unknown as HostWindow;
      // Two of the three floating parts are called up here. The third, the update notice, comes
      // from the status that the bridge gives at the start.
      host.reportPlayer({ id: 'a', player: 'mpv', status: 'playing', title: 'River HD', canClose: true });
      host.reportImport({ url: 'http://tivox.invalid/guide.xml', status: 'loading' });
    });
    const places = page.locator(
      'app-external-playback-dock, app-epg-progress-panel, app-update-notification-panel section',
    );
    // Without this count, a missing part would let the overlap check pass with too few boxes.
    await expect(places).toHaveCount(3);
    // Edges that only touch do not overlap: a box ending at 300 and one beginning at 300 give 300
    // < 300, which is false.
    const overlaps = (a: DOMRect, b: DOMRect): boolean =>
      a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
    // They move to their places.
    await expect(async () => {
      const boxes = await places.evaluateAll((all) => all.map((one) => one.getBoundingClientRect().toJSON()));
      // A box with an area overlaps itself, so a list with just that box means that it is free of
      // the others.
      for (const box of boxes) expect(boxes.filter((other) => overlaps(box, other))).toEqual([box]);
    }).toPass({ timeout: 30_000 });
  });
}

test('a notice about imports leaves the panel beside the page free', async ({ page }) => {
  await openDesktopWindow(page);
  await page.evaluate(() =>
    (window as unknown as HostWindow).reportImport({
      url: 'http://tivox.invalid/guide.xml',
      status: 'loading',
    }),
  );
  await page.locator('app-epg-progress-panel').waitFor();
  await page.getByRole('link', { name: 'Settings' }).click();
  // A trial click makes all the checks of a click, including that nothing covers the button, but
  // does not press it.
  await page.getByRole('button', { name: 'Back', exact: true }).click({ trial: true });
});

test('the notes of a version open their links elsewhere, and stay after a failure', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await openDesktopWindow(page);
  await page.getByRole('button', { name: "What's new" }).click();
  const notes = page.getByRole('dialog', { name: "What's new" });
  await expect(notes.locator('strong').last()).toHaveText('Faster');
  for (const theme of ['dark', 'light']) {
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    expect(await accessibilityFaults(page, 'mat-dialog-container'), theme).toEqual([]);
  }
  // The wait starts before the click; begun afterwards, it could miss the popup.
  const popup = page.waitForEvent('popup');
  await notes.getByRole('link').click();
  await (await popup).close();
  await expect(page).toHaveURL(/workspace/);

  await notes.getByRole('button', { name: 'Next release' }).click();
  await expect(notes).toContainText('Release notes could not be loaded.no answer');
  // The failed step must leave the release that was already shown.
  await expect(notes).toContainText('The winter release');
  await notes.getByRole('button', { name: 'Close' }).click();
  await expect(page.getByRole('button', { name: "What's new" })).toBeFocused();
});
