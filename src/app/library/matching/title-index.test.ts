/*
 * Fills one index with raw catalogue names and checks which of them a sought title brings back,
 * and in what order.
 */
import { expect, it } from 'vitest';
import { TitleIndex } from './title-index';

const index = new TitleIndex<string>();
for (const name of [
  ...['Dune (1984)', 'EN - Dune 2021', 'Dune: Part Two (2024)', 'Heat 4K', 'HEAT (1972)'],
  ...[
    'Blade Runner 2049 (2017)',
    'Blade Runner',
    '1917',
    'FR - Le Parrain',
    'Brazil (1985)',
    'Brazil (1984)',
  ],
])
  index.add(name, name);

// Heat of 1972 puts its exact year before 'Heat 4K', which was added earlier but has no year. Dune
// of 1985 accepts the copy of 1984, one year off, and Dune of 2000 accepts none.
it.each([
  [{ title: 'Dune', year: 2021 }, ['EN - Dune 2021']],
  [{ title: 'Dune', year: 1985 }, ['Dune (1984)']],
  [{ title: 'Dune', year: 2000 }, []],
  [{ title: 'Dune' }, ['Dune (1984)', 'EN - Dune 2021']],
  [{ title: 'Heat', year: 1995 }, ['Heat 4K']],
  [{ title: 'Heat', year: 1972 }, ['HEAT (1972)', 'Heat 4K']],
  [{ title: 'Brazil', year: 1985 }, ['Brazil (1985)', 'Brazil (1984)']],
  [{ title: 'Blade Runner 2049', year: 2017 }, ['Blade Runner 2049 (2017)']],
  [{ title: 'Blade Runner', year: 1982 }, ['Blade Runner']],
  [{ title: '1917', year: 2019 }, ['1917']],
  [{ title: 'Der Pate', originalTitle: 'Le parrain', year: 1972 }, ['FR - Le Parrain']],
])('finds %j', (sought, names) => expect(index.find(sought)).toEqual(names));
