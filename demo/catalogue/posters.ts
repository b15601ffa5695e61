import type { WorkKind } from './films.ts';

/** The first films and series have a drawn poster each, and are called what stands on it. */
export const POSTER_TITLES: Record<WorkKind, readonly string[]> = {
  movie: [
    'The White Meridian',
    'Copper Rain',
    'A Quarrel of Swallows',
    'Nine Lanterns',
    'The Glass Island',
    'Second Orbit',
    'Paper Lighthouse',
    'Eleventh Floor, Left',
    'Orchard, After Rain',
    'Last Tram to Ost',
    'Kite Season',
    'Low Tide, Long Night',
    'Velvet Static',
    'Monsoon Road',
    'A Wolf at the Ferry',
    'The Tin Observatory',
    'Marigold Station',
    'Quarter Past Winter',
    'Harbour of Foxes',
    'Copper Weather',
    'Third Row, Centre',
    'The Salt Year',
  ],
  tv: [
    'The Ferrywoman',
    'Saltmarsh',
    'Hollow Mountain Radio',
    'Kestrel Row',
    'Salt Hotel',
    'The Tide Clerk',
    'Nine Miles of Fog',
    'The Understudy',
  ],
};
