/*
 * Chooses pictures for invented titles and holds the film names from which the poster names are
 * derived.
 */
import { samplePicture } from '../widgets/samples';

/**
 * The demo provider's pictures, where the address of the page says where they are (`?art=http://127.0.0.1:8500/art`),
 * else colours.
 */
export function artwork(name: string, width = 200, height = 300): string {
  // Without a folder the picture number follows from the length of the name, so 'ep1' and 'ep2'
  // both ask for 21.
  const folder = new URLSearchParams(location.search).get('art');
  return folder ? `${folder}/${name}.svg` : samplePicture(name.length * 7, width, height);
}

export const FILM_TITLES = [
  'The white meridian',
  'Harbour of foxes',
  'Salt hotel',
  'Second orbit',
  'Orchard, after rain',
  'Copper weather',
  'Velvet static',
  'The glass island',
  'Eleventh floor, left',
  'Nine lanterns',
  'Monsoon road',
  'Hollow mountain radio',
  'Quarter past winter',
  'Kite season',
  'Last tram to Ost',
  'The tide clerk',
  'Third row, centre',
  'A wolf at the ferry',
];

/**
 * 'Orchard, after rain' becomes 'orchard-after-rain'.
 */
export const posterOf = (title: string): string =>
  artwork(title.toLowerCase().replaceAll(',', '').replaceAll(' ', '-'));
