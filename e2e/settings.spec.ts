/*
 * Runs the settings pages through a real browser and checks that a choice takes effect where the
 * user would notice it, mostly after a fresh start. A table pairs sets of choices with the check
 * that proves them, and one loop turns its rows into tests: prepare, choose, save, load the
 * program again, look. The other tests cover flows that a table cannot hold, such as the metadata
 * key, the parental lock, deletion, unsaved changes, search, accessibility and a remote control.
 * Choices from choose() stay pending until saveSettings(), which the tests of unsaved changes rely
 * on.
 */
import type { Locator, Page } from '@playwright/test';
import { METADATA_KEY } from '../demo/metadata.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import {
  addList,
  choose as watch,
  chosenChannel,
  openListAnew,
  rowOf,
  waitForPicture,
} from './support/live-page.ts';
import { enterPin, PIN } from './support/live-visit.ts';
import { walkWithArrows } from './support/remote-control.ts';
import {
  type Choices,
  choose,
  openSettings,
  readSettings,
  saveSettings,
  setting,
  unsavedBar,
} from './support/settings.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const FILM = 'HLS with qualities, languages and subtitles';

/**
 * One row of the table below. The loop runs before, then choices, then a save and a new load, and
 * seen last, so seen must not count on anything that lived only in the memory of the first page.
 */
interface Effect {
  /** What the user wants. */
  name: string;
  /** In the open list of the demo provider. */
  before?: (page: Page) => Promise<void>;
  /**
   * Keyed by the section first and by the id of the setting inside it second, with the value as
   * the user meets it: a label for a choice among several, true or false for a switch.
   */
  choices: Choices;
  /** After the program was started again. */
  seen: (page: Page) => Promise<void>;
}

