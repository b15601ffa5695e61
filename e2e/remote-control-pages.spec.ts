import type { Page } from '@playwright/test';
import type { PlaylistMeta } from '../common/playlists/playlist.ts';
import { addList, waitForPicture } from './support/live-page.ts';
import { walkWithArrows } from './support/remote-control.ts';
import { EXAMPLE_SOURCES, openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const press = async (page: Page, role: 'button' | 'link' | 'menuitem' | 'tab', name: string | RegExp) => {
  const control = page.getByRole(role, { name, exact: typeof name === 'string' }).first();
  await control.press('Enter');
};
const row = (page: Page, index = 0) => page.locator('app-channel-list-item .channel-content').nth(index);
const playFirst = async (page: Page): Promise<void> => {
  await row(page, 1).press('Enter');
  await waitForPicture(page);
};
const fillScreen = async (page: Page): Promise<void> => {
  await press(page, 'button', 'Enter fullscreen');
  await page.waitForFunction(() => document.fullscreenElement !== null);
};
const card = async (page: Page, name: string): Promise<void> => {
  await page.getByRole('searchbox', { name: 'Search' }).fill(name);
  await page.getByRole('main').getByRole('button', { name }).first().press('Enter');
};
const openFilm = async (page: Page): Promise<void> => {
  await card(page, 'The White Meridian');
  await page.getByRole('main').getByRole('button', { name: 'Play', exact: true }).waitFor();
};
const playFilm = async (page: Page): Promise<void> => {
  await openFilm(page);
  await press(page, 'button', 'Play');
  await waitForPicture(page);
};
const openSeries = async (page: Page): Promise<void> => {
  await card(page, 'The Ferrywoman');
  await page.locator('app-episode').first().waitFor();
};
const playSeries = async (page: Page): Promise<void> => {
  await openSeries(page);
  await press(page, 'button', /^Play first episode/);
  await waitForPicture(page);
};
const inMenu = async (page: Page, source: string, action?: string): Promise<void> => {
  await press(page, 'button', `More actions: ${source}`);
  await expect(page.getByRole('menu').locator(':focus')).toHaveCount(1);
  if (action) await press(page, 'menuitem', action);
  if (action) await page.getByRole('dialog').locator('button').first().waitFor();
};

type Prepare = (page: Page) => Promise<void>;

/** Each page in its main states: where it is, and what a user does there first. `-` is a program without sources. */
const PAGES: [name: string, path: string, prepare?: Prepare][] = [
  ['first start', '-'],
  ['start page', 'dashboard'],
  ['sources', 'sources'],
  ['menu of a source', 'sources', (page) => inMenu(page, 'Home TV')],
  ['details of an account', 'sources', (page) => inMenu(page, 'Home TV', 'Show playlist details')],
  ['details of a list', 'sources', (page) => inMenu(page, 'Public channels', 'Show playlist details')],
  ['details of a portal', 'sources', (page) => inMenu(page, 'Living room box', 'Show playlist details')],
  ['sources to switch to', 'sources', (page) => press(page, 'button', /Switch source/)],
  ['shortcuts', 'sources', (page) => press(page, 'button', 'Open keyboard shortcuts')],
  ...['M3U URL', 'M3U file', 'M3U text', 'Xtream', 'Stalker'].map((tab): [string, string, Prepare] => [
    `new source: ${tab}`,
    'sources',
    async (page) => {
      await press(page, 'button', 'Add source');
      await press(page, 'tab', tab);
    },
  ]),
  ['channels', 'playlists/new/all', (page) => row(page).waitFor()],
  ['channel that plays', 'playlists/new/all', playFirst],
  [
    'channel in full screen',
    'playlists/new/all',
    async (page) => {
      await playFirst(page);
      await fillScreen(page);
    },
  ],
  ['groups', 'playlists/new/groups', (page) => row(page).waitFor()],
  ['list without favourites', 'playlists/new/favorites'],
  ['list that is gone', 'playlists/gone/all'],
  ['films of an account', 'xtreams/account/vod', (page) => page.locator('app-grid-card').first().waitFor()],
  ['film', 'xtreams/account/vod', openFilm],
  ['film that plays', 'xtreams/account/vod', playFilm],
  [
    'film in full screen',
    'xtreams/account/vod',
    async (page) => {
      await playFilm(page);
      await fillScreen(page);
    },
  ],
  ['series', 'xtreams/account/series', openSeries],
  ['series that plays', 'xtreams/account/series', playSeries],
  [
    'live channels of an account',
    'xtreams/account/live',
    async (page) => {
      await press(page, 'button', /^Test streams/);
      await playFirst(page);
    },
  ],
  [
    'new in an account',
    'xtreams/account/recently-added',
    (page) => page.locator('app-content-card').first().waitFor(),
  ],
  [
    'search of an account',
    'xtreams/account/search?q=the',
    (page) => page.locator('app-content-card').first().waitFor(),
  ],
  ['empty search of an account', 'xtreams/account/search'],
  [
    'account out of reach',
    'xtreams/home/vod',
    (page) => page.getByRole('button', { name: 'Retry' }).first().waitFor(),
  ],
  ['films of a portal', 'stalker/portal/vod', (page) => page.locator('app-grid-card').first().waitFor()],
  ['channels of a portal', 'stalker/portal/itv', (page) => press(page, 'button', /^Test streams/)],
  [
    'portal out of reach',
    'stalker/box/vod',
    (page) => page.getByRole('button', { name: 'Retry' }).first().waitFor(),
  ],
  ['favourites', 'global-favorites'],
  ['history', 'global-recent'],
  ['all channels', 'browse', (page) => page.getByRole('main').getByRole('link').first().waitFor()],
  ...['general', 'playback', 'dashboard', 'tmdb', 'parental', 'about'].map((section): [string, string] => [
    `settings: ${section}`,
    `settings/${section}`,
  ]),
];

test.use({
  userAgent:
    'Mozilla/5.0 (SMART-TV; LINUX; Tizen 7.0) AppleWebKit/537.36 (KHTML, like Gecko) 94.0.4606.31/7.0 TV Safari/537.36',
  viewport: { width: 1280, height: 720 },
});

for (const [name, path, prepare] of PAGES) {
  test(`the arrows of a remote control lead everywhere and back: ${name}`, async ({ page, demo }) => {
    const sources: PlaylistMeta[] = [
      ...EXAMPLE_SOURCES,
      { _id: 'account', title: 'My account', serverUrl: demo, username: 'demo', password: 'demo' },
      { _id: 'portal', title: 'My portal', portalUrl: `${demo}/portal.php`, macAddress: '00:1A:79:00:00:01' },
    ];
    await page.emulateMedia({ reducedMotion: 'reduce' });
    if (path === '-') await page.goto('/');
    else if (!path.startsWith('playlists/new/')) await openWithSources(page, `/workspace/${path}`, sources);
    else {
      await page.goto('/');
      await addList(page, `${demo}/playlist.m3u?channels=60`);
      await page.goto(page.url().replace(/[^/]+$/, path.slice('playlists/new/'.length)));
    }
    await page.getByRole('main').locator('button, a, input, p').filter({ visible: true }).first().waitFor();
    await prepare?.(page);
    expect(await walkWithArrows(page)).toEqual([]);
  });
}
