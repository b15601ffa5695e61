/*
 * Covers the path from a flat list of channels to the groups shown: building, sorting, searching,
 * choosing and naming them.
 */
import { expect, it } from 'vitest';
import type { M3uChannel } from '~common/playlists/playlist';
import {
  type ChannelGroup,
  chooseGroup,
  groupChannelsByTitle,
  groupDisplayName,
  searchGroups,
  sortGroups,
} from './group-list';

/**
 * Builds groups through the real grouping function, from channels that have just a name and a
 * group title.
 */
const groupsOf = (...channels: [title: string, name: string][]): ChannelGroup[] =>
  groupChannelsByTitle(channels.map(([title, name]) => ({ name, group: { title } }) as M3uChannel));
const titlesOf = (groups: readonly ChannelGroup[]): string[] => groups.map(({ title }) => title);

it('keeps the order of the list, behind titles that are plain numbers', () => {
  const groups = groupsOf(['10', 'a'], ['News', 'b'], ['07', 'c'], ['2', 'd'], ['', 'e'], ['__proto__', 'f']);
  expect(titlesOf(groups)).toEqual(['2', '10', 'News', '07', '', '__proto__']);
});

// All digits join into one number, so "A1B2" counts as 12 and follows "Sport 10". Titles without
// digits count as Infinity and are ordered by name.
it('sorts groups by the number in their titles', () => {
  const titles = ['News', 'Sport 10', '', 'A1B2', 'Sport 9 HD', 'news', 'Sport 9'];
  const sorted = sortGroups(titles.map((title) => ({ title, channels: [] })));
  expect(titlesOf(sorted)).toEqual(['Sport 9', 'Sport 9 HD', 'Sport 10', 'A1B2', '', 'news', 'News']);
});

// A match in the title keeps the whole group, a match in names keeps just those channels, and
// groups left empty disappear.
it.each([
  ['sport', [['SPORT', 2]]],
  [
    'one',
    [
      ['SPORT', 1],
      ['', 1],
    ],
  ],
  [
    '',
    [
      ['SPORT', 2],
      ['', 2],
    ],
  ],
  ['three', []],
])('finds %j in titles and names: %j', (text, expected) => {
  const groups = groupsOf(['SPORT', 'One'], ['SPORT', 'Two'], ['', 'One'], ['', '']);
  // The callback says that no channel is a heading.
  const found = searchGroups(groups, text, () => null);
  expect(found.map(({ title, channels }) => [title, channels.length])).toEqual(expected);
});

// A new channel puts its own group first, otherwise the shown one leads; an empty title is a valid
// choice, not a missing one.
it.each([
  ['the group of a channel just chosen', { shown: '', ofChannel: 'b', isNewChannel: true }, 'b'],
  ['what the user chose since', { shown: '', ofChannel: 'b', isNewChannel: false }, ''],
  [
    'what was shown, if the channel has left the list',
    { shown: 'a', ofChannel: 'x', isNewChannel: true },
    'a',
  ],
  [
    'the group of the channel, if the one shown is gone',
    { shown: 'x', ofChannel: 'b', isNewChannel: false },
    'b',
  ],
  ['the first one else', { shown: 'x', ofChannel: undefined, isNewChannel: false }, 'a'],
])('shows %s', (_case, choice, expected) => {
  const groups = groupsOf(['a', ''], ['b', ''], ['', '']);
  expect(chooseGroup(groups, choice)).toBe(expected);
  expect(chooseGroup([], choice)).toBeUndefined();
});

// The combining accent belongs to the word, so the C after it becomes small; a digit can start a
// word, which makes "4K" into "4k".
it.each([
  ['UK: SPORTS 4K', 'Uk: Sports 4k'],
  ['e\u0301COLE-tv', 'E\u0301cole-Tv'],
  ['хоккей ТВ', 'Хоккей Тв'],
  ['', 'CHANNELS.UNGROUPED'],
])('names the group %j %j', (title, name) => {
  expect(groupDisplayName(title, (key) => key)).toBe(name);
});
