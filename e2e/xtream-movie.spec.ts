/*
 * Follows a film of a demo account from its page into the web player and back, checking the
 * resumed position, missing details, marks and the parental lock. findFilms asks the demo server
 * for films in mp4, openFilm opens one by its address, and `action` and `time` then press buttons
 * and read the position of the video. Since the tests share that server, a change made to its
 * behaviour must not touch a film that another test uses.
 */
import type { Locator, Page } from '@playwright/test';
import { enterPin, PIN } from './support/live-visit.ts';
import { storeParentalLock } from './support/parental-lock.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

interface FilmRow {
  stream_id: number;
  category_id: string;
  container_extension: string;
}

const account = (serverUrl: string) => ({
  ...{ _id: 'account', title: 'Home TV', serverUrl, username: 'demo', password: 'demo' },
});
/**
 * A plain string matches any part of the name, without regard to case. 'Mark as Watched' still
 * does not match 'Mark as Unwatched', because "Un" stands in between.
 */
const action = (page: Page, name: string | RegExp): Locator =>
  page.locator('app-movie-actions').getByRole('button', { name });
const time = (page: Page): Promise<number> =>
  page.locator('app-web-player-view video').evaluate((video: HTMLVideoElement) => video.currentTime);

/** Films that the browser can play. */
async function findFilms(page: Page, demo: string): Promise<FilmRow[]> {
  const list = `${demo}/player_api.php?username=demo&password=demo&action=get_vod_streams&category_id=`;
  const films = (await (await page.request.get(list)).json()) as FilmRow[];
  return films.filter(({ container_extension }) => container_extension === 'mp4');
}

async function openFilm(page: Page, demo: string, film?: FilmRow): Promise<void> {
  // Without a given film the first playable one is taken. If the server lists none, this is
  // undefined and the next line throws.
  film ??= (await findFilms(page, demo))[0];
  await openWithSources(page, `/workspace/xtreams/account/vod/${film.category_id}/${film.stream_id}`, [
    account(demo),
  ]);
}

test('a film goes on where it was left, also after a reload', async ({ page, demo }) => {
  await openFilm(page, demo);
  await action(page, 'Play').click();
  await expect.poll(() => time(page)).toBeGreaterThan(0);
  await page.locator('app-web-player-view video').evaluate((video: HTMLVideoElement) => {
    video.currentTime = 65;
  });
  // Passing 65.5 shows that the film plays on after the jump to 65, so the button reads 1:05 or a
  // little more.
  await expect.poll(() => time(page)).toBeGreaterThan(65.5);
  await page.getByRole('button', { name: 'Close player' }).click();
  await expect(action(page, /Resume 1:\d\d/)).toBeVisible();

  await page.reload();
  await action(page, /Resume 1:\d\d/).click();
  // A film that began at 0 would need 71 seconds of play to get here, so this tells a resumed film
  // from a restarted one.
  await expect.poll(() => time(page)).toBeGreaterThan(71);
  // While it plays.
  await page.reload();
  // 71 seconds are 1:11, so the pattern accepts 1:10 and later but not the earlier 1:05. The
  // position must therefore have been saved during play, as the player was not closed before the
  // reload.
  await action(page, /Resume 1:[1-5]\d/).click();
  await expect.poll(() => time(page)).toBeGreaterThan(71);
  await page.keyboard.press('Escape');
  await action(page, 'Start Over').click();
  await expect.poll(() => time(page)).toBeGreaterThan(0);
  // Below 60 cannot be the resumed position, which was above 71.
  expect(await time(page)).toBeLessThan(60);
});

test('a film plays without the details that its provider does not give, until Retry brings them', async ({
  page,
  demo,
}) => {
  // No other test opens the last one: they share the provider.
  const [film] = (await findFilms(page, demo)).toReversed();
  // The server is told to fail requests for the details of this film only. It must know this
  // before the page opens.
  const rule = { path: '/player_api.php', query: `vod_id=${film.stream_id}`, fail: '500' };
  await page.request.post(`${demo}/control`, { data: rule });
  await openFilm(page, demo, film);
  await action(page, 'Play').click();
  await expect.poll(() => time(page)).toBeGreaterThan(0);
  await page.keyboard.press('Escape');
  // Sends the same path and query with fail set to null, so that Retry gets its answer.
  await page.request.post(`${demo}/control`, { data: { ...rule, fail: null } });
  await action(page, 'Retry').click();
  await expect(page.getByRole('main')).toContainText('Director');
});

test('marks of a film stay', async ({ page, demo }) => {
  await openFilm(page, demo);
  await action(page, 'Add to favorites').click();
  await action(page, 'Mark as Watched').click();
  // Waits until the mark is shown before the page is loaded again.
  await expect(action(page, 'Mark as Unwatched')).toBeVisible();
  await page.reload();
  await expect(action(page, 'Remove from favorites')).toBeVisible();
  await action(page, 'Mark as Unwatched').click();
  await expect(action(page, 'Mark as Watched')).toBeVisible();
});

test('locking ends a film of a locked category, and takes its page away', async ({ page, demo }) => {
  await openFilm(page, demo);
  await storeParentalLock(page, PIN);
  // Kept because the page is taken away by the lock, and its address must be tried afterwards.
  const address = page.url();
  await page.reload();
  await enterPin(page);
  const category = page.getByRole('button', { name: 'EN | Films' });
  await category.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Lock category' }).click();
  await expect(category.getByRole('img', { name: 'Locked' })).toBeVisible();
  // The category is locked but the PIN was entered, so the film still plays until "Lock now".
  await action(page, 'Play').click();
  await expect.poll(() => time(page)).toBeGreaterThan(0);

  await page.getByRole('button', { name: 'Lock now' }).click();
  await expect(page.locator('app-portal-detail-shell')).toHaveCount(0);
  await page.goto(address);
  await expect(page.getByRole('dialog')).toContainText('Enter parental PIN');
});
