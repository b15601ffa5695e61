/*
 * Drives the watched toggle of a film against mocked storage, with the page's position and the
 * playing state held in signals that the tests share. The toggle reads the same position signal
 * that applyPosition writes, so a mark shows up in isWatched without a reload. The tests follow a
 * mark and its removal, a failed save, a page that has moved on, and a film that is playing.
 */
import { signal } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import { createLogger } from '~/core/logging/logger';
import { createMovieWatchedToggle, type MovieWatchedToggle } from './movie-watched-toggle';

const position = signal<PlaybackPosition | null>(null);
const playingNow = signal(false);
const playbackPositions = { savePlaybackPositionOrThrow: vi.fn(), clearPlaybackPositionOrThrow: vi.fn() };
const notify = vi.fn();
const onPersisted = vi.fn();

const create = (): MovieWatchedToggle =>
  createMovieWatchedToggle({
    playbackPositions,
    position,
    applyPosition: (next) => position.set(next),
    playingNow,
    positionReady: signal(true),
    notify,
    onPersisted,
    logger: createLogger('test'),
  });
const film = { playlistId: 'a', contentXtreamId: 7, durationSeconds: 5400, stillCurrent: () => true };

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // The signals outlive a test, so a position left behind would make the next toggle clear instead
  // of mark.
  position.set(null);
  playingNow.set(false);
});

it('marks a film and takes the mark away', async () => {
  const toggle = create();
  const marking = toggle.toggle(film);
  expect(toggle.busy()).toBe(true);
  // The first call has not been awaited yet, so busy refuses this one before it reaches the
  // storage.
  expect(await toggle.toggle(film)).toBe(false);
  expect(await marking).toBe(true);
  expect(toggle.isWatched()).toBe(true);
  expect(await toggle.toggle(film)).toBe(true);
  expect(playbackPositions.clearPlaybackPositionOrThrow).toHaveBeenCalledWith('a', 7, 'vod');
  expect(position()).toBeNull();
  expect(notify.mock.calls.flat()).toEqual(['marked', 'unmarked']);
});

it('changes nothing on the page after a failure, and can be tried again', async () => {
  playbackPositions.savePlaybackPositionOrThrow.mockRejectedValueOnce(new Error('full'));
  const toggle = create();
  expect(await toggle.toggle(film)).toBe(false);
  expect([toggle.isWatched(), toggle.enabled()]).toEqual([false, true]);
  expect(notify).toHaveBeenCalledWith('failed');
  expect(onPersisted).not.toHaveBeenCalled();
});

it('leaves a page alone that shows another film by now, and survives a failed refresh', async () => {
  // This rejection comes from the refresh after the save, so toggle still answers true.
  onPersisted.mockRejectedValueOnce(new Error('offline'));
  expect(await create().toggle({ ...film, stillCurrent: () => false })).toBe(true);
  expect(position()).toBeNull();
  expect(notify).not.toHaveBeenCalled();
});

it('refuses while the film plays', async () => {
  playingNow.set(true);
  expect(await create().toggle(film)).toBe(false);
  expect(playbackPositions.savePlaybackPositionOrThrow).not.toHaveBeenCalled();
});
