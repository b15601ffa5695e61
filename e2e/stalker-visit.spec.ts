/*
 * Adds a portal as a new user would, and checks after a reload that the marks are still there.
 */
import { expectMarks, visitNewSource } from './support/source-visit.ts';
import { test } from './support/test.ts';

test('what is watched and marked in a portal is still there after a reload', async ({ page, demo }) => {
  await page.goto('/');
  await visitNewSource(page, 'Stalker', { 'Portal URL': `${demo}/c/`, 'MAC address': '00:1A:79:00:00:01' });
  await page.reload();
  await expectMarks(page);
});
