/*
 * Measures how long it takes to read a whole catalogue of films from the database, part by part.
 * `run` asks for the next part only when the last has come.
 */
import type { XtreamContentRow } from '../common/portals/xtream-records.ts';
import { addAccount, endTestHost, films, saveFilms, startTestHost } from './library-data.ts';
import type { TestHost } from './library-data.ts';
import type { Measurement } from './measurement.ts';

/** As a page takes it. */
const TITLES_IN_A_PART = 2500;

export const measurement: Measurement<TestHost> = {
  name: 'A page reads 120,000 films',
  async setUp() {
    const host = await startTestHost();
    await addAccount(host, 'account');
    await saveFilms(host, 'account', films(120_000));
    return host;
  },
  async run({ threads }) {
    let part: XtreamContentRow[] = [];
    do {
      // Each part begins after the last position of the one before, and -1 stands before the
      // first. With 2,500 films in a part, 48 parts hold them all, and an empty one ends the loop.
      const after = part.at(-1)?.position ?? -1;
      part = await threads.ask('dbGetContentPart', 'account', 'movie', {
        after,
        positions: TITLES_IN_A_PART,
      });
    } while (part.length > 0);
  },
  limit: { milliseconds: 1000 },
  tearDown: endTestHost,
};
