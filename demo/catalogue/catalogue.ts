import { createChannels, createRadio } from './channels.ts';
import { createFilms, createSeries } from './films.ts';

export interface CatalogueSize {
  readonly channels: number;
  readonly radio: number;
  readonly films: number;
  readonly series: number;
}

export type Catalogue = ReturnType<typeof createCatalogue>;

/** Everything on offer. The same size always gives the same names, and no size takes long: items are made when asked for. */
export const createCatalogue = (size: CatalogueSize) => ({
  channels: createChannels(size.channels),
  radio: createRadio(size.radio),
  films: createFilms(size.films),
  series: createSeries(size.series),
});
