import { expect, it } from 'vitest';
import { normalizeTitle, searchableTitle } from './title-forms.ts';

it.each([
  [
    'matrix',
    ['Matrix', 'EN - MATRIX', '|EN| Matrix (1999) [4K]', '4K-DE: Matrix', 'Matrix MULTI VOSTFR FR 1080p'],
  ],
  ['amelie', ['Amélie', 'Ame\u0301lie', '┃FR┃ AMÉLIE', 'AMELIE - FR']],
  ['kis uykusu', ['Kış Uykusu', 'KIŞ UYKUSU', 'TR: Kis Uykusu']],
  ['брат 2', ['Брат 2', 'РУ | БРАТ 2 (2000)']],
  ['елки', ['Ёлки', 'Елки']],
  ['千と千尋の神隠し', ['千と千尋の神隠し', '【4K】千と千尋の神隠し（2001）']],
  ['बाहुबली', ['बाहुबली', 'IN | बाहुबली [HD]']],
  ['احمد', ['أَحْمَد', 'احمد']],
  ['기생충', ['기생충', '기생충'.normalize('NFD')]],
  ['dark', ['Dark', 'NF: Dark', 'NF - Dark']],
  ['csi miami', ['CSI: Miami', 'EN - CSI: Miami']],
  ['1917', ['1917', 'EN: 1917', '1917 (2019)']],
  ['the last of us', ['The Last of Us', 'THE LAST OF US', 'THE LAST OF US [FR]']],
  ['rec', ['[REC]', 'REC']],
])('knows %j by all its names', (exact, names) => {
  expect(names.map((name) => normalizeTitle(name).exact)).toEqual(names.map(() => exact));
});

it.each([
  ['Dune 1984 HD', 'dune 1984', 'dune', 1984],
  ['1984', '1984', '1984', null],
  ['Apollo 13', 'apollo 13', 'apollo 13', null],
  ['Rocky VI', 'rocky vi', 'rocky vi', null],
  ['', '', '', null],
  [undefined, '', '', null],
])('takes the year off the end of %j', (name, exact, base, trailingYear) => {
  expect(normalizeTitle(name)).toEqual({ exact, base, trailingYear });
});

it.each([
  ["|EN| Don't Look Up (2021) [4K]", "Don't Look Up"],
  ['NF - Чужой - 1080p - MULTI', 'Чужой'],
  ['S.W.A.T. FHD', 'S.W.A.T.'],
  ['The.Matrix.1999.1080p.x265', 'The Matrix 1999'],
  [null, ''],
])('searches for %j as %j', (name, text) => expect(searchableTitle(name)).toBe(text));
