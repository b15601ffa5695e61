import { describe, expect, it } from 'vitest';
import type { PaletteCommand } from './palette-command';
import { buildPaletteGroups, nextSelectableIndex } from './palette-groups';

function command(
  id: string,
  group: PaletteCommand['group'],
  more: Partial<PaletteCommand> = {},
): PaletteCommand {
  return {
    id,
    group,
    icon: '',
    label: id,
    description: '',
    keywords: [],
    priority: 100,
    visible: true,
    enabled: true,
    run: () => undefined,
    ...more,
  };
}

const COMMANDS = [
  command('guide', 'view'),
  command('refresh', 'playlist', { enabled: false }),
  command('Étoiles', 'global', { description: 'Open favorites' }),
  command('mpv', 'global', { keywords: ['external'] }),
  command('hidden', 'global', { visible: false }),
  command('settings:theme', 'settings', { label: 'Theme' }),
  command('settings:player', 'settings', { label: 'External player' }),
];

describe('buildPaletteGroups', () => {
  const recentIds = ['settings:theme', 'mpv', 'refresh', 'hidden', 'gone'];
  const searchSettings = (): string[] => ['settings:player', 'mpv', 'gone'];

  it.each([
    {
      what: 'the commands used last before the others',
      query: ' ',
      groups: {
        recent: ['settings:theme', 'mpv'],
        view: ['guide'],
        playlist: ['refresh'],
        global: ['Étoiles'],
      },
    },
    {
      what: 'what a word fits, with settings last',
      query: ' EXTERNAL ',
      groups: { global: ['mpv'], settings: ['settings:player'] },
    },
    { what: 'accents however they are typed', query: 'e\u0301toiles open', groups: { global: ['Étoiles'] } },
    { what: 'nothing', query: 'nonsense', groups: {}, searchSettings: () => [] },
  ])('lists $what', ({ query, groups, ...content }) => {
    const search = query.includes('toiles') ? () => [] : searchSettings;
    const built = buildPaletteGroups(
      { commands: COMMANDS, recentIds, searchSettings: search, ...content },
      query,
    );
    expect(Object.fromEntries(built.map(({ group, items }) => [group, items.map(({ id }) => id)]))).toEqual(
      groups,
    );
  });
});

it('arrow keys skip disabled commands and go round', () => {
  const [guide, refresh, stars, mpv] = COMMANDS;
  const commands = [refresh, guide, stars, mpv, refresh];
  const path = [1, 1, 1, 1, -1, -1] as const;
  let index = -1;
  expect(path.map((step) => (index = nextSelectableIndex(commands, index, step)))).toEqual([
    1, 2, 3, 1, 3, 2,
  ]);
  expect(nextSelectableIndex(commands, -1, -1)).toBe(3);
  expect(nextSelectableIndex([refresh], 0, 1)).toBe(-1);
});
