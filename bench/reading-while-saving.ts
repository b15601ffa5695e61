/*
 * Measures how long pages wait for the database while it is busy saving a large catalogue. `setUp`
 * fills one account for the questions to read, and `slowestAnswer` saves films into a second one.
 * Meanwhile it asks the questions in turn and keeps the longest time. The exported functions take
 * the same `Input`, so other code can ask its own questions.
 */
import { addAccount, endTestHost, films, saveFilms, startTestHost } from './library-data.ts';
import type { TestHost } from './library-data.ts';
import type { Measurement } from './measurement.ts';

export type Input = TestHost & { films: object[]; contentId: number };

/** What pages ask at any time; each of them takes less than 50 ms when nothing else runs. */
export function questions({ threads, contentId }: Input): (() => Promise<unknown>)[] {
  const id = 'account';
  return [
    () => threads.ask('dbGetAppPlaylists'),
    () => threads.ask('dbGetAppPlaylist', id, { content: false }),
    () => threads.ask('dbGetCategories', id, 'movies'),
    () => threads.ask('dbGetAllCategories', id, 'movies'),
    () => threads.ask('dbGetContentByXtreamId', 5, id, 'movie'),
    () =>
      threads.ask('dbSearchContent', id, 'xq3', ['live', 'movie', 'series'], true, { limit: 101, offset: 0 }),
    () => threads.ask('dbGlobalSearch', 'xq3', ['movie'], true, undefined, { limit: 101, offset: 0 }),
    () => threads.ask('dbGlobalSearch', 'king', ['movie'], true, undefined, { limit: 101, offset: 0 }),
    () => threads.ask('dbIsFavorite', contentId, id),
    () => threads.ask('dbGetFavorites', id),
    () => threads.ask('dbGetRecentItems', id),
    () => threads.ask('dbGetGlobalRecentlyAdded', 'all', 200),
    () => threads.ask('dbMatchTitles', ['Dark World', 'Blood Moon']),
    () => threads.ask('dbGetAppState', 'key'),
    () => threads.ask('dbGetAllPlaybackPositions', id),
  ];
}

/** In milliseconds, of the questions asked one after another while a catalogue is saved. */
export async function slowestAnswer(input: Input, asked = questions(input)): Promise<number> {
  let isSaving = true;
  // Not awaited here, so that the questions run alongside. `finally` also clears the flag when
  // saving fails. The loop then ends, and the `await` below throws the error.
  const saving = saveFilms(input, 'saved', input.films).finally(() => (isSaving = false));
  let slowest = 0;
  // The flag is looked at between rounds only. Each question is thus asked at least once, and the
  // last round may go on a little after the saving has ended.
  while (isSaving) {
    for (const ask of asked) {
      const start = performance.now();
      await ask();
      slowest = Math.max(slowest, performance.now() - start);
    }
  }
  await saving;
  return slowest;
}

export const measurement: Measurement<Input> = {
  name: 'The slowest answer of the database while it saves 100,000 films',
  async setUp() {
    const host = await startTestHost();
    for (const id of ['account', 'saved']) await addAccount(host, id);
    await saveFilms(host, 'account', films(100_000));
    const film = await host.threads.ask('dbGetContentByXtreamId', 1, 'account', 'movie');
    const contentId = film?.id ?? 0;
    // Gives the questions about favorites and recent items something to find.
    await host.threads.ask('dbAddFavorite', contentId, 'account');
    await host.threads.ask('dbAddRecentItem', contentId, 'account');
    // The films to save are made here, so making them doesn't count in `run`.
    return { ...host, films: films(100_000), contentId };
  },
  run: (input) => slowestAnswer(input),
  answersTime: true,
  limit: { milliseconds: 100 },
  tearDown: endTestHost,
};