/** Each setting that shows somewhere, with the place where it does. */
const EFFECTS: Effect[] = [
  {
    name: 'the dark theme, large covers without titles, and a start page without sources',
    choices: {
      General: { theme: 'Dark', 'cover-size': 'Large', 'cover-titles': false },
      Dashboard: { 'dashboard-rail-sources': false },
    },
    // Checks the theme twice, in the page itself and in the meta tag that colours the browser
    // around it, because the two are set in different places and one could change without the
    // other.
    seen: async (page) => {
      await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark');
      await expect(page.locator('meta[name="theme-color"]')).toHaveAttribute('content', '#0d0e0e');
      // Proves that the dashboard has rendered. Without this wait the next line could find no
      // sources rail simply because nothing was drawn yet.
      await expect(page.getByText('No live TV favorites yet')).toBeVisible();
      await expect(page.locator('app-dashboard-sources')).toHaveCount(0);
      // A locator searches anew at each use, so this one serves both widget pages that are opened
      // below.
      const film = page.locator('app-content-card').first();
      await page.goto('/dev/widgets?only=content-cards');
      await expect(film.locator('.overlay')).toHaveCSS('opacity', '0');
      await page.goto('/dev/widgets?only=rails');
      // An element without a box counts as 0 wide. As the chosen width must be greater than the
      // medium one, a card that is missing at the first measurement fails the test instead of
      // passing it.
      const width = async (): Promise<number> => (await film.boundingBox())?.width ?? 0;
      const chosen = await width();
      // Sets the attribute by hand to get a medium card on the same page for comparison. The test
      // needs only the order of the two widths, so it holds when the sizes themselves are changed.
      await page.locator('html').evaluate((root) => root.setAttribute('data-cover-size', 'medium'));
      expect(chosen).toBeGreaterThan(await width());
    },
  },
  {
    name: 'the last view',
    // Leaves the program in a view other than the one a list opens with, so that returning there
    // can only come from the restored view.
    before: (page) => page.getByRole('link', { name: 'Groups' }).click(),
    choices: { General: { 'startup-behavior': 'Restore last view' } },
    // The id of the list differs from run to run, so any single path segment is accepted in its
    // place.
    seen: (page) => expect(page).toHaveURL(/playlists\/[^/]+\/groups$/),
  },
  {
    name: 'the last channel',
    before: async (page) => {
      await watch(page, 'HLS, one quality');
      await waitForPicture(page);
      // Long enough for the history.
      await page.waitForTimeout(2500);
    },
    choices: { General: { 'boot-to-last-channel': true } },
    // Nothing is clicked here: the channel must be chosen and playing from the start alone.
    seen: async (page) => {
      await expect(chosenChannel(page)).toHaveText('HLS, one quality');
      await waitForPicture(page);
    },
  },
  {
    name: 'another player with subtitles, and names without countries',
    choices: {
      General: { 'show-captions': true, 'strip-country-prefix': true },
      Playback: { 'video-player': 'HTML5 video player', 'fullscreen-channel-panel': false },
    },
    seen: async (page) => {
      await openListAnew(page);
      await expect(rowOf(page, 'Lindwurm Nachrichten').locator('.name')).toHaveText('Lindwurm Nachrichten');
      // A stream that shows subtitles by itself: without the setting they stay off.
      await page.route(/\/stream\/1\.m3u8/, async (route) => {
        // Fetches the real playlist and changes one flag in it. The dot does not cross line breaks
        // and the pattern has no g flag, so just the first subtitle line with DEFAULT=NO is
        // touched: "TYPE=SUBTITLES,DEFAULT=NO" becomes "TYPE=SUBTITLES,DEFAULT=YES".
        const response = await route.fetch();
        const body = (await response.text()).replace(/(TYPE=SUBTITLES.*?DEFAULT=)NO/, '$1YES');
        await route.fulfill({ response, body });
      });
      // The route has to stand before this click, since the player asks for the playlist as soon
      // as the film is chosen.
      await watch(page, FILM);
      await waitForPicture(page);
      // Not awaited here but where it is handed over below. The handle lets waitForFunction look
      // at the same video element again and again until one of its text tracks is showing.
      const subtitles = page.locator('app-html-video-player video').evaluateHandle((video) => video);
      await page.waitForFunction(
        (video) => [...(video as HTMLVideoElement).textTracks].some(({ mode }) => mode === 'showing'),
        await subtitles,
      );
      // Full screen is entered asynchronously, so the test waits for it before it presses the next
      // keys. With the channel panel for full screen switched off, neither of them may bring up a
      // dialog.
      await page.keyboard.press('f');
      await page.waitForFunction(() => document.fullscreenElement !== null);
      await page.keyboard.press('c');
      await page.keyboard.press('i');
      await expect(page.getByRole('dialog')).toHaveCount(0);
    },
  },
  {
    name: 'a player with its own controls, and no dashboard',
    choices: {
      Playback: { 'video-player': 'ArtPlayer', 'web-player-shared-controls': false },
      Dashboard: { 'show-dashboard': false },
    },
    seen: async (page) => {
      // The program was opened at "/", so this address shows where a start leads when there is no
      // dashboard.
      await expect(page).toHaveURL(/\/workspace\/sources$/);
      await openListAnew(page);
      await watch(page, FILM);
      await waitForPicture(page);
      // Both halves are needed: the chosen player is there, and the shared controls are not laid
      // over it.
      await expect(page.locator('app-second-framework-player')).toBeVisible();
      await expect(page.locator('app-player-controls')).toHaveCount(0);
    },
  },
];

// The name completes the title of the test, so it has to read as the object of "a user who wants".
for (const { name, before, choices, seen } of EFFECTS) {
  test(`a user who wants ${name} gets it at the next start`, async ({ page, demo }) => {
    // Fixes the system to light. The dark theme in the first row can then come only from the
    // setting, whatever the machine that runs the tests prefers.
    await page.emulateMedia({ colorScheme: 'light' });
    await page.goto('/');
    await addList(page, `${demo}/playlist.m3u`);
    await before?.(page);
    await choose(page, choices);
    await saveSettings(page);
    // A full load, not a move within the program: the choices must come back from where they were
    // saved.
    await page.goto('/');
    await seen(page);
  });
}

