/*
 * Checks which facts are read from titles in Latin and Cyrillic letters, and that words which
 * touch other letters or digits give none.
 */
import { expect, it } from 'vitest';
import { parseSourceTitleTags } from './source-title-tags';

it.each([
  ['Film.2023.UHD.x265.RUS', { quality: '2160p', codec: 'HEVC', audio: 'Rus' }],
  ['Movie.2019.2160p.HEVC.HDR10+.DUB', { quality: '2160p', codec: 'HEVC', hdr: 'HDR10+', audio: 'Дубляж' }],
  ['Фильм 1080i H.264 укр', { quality: '1080p', codec: 'H.264', audio: 'Ukr' }],
  ['Film DV (Sub) rus eng', { hdr: 'Dolby Vision', audio: 'Sub' }],
  ['Movie1080p HEVCx265 Подубный', {}],
  ['', {}],
])('reads %j', (title, expected) => {
  // Keeps the bare values, so that the table needn't repeat the provenance.
  const values = Object.entries(parseSourceTitleTags(title)).map(([field, { value }]) => [field, value]);
  expect(Object.fromEntries(values)).toEqual(expected);
});
