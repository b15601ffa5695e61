/*
 * Compares whole results, so a case also fails when a facet turns up that it does not list.
 */
import { expect, it } from 'vitest';
import { extractFacets } from './channel-facets.ts';

// Dictionary order decides, not word order: in "SD FullHD HEVC" the FHD entry stands before HEVC
// and SD.
it.each([
  ['Sports | UK', 'Sky Sports F1 HD', { region: 'UK', genre: 'Sports', quality: 'HD', brand: 'Sky' }],
  ['', 'ES: Antena 3', { language: 'Spanish' }],
  ['', 'CNN News', { brand: 'CNN' }],
  ['', 'A&E HD', { quality: 'HD', brand: 'A&E' }],
  ['A E', 'A', {}],
  ['', 'National Geo Nat', {}],
  ['', 'Nick Jr SD FullHD HEVC', { quality: 'FHD', brand: 'Nickelodeon' }],
  ['Français ⁴K', 'Deutsch', { language: 'French', quality: '4K' }],
  ['RU Новости', 'Россия 24 HD', { language: 'Russian', quality: 'HD' }],
  ['', 'Россия', {}],
])('reads in the group %j and the name %j', (group, name, facets) => {
  expect(extractFacets(group, name)).toEqual(facets);
});
