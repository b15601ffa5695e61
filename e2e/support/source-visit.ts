/*
 * Plays a user's first evening with a new source, and checks later what it has left.
 * `visitNewSource` adds the source and leaves three favourites, a film half seen and a first
 * episode watched. `expectMarks` looks for these traces, so it needs the browser storage of such a
 * visit. Both find their way by the same three names, which the source has to offer.
 */
import type { Locator, Page } from '@playwright/test';
import { choose, rowOf, waitForPicture } from './live-page.ts';
import { episodes, goTo, placeOf, watchFirstEpisode } from './series-page.ts';
import { dialogOf, fill, openForm, type Tab } from './source-forms.ts';
import { expect } from './test.ts';

const CHANNEL = 'HLS, one quality';
const FILM = 'The White Meridian';
const SERIES = 'The Ferrywoman';

const main = (page: Page): Locator => page.getByRole('main');
/**
 * Takes only a place that begins with `1:`. A button such as `Resume 48:12` would not match.
 */
const resumeButton = (page: Page): Locator => main(page).getByRole('button', { name: /^Resume 1:/ });
/**
 * The button that would take the mark away is the sign that the mark is set.
 */
const favoriteMark = (place: Locator): Locator =>
  place.getByRole('button', { name: 'Remove from favorites' });

async function openChannels(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Live TV' }).click();
  await page.getByRole('button', { name: 'Test streams' }).click();
}

/** Finds a title as a user does who knows its name. */
async function openTitle(page: Page, section: 'Movies' | 'Series', name: string): Promise<void> {
  await page.getByRole('link', { name: section }).click();
  // Waits until the new section is there. Otherwise the name could be typed into the search field
  // of the page that is being left.
  await expect(page.getByRole('banner')).toContainText(new RegExp(`${section} / All`));
  await page.getByRole('searchbox', { name: 'Search' }).fill(name);
  await main(page).getByRole('button', { name }).click();
}

/** The first evening with a source: a channel, half a film, an episode and the next one, and a favourite of each. */
export async function visitNewSource(page: Page, tab: Tab, fields: Record<string, string>): Promise<void> {
  await openForm(page, tab);
  await fill(page, fields);
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();

  await openChannels(page);
  await choose(page, CHANNEL);
  await waitForPicture(page);
  await rowOf(page, CHANNEL)
    .getByRole('button', { name: `Add to favorites: ${CHANNEL}` })
    .click();

  await openTitle(page, 'Movies', FILM);
  await main(page).getByRole('button', { name: 'Add to favorites' }).click();
  await main(page).getByRole('button', { name: 'Play', exact: true }).click();
  await goTo(page, 0.5);
  // The jump lands at 0.5, so only a film that really plays on gets beyond it.
  await expect.poll(() => placeOf(page)).toBeGreaterThan(0.5);
  await page.reload();
  await resumeButton(page).click();
  // After the reload the place can no longer come from the old player. A film that started over
  // would be near 0.
  await expect.poll(() => placeOf(page)).toBeGreaterThan(0.5);

  await openTitle(page, 'Series', SERIES);
  await main(page).getByRole('button', { name: 'Add to favorites' }).click();
  // Begins on the page of the series that was just opened, and ends with the second episode
  // playing.
  await watchFirstEpisode(page);
}

/** All that the first evening has left. */
export async function expectMarks(page: Page): Promise<void> {
  await openChannels(page);
  await expect(favoriteMark(rowOf(page, CHANNEL))).toBeVisible();
  await openTitle(page, 'Movies', FILM);
  await expect(favoriteMark(main(page))).toBeVisible();
  await expect(resumeButton(page)).toBeVisible();
  await page.keyboard.press('Escape');
  // Closing the film leads back to the results, with the focus on the film it was opened from.
  await expect(main(page).getByRole('button', { name: FILM })).toBeFocused();
  await openTitle(page, 'Series', SERIES);
  await expect(favoriteMark(main(page))).toBeVisible();
  await expect(
    episodes(page)
      .first()
      .getByRole('button', { name: /^Mark as Unwatched/ }),
  ).toBeVisible();
}
