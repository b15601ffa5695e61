/*
 * Visits a new Stalker source, ends the program, starts it again and opens the same address, where
 * the marks of the visit must still be found.
 */
import { test } from '../support/desktop.ts';
import { expectMarks, visitNewSource } from '../support/source-visit.ts';

test('what is watched and marked in a portal is still there after a new start', async ({ desktop, demo }) => {
  const portal = { 'Portal URL': `${demo}/c/`, 'MAC address': '00:1A:79:00:00:01' };
  await visitNewSource(desktop.page, 'Stalker', portal);
  const address = desktop.page.url();
  await desktop.page.close();
  await desktop.ended();
  await desktop.start();
  await desktop.page.goto(address);
  await expectMarks(desktop.page);
});
