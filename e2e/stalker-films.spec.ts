/*
 * Scrolls a portal's film list to its end, fails its requests for a while, then moves in and out
 * of films by Back, Forward, reload and Escape. The route handler notes the page number of each
 * list request before it answers, so failed requests count too. It reads isDown anew each time, so
 * one handler serves both phases.
 */
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

test('the films of a portal come page by page, and Back leads from a film to its place among them', async ({
  page,
  demo,
}) => {
  const asked: string[] = [];
  let isDown = false;
  await page.route(/action=get_ordered_list/, async (route) => {
    asked.push(new URL(route.request().url()).searchParams.get('p') ?? '');
    await (isDown ? route.fulfill({ status: 502, json: {} }) : route.continue());
  });
  await openWithSources(page, '/workspace/stalker/box', [
    { _id: 'box', title: 'Box', portalUrl: `${demo}/portal.php`, macAddress: '00:1A:79:00:00:01' },
  ]);
  const main = page.getByRole('main');
  const grid = page.locator('app-grid-list');
  const toEnd = () => grid.evaluate((list) => list.scrollTo(0, list.scrollHeight));
  const position = () => grid.evaluate((list) => list.scrollTop);
  await expect(grid.getByRole('button').first()).toBeVisible();

  isDown = true;
  await expect(async () => {
    await toEnd();
    await expect(main.getByText("Couldn't load more items")).toBeVisible({ timeout: 3000 });
  }).toPass();
  isDown = false;
  const count = asked.length;
  await main.getByRole('button', { name: 'Retry' }).click();
  await expect(async () => {
    await toEnd();
    expect(asked.length).toBeGreaterThan(count + 3);
  }).toPass();
  // The last two requests before Retry failed and are dropped: 1, 2, 3, 3 and then 3, 4, 5, 6
  // become 1 to 6. A page left out or asked for twice would break the row.
  const answered = [...asked.slice(0, count - 2), ...asked.slice(count)];
  expect(answered).toEqual(answered.map((_, place) => `${place + 1}`));

  // While more films can still arrive, the last button may change under the click.
  await main.getByRole('status').filter({ hasText: 'Loading' }).waitFor({ state: 'hidden' });
  await grid.getByRole('button').last().click();
  const play = main.getByRole('button', { name: 'Play', exact: true });
  await expect(play).toBeVisible();
  await page.goBack();
  await expect.poll(position).toBeGreaterThan(1000);
  await page.goForward();
  await expect(play).toBeVisible();
  await page.reload();
  await expect(play).toBeVisible();
  await page.keyboard.press('Escape');
  await grid.getByRole('button').first().click();
  await expect(play).toBeVisible();
  await page.getByRole('link', { name: 'Movies', exact: true }).click();
  await expect(grid.getByRole('button').first()).toBeVisible();
});