test('films of a list get details from the metadata service with the key of the user', async ({
  page,
  demo,
}) => {
  // Where the installation says so, the demo provider stands in for the service.
  await page.route('**/assets/app-config.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `__TIVOX_CONFIG__ = { TMDB_URL: '${demo}/tmdb' }`,
    }),
  );
  // Comes after the route, because the configuration script is requested while the page loads and
  // would otherwise arrive unchanged.
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  await choose(page, { Metadata: { 'tmdb-enable': true } });
  const key = setting(page, 'tmdb-api-key');
  // The wrong key goes first, so the later success also shows that a failed check can be repeated
  // and that its message is replaced.
  await key.getByRole('textbox').fill('wrong');
  await key.getByRole('button', { name: 'Check key' }).click();
  await expect(key.getByRole('status')).toContainText('Check failed');
  // The blanks on both sides stand for a careless paste. The key must pass the check in spite of
  // them.
  await key.getByRole('textbox').fill(` ${METADATA_KEY} `);
  await key.getByRole('button', { name: 'Check key' }).click();
  await expect(key.getByRole('status')).toContainText('The key works');
  await saveSettings(page);

  // Used once with the details switched on and once with them off, so that the setting is the sole
  // difference between the two visits.
  const openFilm = async (): Promise<void> => {
    await openListAnew(page);
    await page.getByRole('searchbox').fill('Copper Rain');
    await watch(page, 'Copper Rain');
  };
  await openFilm();
  await expect(page.locator('app-m3u-vod-detail')).toBeVisible();
  await choose(page, { Metadata: { 'tmdb-m3u-vod-details': false } });
  await saveSettings(page);
  // The same steps now lead straight to the picture. Waiting for it first gives the details page
  // time to appear, which makes its absence in the next check meaningful.
  await openFilm();
  await waitForPicture(page);
  await expect(page.locator('app-m3u-vod-detail')).toHaveCount(0);
});

test('the parental lock is switched on, closes at the next start, and is switched off again', async ({
  page,
}) => {
  await openWithSources(page);
  await openSettings(page, 'Parental lock');
  const toggle = setting(page, 'parental-lock-enable').getByRole('switch');
  // Fills the text boxes of the dialog in order, one PIN for each, and sends them with Enter. Two
  // arguments fill boxes 0 and 1, for a new PIN and its repetition; one argument fills box 0, for
  // a PIN that is asked for.
  const typePin = async (...pins: string[]): Promise<void> => {
    for (const [at, pin] of pins.entries())
      await page.getByRole('dialog').getByRole('textbox').nth(at).fill(pin);
    await page.keyboard.press('Enter');
  };
  // A cancelled dialog must leave the switch off, although the click has already been made.
  await toggle.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await expect(toggle).not.toBeChecked();
  // While it closes, it would take the first PIN.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(toggle).toBeFocused();
  await toggle.click();
  await typePin(PIN, PIN);
  await expect(toggle).toBeChecked();
  const relock = setting(page, 'parental-lock-relock').getByRole('combobox');
  await relock.click();
  await page.getByRole('option', { name: '30 minutes' }).click();
  // Polled because the value is written after the click. No save is pressed on the way: this
  // setting is stored at once, which is why the bar about unsaved changes must be absent next.
  await expect.poll(async () => (await readSettings(page)).parentalLockRelockMinutes).toBe(30);
  await expect(unsavedBar(page)).toHaveCount(0);

  // Loading the page again closes the lock. The chosen time can still be read, but not changed
  // until the PIN is entered.
  await page.reload();
  await expect(relock).toHaveText('30 minutes of inactivity');
  await expect(relock).toBeDisabled();
  await enterPin(page);
  await expect(relock).toBeEnabled();
  // Switching off asks for the PIN again, even though the lock was opened a moment ago.
  await toggle.click();
  await typePin(PIN);
  await expect(toggle).not.toBeChecked();
  await expect(page.getByRole('button', { name: 'Lock now' })).toHaveCount(0);
});

test('all sources are deleted at once', async ({ page }) => {
  await openWithSources(page);
  await openSettings(page, 'Reset');
  await page.getByRole('button', { name: 'Delete all' }).click();
  await expect(page.getByRole('dialog')).toContainText('Delete all 3 playlists');
  await page.getByRole('button', { name: 'Delete everything' }).click();
  await expect(page.getByText('All playlists and playlist data were removed')).toBeVisible();
  // The new load shows that the sources are gone from storage and not just from the list on
  // screen.
  await page.goto('/');
  await expect(page.getByText('Add your first source')).toBeVisible();
});

