import type { Page } from '@playwright/test';
import { waitForAnimations } from './pace.ts';

const CONTROLS =
  'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, summary, [role=combobox]:not([aria-disabled=true])';
const ARROWS = ['ArrowDown', 'ArrowRight', 'ArrowUp', 'ArrowLeft'];

/** Presses a key that has a code, but no name that browsers know. */
export async function pressRemoteKey(page: Page, keyCode: number): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const key = { key: 'Unidentified', windowsVirtualKeyCode: keyCode };
  await browser.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
  await browser.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  await browser.detach();
}

/** The controls in a place to which the arrow keys don't lead from the one where they begin. */
export async function controlsOutOfReach(page: Page, place = 'body'): Promise<string[]> {
  // While a dialog opens, its controls move.
  await waitForAnimations(page);
  const controls = await page.evaluateHandle(
    (selector) =>
      Array.from(document.querySelectorAll<HTMLElement>(selector)).filter(
        (one) => one.checkVisibility({ visibilityProperty: true }) && !one.closest('[inert]'),
      ),
    `${place} :is(${CONTROLS})`,
  );
  const focused = (): Promise<number> =>
    controls.evaluate((all) => all.findIndex((one) => one === document.activeElement));

  if ((await focused()) < 0) await page.keyboard.press('ArrowDown');
  const reached = [await focused()];
  // Grows while it is gone through. Where a key leads depends only on the control that has the focus.
  for (const at of reached) {
    for (const arrow of ARROWS) {
      await controls.evaluate((all, index) => all[index]?.focus(), at);
      await page.keyboard.press(arrow);
      const next = await focused();
      if (next >= 0 && !reached.includes(next)) reached.push(next);
    }
  }
  return controls.evaluate(
    (all, indexes) =>
      all.filter((_one, index) => !indexes.includes(index)).map((one) => one.outerHTML.slice(0, 200)),
    reached,
  );
}
