/*
 * Checks how a loosely filled record becomes the title, artwork, rating and watch icon of a card,
 * and above all which field wins when several are filled.
 */
import { describe, expect, it } from 'vitest';
import { gridItemArtwork, gridItemRating, gridItemTitle, gridItemWatchIcon } from './grid-item';

// Only null and undefined pass the title on to the next field, so an empty `title` wins over
// `o_name`.
it.each([
  [{ title: 'A', o_name: 'B', name: 'C' }, 'A'],
  [{ o_name: 'B', name: 'C' }, 'B'],
  [{ title: null, name: 'C' }, 'C'],
  [{ title: '', o_name: 'B' }, ''],
  [{ title: 24 }, '24'],
  [{}, ''],
])('calls %j %s', (item, title) => expect(gridItemTitle(item)).toBe(title));

it('takes the country off a channel name when told to', () => {
  expect(gridItemTitle({ name: 'UK: River' }, true)).toBe('River');
  expect(gridItemTitle({ name: 'UK: River' }, false)).toBe('UK: River');
});

// Unlike a title, a blank address gives way to the next field. A blank-icon file counts as no
// picture only where it ends the path, in any letter case and with or without a query.
it.each([
  [{ poster_url: ' p ', cover: 'c', stream_icon: 's' }, 'p'],
  [{ poster_url: '  ', cover: null, stream_icon: 's' }, 's'],
  [{ poster_url: 'http://tv/Blank-Icon.PNG?v=2', cover: 'c' }, 'c'],
  [{ cover: 'http://tv/blank-icon.png/real.png' }, 'http://tv/blank-icon.png/real.png'],
  [{ cover: 'http://tv/my-blank-icon.png' }, 'http://tv/my-blank-icon.png'],
  [{}, null],
])('finds the artwork of %j: %s', (item, url) => expect(gridItemArtwork(item)).toBe(url));

// 8.25 is rounded to one decimal, and 0.0 counts as not rated.
it.each([
  [{ rating_imdb: 7, rating: 3 }, '7.0'],
  [{ rating_imdb: '', rating: '8.25/10' }, '8.3'],
  [{ rating: '0.0' }, ''],
  [{ rating: ' N/A ' }, ''],
  [{ rating_imdb: NaN, rating: null }, ''],
])('rates %j %j', (item, rating) => expect(gridItemRating(item)).toBe(rating));

describe('watch icon', () => {
  it.each([
    [{ watchState: 'watched', progress: 95 }, 'check'],
    [{ watchState: 'in-progress' }, 'remove_red_eye'],
    [{ watchState: 'in-progress', progress: 40 }, null],
    [{ watchState: 'unwatched' }, null],
  ] as const)('of %j is %s', (item, icon) => expect(gridItemWatchIcon(item)).toBe(icon));
});