test.describe('unsaved changes', () => {
  const dialog = (page: Page): Locator => page.getByRole('dialog', { name: 'Unsaved changes' });

  // Leaves two unsaved changes in two different sections and then returns to the first, so the
  // tests below also depend on changes surviving a move between sections.
  test.beforeEach(async ({ page }) => {
    await page.emulateMedia({ colorScheme: 'light' });
    await openWithSources(page);
    await choose(page, { General: { theme: 'Dark' }, Playback: { 'video-player': 'ArtPlayer' } });
    await openSettings(page, 'General');
  });

  test('are asked about on every way out', async ({ page }) => {
    const settingsAddress = page.url();
    // Functions, not promises, so that each way is tried only when its turn comes in the loop and
    // the page is back at rest.
    const ways: Record<string, () => Promise<unknown>> = {
      link: () => page.getByRole('link', { name: 'Sources', exact: true }).click(),
      palette: async () => {
        await page.keyboard.press('Control+k');
        await page.getByRole('dialog').getByRole('combobox').fill('Manage sources');
        await page.keyboard.press('Enter');
      },
      Back: () => page.evaluate(() => history.back()),
    };
    // The name of the way is passed along as the message, so a failure tells which one was not
    // caught.
    for (const [way, leave] of Object.entries(ways)) {
      await leave();
      await expect(dialog(page), way).toBeVisible();
      // Escape means staying: the address and the pending changes must be as they were, which is
      // also the state the next way starts from.
      await page.keyboard.press('Escape');
      await expect(dialog(page), way).toHaveCount(0);
      await expect(page, way).toHaveURL(settingsAddress);
      await expect(unsavedBar(page)).toBeVisible();
    }

    // The listener is set up before the navigation that triggers the prompt. That navigation is
    // not awaited, since it cannot end before the prompt is answered, and its rejection is
    // swallowed because dismissing the prompt calls it off.
    const asked = page.waitForEvent('dialog');
    void page.goto('/workspace/sources').catch(() => undefined);
    const prompt = await asked;
    expect(prompt.type()).toBe('beforeunload');
    await prompt.dismiss();
    await expect(unsavedBar(page)).toBeVisible();

    await page.evaluate(() => history.back());
    // Saving from the dialog must do both things: write the changes and then finish the move that
    // was interrupted.
    await dialog(page).getByRole('button', { name: 'Save' }).click();
    await expect(page).toHaveURL(/sources$/);
    await openSettings(page, 'Playback');
    await expect(setting(page, 'video-player')).toContainText('ArtPlayer');
    await expect(unsavedBar(page)).toHaveCount(0);
  });

  test('are given up with all that showed already', async ({ page }) => {
    // The theme is shown before it is saved, so discarding has to undo what is visible as well as
    // what is pending.
    await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark');
    await page.getByRole('button', { name: 'Discard' }).click();
    await expect(page.locator('html')).toHaveCSS('color-scheme', 'light');
    await expect(unsavedBar(page)).toHaveCount(0);
    await openSettings(page, 'Playback');
    await expect(setting(page, 'video-player')).toContainText('Video.js');
  });

  test('are all that a save writes', async ({ page }) => {
    // The first page keeps its pending changes while a second one saves a different setting. If a
    // save wrote the whole set of settings, the first page would put its older value of
    // show-captions back.
    const other = await page.context().newPage();
    await other.goto('/workspace/settings/general');
    await choose(other, { General: { 'show-captions': true } });
    await saveSettings(other);
    await expect(setting(other, 'show-captions')).toBeFocused();
    await saveSettings(page);
    await page.reload();
    await expect(setting(page, 'show-captions').getByRole('checkbox')).toBeChecked();
    await expect(page.getByRole('radio', { name: 'Dark' })).toBeChecked();
    // An arrow key moves the choice within one group of radio buttons. The cover size, another
    // group, must keep its value.
    await page.getByRole('radio', { name: 'Dark' }).press('ArrowLeft');
    await expect(page.getByRole('radio', { name: 'Light' })).toBeChecked();
    await expect(setting(page, 'cover-size').getByRole('radio', { name: 'Medium' })).toBeChecked();
  });
});

