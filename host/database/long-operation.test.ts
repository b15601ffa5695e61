/*
 * Drives a real save of 3000 films and stops it midway, by the cancel flag or by dropping its
 * generator, to check that no part of a new catalogue stays visible. Whether others get a turn is
 * read from the order in which reports and immediates land in one array. `SourceQueue` is tried
 * alone, with plain promises as its work.
 */
import { describe, expect, it } from 'vitest';
import { CancelFlag } from '../threads/thread-port.ts';
import { toJsonLines } from '../threads/json-lines.ts';
import { hostOperations } from './library-operations.ts';
import { SourceQueue, runLongOperation } from './long-operation.ts';
import { SERVER, addXtream, film, newLibrary, titlesOf } from './test-library.ts';
import type { TestLibrary } from './test-library.ts';

const films = (count: number, name: string) =>
  Array.from({ length: count }, (_, at) => film(at + 1, `${name} ${at}`));
const hasFilms = (library: TestLibrary) => titlesOf(library, 'a', 'movie').length > 0;
const storeNewFilms = ({ database }: TestLibrary) =>
  hostOperations.write.storeXtreamCatalogue(
    database,
    'a',
    toJsonLines([]),
    toJsonLines(films(3000, 'New')),
    SERVER,
    'movie',
  );

describe('a long operation', () => {
  it.each([0, 5000])('leaves no half catalogue when it is cancelled over %i titles', async (before) => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveTitles('a', films(before, 'Old'), 'movie');

    const cancelled = new Int32Array(1);
    const save = storeNewFilms(library);
    const running = runLongOperation(save, library.database, new CancelFlag(cancelled), () => {
      expect(hasFilms(library)).toBe(true);
      // Set from within a report, so the next round of the loop throws before it takes another
      // step. Ending the generator must then leave the count from before: 0 for a first save, 5000
      // for one over older titles.
      cancelled[0] = 1;
    });

    await expect(running).rejects.toMatchObject({ name: 'AbortError' });
    expect(titlesOf(library, 'a', 'movie')).toHaveLength(before);
  });

  it('leaves no half catalogue when the host ends in the middle of it', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const save = storeNewFilms(library);
    // Steps taken by hand and then abandoned: without `return()` no clean-up in the generator
    // runs, so `prepareStart` has to deal with the remains.
    while (!hasFilms(library)) save.next();
    library.prepareStart();
    expect(hasFilms(library)).toBe(false);
  });

  it('lets others write while it prepares and in between, and what it writes is counted whole', async () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const order: string[] = [];
    const save = storeNewFilms(library);
    let saved = 0;
    const running = runLongOperation(
      save,
      library.database,
      new CancelFlag(new Int32Array(1)),
      ({ increment = 0, total }) => {
        order.push('saving');
        saved += increment;
        expect(total).toBe(3000);
        // Queued before the runner's own immediate, so it lands between two reports if the runner
        // pauses there; without a pause 'saving' would follow 'saving'.
        setImmediate(() => order.push('other'));
      },
    );
    // The runner has already run up to its first pause here, so 'other' can only come first if
    // nothing was reported until then.
    setImmediate(() => {
      library.dbSetAppState('key', 'value');
      order.push('other');
    });

    await expect(running).resolves.toEqual({ success: true, count: 3000 });
    expect(order.slice(0, 4)).toEqual(['other', 'saving', 'other', 'saving']);
    expect(saved).toBe(3000);
    expect(library.dbGetAppState('key')).toBe('value');
  });

  it('waits for the one before it on the same source, also when that fails', async () => {
    const queue = new SourceQueue();
    const order: string[] = [];
    const first = Promise.withResolvers<void>();
    const running = [
      queue.run('a', async () => {
        await first.promise;
        order.push('first of a');
        throw new Error('failed');
      }),
      queue.run('a', async () => order.push('second of a')),
      queue.run('b', async () => order.push('first of b')),
    ];
    // Source b ends while a's first work is still blocked; one queue for all sources would hang
    // here.
    await running[2];
    first.resolve();
    expect((await Promise.allSettled(running)).map(({ status }) => status)).toEqual([
      'rejected',
      'fulfilled',
      'fulfilled',
    ]);
    expect(order).toEqual(['first of b', 'first of a', 'second of a']);
  });
});
