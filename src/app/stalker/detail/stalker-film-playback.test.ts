/*
 * Tests `StalkerFilmPlayback` with a store whose answers the tests give by hand, in whatever order
 * they need. Each request for a stream adds one pair to `answers`, so `answers[0]` belongs to the
 * first request of a test and `answers[1]` to the second. The film signal and the mocks are shared
 * by the tests; `beforeEach` resets them and then builds a new playback.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerVodRequest } from '../catalog/with-stalker-player';
import { toStalkerCatalogItem } from '../items/stalker-catalog-items';
import type { StalkerFilm } from '../items/stalker-records';
import { StalkerFilmPlayback } from './stalker-film-playback';

const filmOf = (id: string): StalkerFilm => {
  const data = toStalkerCatalogItem({ id, name: `Film ${id}`, cmd: `/media/${id}.mpg` });
  return { type: 'stalker', data, playlistId: 'a', cmd: data.cmd };
};
const streamOf = (id: string): ResolvedPlayback => ({ streamUrl: `http://tv.example/${id}`, title: id });

const FILES = [
  { id: '11', name: 'English' },
  { id: '12', name: 'Deutsch' },
];

/**
 * Tests set another film here to act as if the page had moved on, without building a new playback.
 */
const film = signal(filmOf('1'));
const resolveVodPlayback = vi.fn<(request: StalkerVodRequest) => Promise<ResolvedPlayback>>();
const notices = { show: vi.fn() };
const player = { isEmbeddedPlayer: vi.fn(() => true), openResolvedPlayback: vi.fn(() => Promise.resolve()) };
/** Answers of the portal that the test gives when it wants to. */
let answers: { resolve: (playback: ResolvedPlayback) => void; reject: (error: Error) => void }[];
let playback: StalkerFilmPlayback;

beforeEach(() => {
  // Clears the recorded calls but keeps the implementations given above, so `isEmbeddedPlayer`
  // goes on answering true.
  vi.clearAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  film.set(filmOf('1'));
  answers = [];
  // A promise runs its function at once, so the pair is in `answers` as soon as `start()` has
  // returned, before anything is awaited.
  resolveVodPlayback.mockImplementation(
    () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
  );
  const store = { resolveVodPlayback, showPosition: vi.fn(), loadMovieFiles: () => Promise.resolve(FILES) };
  TestBed.configureTestingModule({
    providers: [
      { provide: StalkerStore, useValue: store },
      { provide: PORTAL_PLAYER, useValue: player },
      { provide: NoticesService, useValue: notices },
      { provide: ParentalLockService, useValue: { active: () => false } },
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: { getPlaybackPosition: () => Promise.resolve(null) } },
    ],
  });
  // The class calls `inject` in its fields and constructor, which works only inside an injection
  // context.
  playback = TestBed.runInInjectionContext(() => new StalkerFilmPlayback(film));
});

it('plays what was asked for last, whatever answers first', async () => {
  const starts = [playback.start(), playback.start(600)];
  // The later request answers first and is shown. The answer to the earlier one then finds that it
  // is no longer the latest and is dropped.
  answers[1].resolve(streamOf('second'));
  answers[0].resolve(streamOf('first'));
  await Promise.all(starts);
  expect(playback.inlinePlayback()?.title).toBe('second');
});

// The two ways make a start unwanted by different means: `close()` counts as a newer start, while
// another film changes the key that the start remembered.
it.each([
  ['was closed meanwhile', () => playback.close()],
  ['gave way to another film', () => film.set(filmOf('2'))],
])('starts nothing and says nothing on a page that %s', async (_, leave) => {
  // Two requests, so that after leaving one can fail and the other succeed: neither a notice nor a
  // stream may come of them.
  const starts = [playback.start(), playback.start()];
  leave();
  answers[0].reject(new Error('nothing_to_play'));
  answers[1].resolve(streamOf('late'));
  await Promise.all(starts);
  expect([playback.inlinePlayback(), playback.isStarting(), notices.show.mock.calls]).toEqual([
    null,
    false,
    [],
  ]);
});

it('goes on playing when details of the film are added', async () => {
  const start = playback.start();
  answers[0].resolve(streamOf('film'));
  await start;
  const { data } = film();
  // The objects are new, but playlist and id stay the same. The key is a string made of these two,
  // so it compares as equal and the running stream isn't reset.
  film.set({ ...film(), data: { ...data, info: { ...data.info, description: 'More' } } });
  expect(playback.inlinePlayback()).not.toBeNull();
});

it('says why a film has no stream, and leaves it to mpv where that is set', async () => {
  const failed = playback.start();
  answers[0].reject(new Error('nothing_to_play'));
  await failed;
  expect(notices.show).toHaveBeenCalledWith('PORTALS.CONTENT_NOT_AVAILABLE', expect.anything());
  // Holds for one call only, so the next start is the one that goes to the outside player.
  player.isEmbeddedPlayer.mockReturnValueOnce(false);
  const outside = playback.start();
  answers[1].resolve(streamOf('film'));
  await outside;
  expect(player.openResolvedPlayback).toHaveBeenCalledWith(streamOf('film'), true);
  expect(playback.inlinePlayback()).toBeNull();
});

it('goes on in another file of the film where the first one was left', async () => {
  // A start sends the id of the file chosen at that moment. Without this wait the first request
  // would go out with no file instead of '11'.
  await vi.waitFor(() => expect(playback.files()).toHaveLength(2));
  const start = playback.start(100);
  answers[0].resolve({ ...streamOf('film'), startTime: 100 });
  await start;
  // No time update came in, so the new start falls back to the `startTime` of the running stream,
  // 100. The request is made before `chooseFile` returns, so the calls can be read right away.
  playback.chooseFile(FILES[1]);
  const asked = resolveVodPlayback.mock.calls.map(([{ fileId, startTime }]) => [fileId, startTime]);
  expect(asked).toEqual([
    ['11', 100],
    ['12', 100],
  ]);
  // Another film loads its files anew, and the choice of '12' falls back to the first file.
  film.set(filmOf('2'));
  await vi.waitFor(() => expect(playback.file()?.id).toBe('11'));
});