test('a search shows its hits with the next frame, and leads to the row', async ({ page }) => {
  await page.goto('/workspace/settings/general');
  const search = page.getByRole('searchbox', { name: 'Search' });
  await search.click();
  // Counts frames inside the page, because calls from the test to the browser would take frames of
  // their own. The loop has no limit: without a hit, the timeout of the test ends it.
  const frames = await page.evaluate(async () => {
    const field = document.activeElement as HTMLInputElement;
    field.value = 'relock';
    // Setting a value from a script fires no event, so the program would not notice the text
    // without this one.
    field.dispatchEvent(new Event('input', { bubbles: true }));
    for (let frame = 1; ; frame++) {
      await new Promise(requestAnimationFrame);
      if (document.querySelector('app-settings-search-results li')) return frame;
    }
  });
  expect(frames).toBeLessThanOrEqual(2);
  await search.fill('next episode');
  const panel = page.locator('aside');
  await expect(panel.getByRole('link', { name: 'Playback' })).toContainText('2');
  await page.getByRole('main').getByRole('button', { name: 'Up Next episode rail' }).click();
  const row = setting(page, 'player-up-next-rail');
  await expect(row).toBeFocused();
  await expect(row).toBeInViewport({ ratio: 1 });
  await expect(search).toHaveValue('');
  // A check that something is absent passes at once. The pause gives a delayed change of the
  // address time to happen, so a query that came back late would be caught.
  await page.waitForTimeout(500);
  await expect(page).not.toHaveURL(/\?/);
});

for (const [theme, width] of [
  ['light', 1440],
  ['dark', 600],
] as const) {
  test(`every section is accessible in the ${theme} theme, ${width} px wide`, async ({ page }) => {
    await page.emulateMedia({ colorScheme: theme, reducedMotion: 'reduce' });
    await page.setViewportSize({ width, height: 900 });
    await openWithSources(page, '/workspace/settings/general');
    await setting(page, 'theme').getByRole('radio', { name: 'Light' }).focus();
    for (const section of ['general', 'playback', 'tmdb', 'parental', 'reset', 'about']) {
      await page.goto(`/workspace/settings/${section}`);
      await page.locator('[data-setting-id]').first().waitFor();
      // The frame around the sections is the same, so it is examined once, with General, and the
      // later rounds look at the main part only.
      expect(await accessibilityFaults(page, section === 'general' ? 'body' : 'main'), section).toEqual([]);
      // Content wider than its area gives a positive number: 640 in an area of 600 is 40. Zero
      // means that no one has to scroll sideways.
      const overflow = await page.getByRole('main').evaluate((main) => main.scrollWidth - main.clientWidth);
      expect(overflow, section).toBe(0);
    }
    await page.goto('/workspace/settings/general?q=player');
    await page.getByText('Search results').waitFor();
    expect(await accessibilityFaults(page)).toEqual([]);
  });
}

test.describe('with a remote control', () => {
  // The user agent belongs to the browser context and is set before the page exists, so the
  // program takes itself to be on a television from its first script on.
  test.use({
    userAgent: 'Mozilla/5.0 (SMART-TV; LINUX; Tizen 7.0) AppleWebKit/537.36 94.0/7.0 TV Safari/537.36',
    viewport: { width: 1280, height: 720 },
  });

  test('a setting is changed, and the bar about it covers nothing that has the focus', async ({ page }) => {
    await openWithSources(page, '/workspace/settings/general');
    const captions = setting(page, 'show-captions').getByRole('checkbox');
    await captions.focus();
    await page.keyboard.press('Enter');
    await expect(captions).toBeChecked();
    await unsavedBar(page).waitFor();
    // The bar must be there before the walk starts, since the walk is meant to find places where
    // it would hide the focus. An empty list means there were none.
    expect(await walkWithArrows(page)).toEqual([]);
  });
});
