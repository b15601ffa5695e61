/*
 * Checks that a repeated series name and episode number are cut from titles.
 */
import { expect, it } from 'vitest';
import { withOwnTitles } from './episode-titles';

// 'Back to S01E01' stays whole, because 'Back to' is not the series' name.
it.each([
  ['Dark - S01E02 - Lies', 'Lies'],
  ['EN - Dark (2017) S01 E02: Lies', 'Lies'],
  ['1x02. Lies', 'Lies'],
  ['Dark.S01E02', ''],
  ['The bridge', 'The bridge'],
  ['Dark waters', 'Dark waters'],
  ['Back to S01E01', 'Back to S01E01'],
  [undefined, undefined],
])('shows %j as %j', (title, shown) => {
  const [episode] = withOwnTitles([{ id: 1, episode_num: 2, title }], 'DE | Dark (2017)');
  expect(episode.title).toBe(shown);
});
