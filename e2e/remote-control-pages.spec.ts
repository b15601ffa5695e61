/*
 * Opens the app as a browser that names itself a television and checks that the arrow keys can
 * walk through its pages in many states. A table pairs a state with an address and the steps a
 * user takes there, and the loop at the end makes one test of each row. The test loads the address
 * with the sources it needs, waits for something visible, runs the steps in order and expects
 * walkWithArrows to return an empty list. Steps are plain functions of the page, so rows can share
 * them and spread whole sequences.
 */
import type { Page } from '@playwright/test';
import { addList, waitForPicture } from './support/live-page.ts';
import { PIN } from './support/live-visit.ts';
import { storeParentalLock } from './support/parental-lock.ts';
import { installOnSet, walkWithArrows } from './support/remote-control.ts';
import { EXAMPLE_SOURCES, openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

/**
 * The result is awaited and dropped, so a step may return whatever its Playwright call gives. It
 * reports failure by rejecting.
 */
type Step = (page: Page) => Promise<unknown>;

/**
 * A string has to match the whole name, case included, while a regular expression may match a
 * part: 'Play' passes over a button called "Play first episode", which /^Play first episode/
 * finds. Pressing on a locator focuses it first, so these steps need no walk to get there.
 */
const press =
  (name: string | RegExp, role: 'button' | 'combobox' | 'link' | 'menuitem' | 'tab' = 'button'): Step =>
  (page) =>
    page
      .getByRole(role, { name, exact: typeof name === 'string' })
      .first()
      .press('Enter');
/**
 * Taking the first match matters because waitFor rejects a locator that matches several elements.
 */
const see =
  (selector: string): Step =>
  (page) =>
    page.locator(selector).first().waitFor();
/**
 * Needs a page with a search box, and goes from there to the title by keyboard.
 */
const find =
  (title: string): Step =>
  async (page) => {
    const search = page.getByRole('searchbox', { name: 'Search' });
    await search.fill(title);
    // The grid is filtered some time after the text is filled in. Waiting for a single card keeps
    // ArrowDown from landing on one that is about to go.
    await expect(page.locator('app-grid-card')).toHaveCount(1);
    await search.press('ArrowDown');
    const found = page.getByRole('main').getByRole('button', { name: title }).first();
    // The press below would focus the button by itself, so without this check an ArrowDown that
    // led elsewhere would go unnoticed.
    await expect(found).toBeFocused();
    await found.press('Enter');
  };
const playChannel: Step = async (page) => {
  // Counting starts at zero, so this plays the second channel of the list.
  await page.locator('app-channel-list-item .channel-content').nth(1).press('Enter');
  await waitForPicture(page);
};
/**
 * Without an item the menu stays open, and the walk starts inside it.
 */
const openMenu =
  (opener: string | RegExp, item?: string): Step =>
  async (page) => {
    await press(opener)(page);
    // An opening menu takes the focus when it is there.
    await expect(page.getByRole('menu').locator(':focus')).toHaveCount(1);
    if (item) await press(item, 'menuitem')(page);
    // The chosen item must open a dialog with a button in it; one that does something else would
    // time out here.
    if (item) await see('[role=dialog] button')(page);
  };

/**
 * The search runs on the page that is open, so a row with these steps needs an address whose list
 * holds the title: vod for the film, series for the other.
 */
const FILM = [find('The White Meridian'), see('app-movie-actions [data-main-action]')];
const SERIES = [find('The Ferrywoman'), see('app-episode')];
const PLAY_FILM = [...FILM, press('Play'), waitForPicture];
const PLAY_SERIES = [...SERIES, press(/^Play first episode/), waitForPicture];
/**
 * These steps need a picture that already plays. Full screen is granted asynchronously, hence the
 * wait for fullscreenElement before the next key.
 */
const FILL_SCREEN = [
  press('Enter fullscreen'),
  (page: Page) => page.waitForFunction(() => document.fullscreenElement !== null),
  // While it plays, the arrows soon belong to the picture.
  press('Pause'),
];
const ROW = see('app-channel-list-item');
const CARD = see('app-grid-card, app-content-card');

/**
 * Each page in its main states: its address, and what a user does there first. `-` is a program without sources, `new` a
 * list that was just added.
 */
const PAGES: [state: string, path: string, ...steps: Step[]][] = [
  ['first start', '-'],
  [
    'way out',
    '-',
    installOnSet,
    (page) => page.reload(),
    see('main button'),
    (page) => page.keyboard.press('Escape'),
    see('[role=dialog] button'),
  ],
  ['start page', 'dashboard'],
  [
    'start page with something on it',
    'xtreams/account/vod',
    ...FILM,
    press('Add to favorites'),
    press('Play'),
    waitForPicture,
    (page) => page.goto('/workspace/dashboard'),
    see('app-dashboard-rail a'),
  ],

  ['sources', 'sources'],
  ['sources to choose from', 'sources', press(/Switch source/)],
  ['shortcuts', 'sources', press('Open keyboard shortcuts')],
  ['order of sources', 'sources', openMenu(/^Sort/)],
  ['menu of a source', 'sources', openMenu('More actions: Home TV')],
  ...['Home TV', 'Public channels', 'Living room box'].map((name): (typeof PAGES)[number] => [
    `details of ${name}`,
    'sources',
    openMenu(`More actions: ${name}`, 'Show playlist details'),
  ]),
  ['account information', 'sources', openMenu('More actions: My account', 'Account info')],
  ...['M3U URL', 'M3U file', 'M3U text', 'Xtream', 'Stalker'].map((tab): (typeof PAGES)[number] => [
    `new source: ${tab}`,
    'sources',
    press('Add source'),
    press(tab, 'tab'),
  ]),

  ['list', 'new/all', ROW],
  ['list: channel', 'new/all', playChannel],
  ['list: channel in full screen', 'new/all', playChannel, ...FILL_SCREEN],
  [
    'list: channels over a channel',
    'new/all',
    playChannel,
    ...FILL_SCREEN,
    (page) => page.keyboard.press('c'),
    see('[role=dialog] .channel-content'),
  ],
  ['list: groups', 'new/groups', ROW],
  ['list: groups to manage', 'new/groups', press('Manage groups'), see('[role=dialog] button')],
  ['list: order', 'new/all', openMenu('Sort channels')],
  ['list: no favourites', 'new/favorites'],
  ['list that is gone', 'playlists/gone/all'],

  ['account: films', 'xtreams/account/vod', CARD],
  ['account: films to refine', 'xtreams/account/vod', CARD, openMenu('Refine')],
  ['account: order of categories', 'xtreams/account/vod', CARD, openMenu('Sort categories')],
  ['account: film', 'xtreams/account/vod', ...FILM],
  ['account: film that plays', 'xtreams/account/vod', ...PLAY_FILM],
  ['account: film in full screen', 'xtreams/account/vod', ...PLAY_FILM, ...FILL_SCREEN],
  ['account: settings of a film', 'xtreams/account/vod', ...PLAY_FILM, press('Settings')],
  ['account: series', 'xtreams/account/series', ...SERIES],
  ['account: series that plays', 'xtreams/account/series', ...PLAY_SERIES],
  ['account: channel', 'xtreams/account/live', press(/^Test streams/), playChannel],
  [
    'account: new titles',
    'xtreams/account/recently-added',
    (page) => expect(page.locator('app-content-rail-shell')).toHaveCount(3),
  ],
  [
    'account: search',
    'xtreams/account/search?q=the',
    // The lists of an account come one after another, and what is found with them.
    ...['movie', 'series', 'live'].map((kind) => see(`[data-type=${kind}]`)),
  ],
  ['account: nothing searched', 'xtreams/account/search'],
  ['account: favourites', 'xtreams/account/favorites'],
  ['account: discover', 'xtreams/account/discover'],
  ['account: out of reach', 'xtreams/home/vod', see('main button')],

  ['portal: films', 'stalker/portal/vod', CARD],
  ['portal: film', 'stalker/portal/vod', CARD, press(/./)],
  ['portal: channel', 'stalker/portal/itv', press(/^Test streams/), playChannel],
  ['portal: stations', 'stalker/portal/radio'],
  ['portal: out of reach', 'stalker/box/vod', see('main button')],

  ['favourites', 'global-favorites'],
  [
    'favourites with a film',
    'xtreams/account/vod',
    ...FILM,
    press('Add to favorites'),
    (page) => page.goto('/workspace/global-favorites'),
    CARD,
  ],
  ['history', 'global-recent'],
  ['all channels', 'browse', see('main a')],
  [
    'PIN',
    'sources',
    (page) => storeParentalLock(page, PIN),
    (page) => page.reload(),
    press('Enter parental PIN'),
    see('[role=dialog] button'),
  ],
  ...['general', 'playback', 'dashboard', 'tmdb', 'parental', 'about'].map(
    (section): (typeof PAGES)[number] => [`settings: ${section}`, `settings/${section}`],
  ),
  ['settings: languages', 'settings/general', press(/./, 'combobox')],

  [
    'full guide',
    '/dev/full-guide',
    // In the evening, some of its programmes cover others.
    (page) => page.clock.setFixedTime(new Date().setHours(12, 0)),
    (page) => page.reload(),
    press('Open guide'),
    see('app-epg-guide-row .is-now'),
  ],
];

// Holds for all tests here. The size is fixed because the layout decides which element an arrow
// meets next.
test.use({
  userAgent:
    'Mozilla/5.0 (SMART-TV; LINUX; Tizen 7.0) AppleWebKit/537.36 (KHTML, like Gecko) 94.0.4606.31/7.0 TV Safari/537.36',
  viewport: { width: 1280, height: 720 },
  reducedMotion: 'reduce',
});

// The state becomes part of the test title, and Playwright refuses equal titles in one file, so a
// new row needs a name of its own.
for (const [state, path, ...steps] of PAGES) {
  test(`the arrows of a remote control lead everywhere and back: ${state}`, async ({ page, demo }) => {
    // The ids are what the addresses refer to: xtreams/account/vod opens the source with the id
    // account.
    const sources = [
      ...EXAMPLE_SOURCES,
      { _id: 'account', title: 'My account', serverUrl: demo, username: 'demo', password: 'demo' },
      { _id: 'portal', title: 'My portal', portalUrl: `${demo}/portal.php`, macAddress: '00:1A:79:00:00:01' },
    ];
    const isNew = path.startsWith('new/');
    // A leading slash means a full address, opened without storing sources. "-" and "new/" start
    // at the root, and other paths are put behind /workspace/ with the sources stored.
    if (path.startsWith('/')) await page.goto(path);
    else if (path !== '-' && !isNew) await openWithSources(page, `/workspace/${path}`, sources);
    else await page.goto('/');
    if (isNew) {
      await addList(page, `${demo}/playlist.m3u?channels=60`);
      // Cutting off "new" keeps the slash, so new/groups turns an address with /all into one with
      // /groups. For new/all the address stays the same and is opened again.
      await page.goto(page.url().replace('/all', path.slice('new'.length)));
    }
    // This shows just that something is drawn; a paragraph is enough, as a page may have nothing
    // to press. Rows whose content comes later wait for it with a step such as ROW or CARD.
    await page
      .locator(':is(main, body > app-root) :is(button, a, input, p)')
      .filter({ visible: true })
      .first()
      .waitFor();
    // One after another, since a step builds on what the one before has opened.
    for (const step of steps) await step(page);
    expect(await walkWithArrows(page)).toEqual([]);
  });
}
