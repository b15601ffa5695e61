/*
 * Tests three parts behind the main button of a title: its label and icon while an external player
 * has the film, the tracking of starts that have not settled yet, and the choice of the position
 * to resume when a film has several copies. The first two are called directly with plain values
 * and signals. The last is created in an injection context and moved on with TestBed.tick().
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import type { ExternalPlayerSession, PlaybackPosition } from '~common/players/player-records';
import { createExternalSessionButtonState } from './external-session-button';
import { createPendingStartTracker } from './playback-start';
import { createPrimaryActionState } from './resumable-position';

const session: ExternalPlayerSession = {
  id: '1',
  player: 'mpv',
  status: 'playing',
  canClose: true,
  streamUrl: 'http://tv.example.com/7.mp4',
  contentInfo: { playlistId: 'a', contentXtreamId: 7, contentType: 'vod' },
  updatedAt: '2026-01-01T00:00:00.000Z',
};
/**
 * The second copy of the film, which the button stands for as well.
 */
const ofCopy = { playlistId: 'b', contentXtreamId: 8, contentType: 'vod' } as const;

describe('the button of a film in an external player', () => {
  // Each row changes a session in which mpv plays film 7 of playlist a. A failed session still
  // offers to stop the player if it can be closed, and leaves the button idle otherwise. Content 7
  // in playlist b matches neither a/7 nor b/8, so the button stays idle there too.
  it.each([
    [{}, 'XTREAM.STOP_PLAYER MPV', 'stop_circle'],
    [{ status: 'launching', player: 'vlc' }, 'XTREAM.OPENING_IN VLC', 'hourglass_top'],
    [{ status: 'error' }, 'XTREAM.STOP_PLAYER MPV', 'stop_circle'],
    [{ status: 'error', canClose: false }, null, 'play_arrow'],
    [{ status: 'closed' }, null, 'play_arrow'],
    [{ contentInfo: ofCopy }, 'XTREAM.STOP_PLAYER MPV', 'stop_circle'],
    [{ contentInfo: { ...ofCopy, contentXtreamId: 7 } }, null, 'play_arrow'],
    [{ contentInfo: undefined }, null, 'play_arrow'],
  ])('with %j reads %s', (changes, label, icon) => {
    const state = createExternalSessionButtonState({
      session: signal({ ...session, ...changes } as ExternalPlayerSession),
      playlistId: signal('a'),
      contentId: signal(7),
      alsoOwns: signal(ofCopy),
    });
    const shown = state.primaryLabel();
    expect([shown && `${shown.key} ${shown.player}`, state.primaryIcon()]).toEqual([label, icon]);
  });
});

it('keeps a newer start when an older one settles', () => {
  const starts = createPendingStartTracker();
  const first = starts.begin('film 7');
  const second = starts.begin('film 8');
  // The older start settles late, as when its player answers after the user has already chosen
  // film 8. Its token must not end the newer start.
  starts.settle(first);
  expect([starts.isPendingFor('film 7'), starts.isPendingFor('film 8')]).toEqual([false, true]);
  starts.settle(second);
  expect(starts.isPendingFor('film 8')).toBe(false);
});

it('resumes the preferred copy of a film where that copy was left', async () => {
  // The duration is 1000 s throughout, so a position of 950 lies at 95 %.
  const at = (playlistId: string, contentXtreamId: number, positionSeconds: number): PlaybackPosition => {
    return { playlistId, contentXtreamId, contentType: 'vod', positionSeconds, durationSeconds: 1000 };
  };
  const copies = (
    pinned: string,
  ): { id: string; playlistId: string; contentId: number; isPinned: boolean }[] => [
    { id: 'a-7', playlistId: 'a', contentId: 7, isPinned: pinned === 'a-7' },
    { id: 'b-8', playlistId: 'b', contentId: 8, isPinned: pinned === 'b-8' },
  ];
  const sources = signal(copies('a-7'));
  const livePosition = signal<PlaybackPosition | null>(null);
  const load = vi.fn(() => Promise.resolve(at('b', 8, 300)));
  const state = TestBed.runInInjectionContext(() =>
    createPrimaryActionState({
      sources,
      routePlaylistId: signal('a'),
      routeContentId: signal(7),
      routePosition: signal(at('a', 7, 100)),
      livePosition,
      load,
    }),
  );
  // The pinned copy is the one of the route, so the route's own position is used.
  expect(state.position()?.positionSeconds).toBe(100);

  sources.set(copies('b-8'));
  // Until the position of the other copy is loaded there is none; the 100 s of the route's copy
  // must not stand in for it.
  expect([state.foreignPin()?.id, state.position()]).toEqual(['b-8', null]);
  await vi.waitFor(() => {
    // Ticking inside the retried check lets pending effects run before each look at the position.
    TestBed.tick();
    expect(state.position()?.positionSeconds).toBe(300);
  });
  // New objects with the same pin: the count of loads at the end shows that this alone does not
  // load again.
  sources.set(copies('b-8'));
  livePosition.set(at('b', 8, 950));
  TestBed.tick();
  // The live position of the pinned copy wins over the loaded 300 s. So close to the end it is
  // still reported, but no longer counts as one to resume.
  expect([state.position()?.positionSeconds, state.hasPosition()]).toEqual([950, false]);
  expect(load).toHaveBeenCalledOnce();
});
