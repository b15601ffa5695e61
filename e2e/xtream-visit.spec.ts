import { expectMarks, visitNewSource } from './support/source-visit.ts';
import { test } from './support/test.ts';

test('what is watched and marked in an account is still there after a reload', async ({ page, demo }) => {
  await page.goto('/');
  await visitNewSource(page, 'Xtream', { 'Server URL': demo, Username: 'demo', Password: 'demo' });
  // The web version asks for the lists anew at each start.
  await page.reload();
  await expectMarks(page);
});
