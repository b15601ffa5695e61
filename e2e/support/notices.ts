import type { Page } from '@playwright/test';

/** Does what leads to a notice, and waits for it. It is looked for without a pause: most go after two seconds. */
export async function waitForNotice(page: Page, text: string, act: () => Promise<void>): Promise<void> {
  const isShown = page.waitForFunction(
    (wanted) => document.querySelector('.cdk-overlay-container')?.textContent?.includes(wanted),
    text,
    { polling: 100 },
  );
  await act();
  await isShown;
}
