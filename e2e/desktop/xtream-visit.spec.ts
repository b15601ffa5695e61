import { dialogOf } from '../support/source-forms.ts';
import { expect, test } from '../support/desktop.ts';
import { expectMarks, visitNewSource } from '../support/source-visit.ts';

test('what is watched and marked in an account is still there after its refresh', async ({
  desktop: { page },
  demo,
}) => {
  await visitNewSource(page, 'Xtream', { 'Server URL': demo, Username: 'demo', Password: 'demo' });

  const refresh = page.getByRole('menuitem', { name: /^Refresh/ });
  const actions = page.getByRole('button', { name: /^More actions/ });
  await page.getByRole('button', { name: /^Switch source/ }).click();
  await actions.click();
  await refresh.click();
  await dialogOf(page).getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/vod$/);
  await actions.click();
  // It is offered again when all lists have come.
  await expect(refresh).toBeVisible();
  await page.reload();
  await expectMarks(page);
});
