/*
 * Checks how VodDetailsPlayback starts, resumes and ends a film, both in the page's own player and
 * in external ones. Module-level signals hold the film on screen, the copy that plays and the
 * external session; a test changes them to act as the user or the player would. Before each test
 * they are set back, a new object is built and its stored position is awaited. Promises that a
 * test resolves itself hold an external launch open, so that the time in between can be checked.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type {
  ExternalPlayerSession,
  PlaybackContentInfo,
  PlaybackPosition,
} from '~common/players/player-records';
import { HistoryGate } from '~/library/history/history-gate';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { XtreamStore } from '../store/xtream.store';
import { VodDetailsPlayback } from './vod-details-playback';
import type { XtreamMovie } from './xtream-movie';

/**
 * The default playlist is the one of the page; a copy from elsewhere is given another.
 */
const contentOf = (contentXtreamId: number, playlistId = 'home'): PlaybackContentInfo => ({
  ...{ playlistId, contentXtreamId, contentType: 'vod' },
});
const playbackOf = (contentInfo: PlaybackContentInfo): ResolvedPlayback => ({
  ...{ streamUrl: `http://tv/${contentInfo.contentXtreamId}.mkv`, title: 'Film', contentInfo },
});
/**
 * Describes an mpv that plays film 1 and can be closed. The extra values are spread last, so a
 * test can replace any of these.
 */
const sessionOf = (status: ExternalPlayerSession['status'], more = {}): ExternalPlayerSession => ({
  ...{ id: 's', player: 'mpv', status, canClose: true, streamUrl: '', contentInfo: contentOf(1) },
  ...{ updatedAt: '', ...more },
});
const positionOf = (content: PlaybackContentInfo, positionSeconds: number): PlaybackPosition => ({
  ...{ ...content, positionSeconds, durationSeconds: 6000 },
});

const film = signal(contentOf(1));
const copy = signal<PlaybackContentInfo | null>(null);
const activeSession = signal<ExternalPlayerSession | null>(null);
const player = {
  isEmbeddedPlayer: vi.fn(),
  openResolvedPlayback: vi.fn(),
  openExternalPlayback: vi.fn(),
};
const closeSession = vi.fn();
const defer = vi.fn();
const positions = { getPlaybackPosition: vi.fn(), savePlaybackPosition: vi.fn() };
/**
 * Holds the listener that the object registers with the bridge. Calling it acts as a player that
 * reports its position.
 */
let pushPosition: (position: PlaybackPosition) => void;
let playback: VodDetailsPlayback;

beforeEach(async () => {
  vi.resetAllMocks();
  film.set(contentOf(1));
  copy.set(null);
  activeSession.set(null);
  player.isEmbeddedPlayer.mockReturnValue(true);
  // 307 of 6000 seconds is the place where the film was left, and the resume test expects it as
  // the start time.
  positions.getPlaybackPosition.mockResolvedValue(positionOf(contentOf(1), 307));
  TestBed.configureTestingModule({
    providers: [
      { provide: XtreamStore, useValue: { showPosition: vi.fn() } },
      { provide: PORTAL_PLAYER, useValue: player },
      { provide: PORTAL_EXTERNAL_PLAYBACK, useValue: { activeSession, closeSession } },
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: positions },
      { provide: HistoryGate, useValue: { defer } },
      { provide: ParentalLockService, useValue: { active: () => false } },
      {
        provide: PlaybackPositionBridge,
        useValue: {
          onPlaybackPositionUpdate: (listener: typeof pushPosition) => void (pushPosition = listener),
        },
      },
    ],
  });
  // Content, key and playback all read the film signal, so setting that signal acts as going to
  // another film.
  const movie = {
    contentInfo: film,
    key: () => ({ playlistId: 'home', type: 'movie', xtreamId: film().contentXtreamId }),
    view: () => ({ backdropUrl: null }),
    getPlayback: async () => playbackOf(film()),
  } as unknown as XtreamMovie;
  // The object is built by hand with its two arguments, and needs an injection context to get its
  // services.
  playback = TestBed.runInInjectionContext(() => new VodDetailsPlayback(movie, copy));
  // The stored position arrives asynchronously; a test that began earlier could find nothing to
  // resume.
  await vi.waitFor(() => expect(playback.positionLoaded()).toBe(true));
});

it('goes on where the film was left, here', async () => {
  expect(await playback.resumeVod()).toBe(true);
  expect(playback.inlinePlayback()).toMatchObject({ startTime: 307 });
  expect(defer).toHaveBeenCalledOnce();
  expect(player.openResolvedPlayback).not.toHaveBeenCalled();
  // The inline playback belongs to film 1, so it must be gone once the page shows film 2.
  film.set(contentOf(2));
  expect(playback.inlinePlayback()).toBeNull();
});

it.each<[string, ExternalPlayerSession | undefined, boolean]>([
  ['has opened', sessionOf('opened'), true],
  ['was closed at once', sessionOf('closed'), false],
  ['did not open', undefined, false],
])('follows an external player that %s', async (_name, session, isStarted) => {
  player.isEmbeddedPlayer.mockReturnValue(false);
  // Left unresolved at first, so that the launch stays pending while the test looks at it.
  const opening = Promise.withResolvers<ExternalPlayerSession | undefined>();
  player.openResolvedPlayback.mockReturnValue(opening.promise);
  const start = playback.playVod();
  // The launch becomes pending only after some asynchronous steps, so the second start has to wait
  // for it.
  await vi.waitFor(() => expect(playback.isExternalLaunchPending()).toBe(true));
  // Meanwhile nothing else starts.
  expect(await playback.playVod()).toBe(false);
  opening.resolve(session);
  expect(await start).toBe(isStarted);
  expect(playback.isExternalLaunchPending()).toBe(false);
  // A session that runs or has ended by itself must not be closed by the launch.
  expect(closeSession).not.toHaveBeenCalled();
});

it('closes an external player that opens after the user has gone on to another film', async () => {
  player.isEmbeddedPlayer.mockReturnValue(false);
  const opening = Promise.withResolvers<ExternalPlayerSession>();
  player.openResolvedPlayback.mockReturnValue(opening.promise);
  const start = playback.playVod();
  await vi.waitFor(() => expect(player.openResolvedPlayback).toHaveBeenCalled());
  // The film changes while the player is still opening, so the session that arrives next belongs
  // to a film no longer on screen. It is closed, and the start counts as failed although the
  // player did play.
  film.set(contentOf(2));
  opening.resolve(sessionOf('playing'));
  expect(await start).toBe(false);
  expect(closeSession).toHaveBeenCalledOnce();
});

// Each row gives the session that is already open, the error closing it raises, and whether the
// new start succeeds. In the last row the session holds film 9 while the page shows film 1, so it
// doesn't stand in the way.
it.each([
  ['closes the film in mpv first', sessionOf('playing'), undefined, true],
  ['does not start when that fails', sessionOf('playing'), new Error('still there'), false],
  ['does not start when that is impossible', sessionOf('playing', { canClose: false }), undefined, false],
  ['leaves another film alone', sessionOf('playing', { contentInfo: contentOf(9) }), undefined, true],
])('%s', async (_name, session, failure, isStarted) => {
  activeSession.set(session);
  closeSession.mockImplementation(async () => {
    // Thrown in an async function, the error reaches the caller as a rejected promise.
    if (failure) throw failure;
  });
  expect(await playback.playVod()).toBe(isStarted);
  // History may be deferred only for a film that really starts, so a refused start must leave this
  // mock uncalled.
  expect(defer.mock.calls.length > 0).toBe(isStarted);
});

it('takes the positions of this film and of the copy that plays', () => {
  // The copy that plays has its own playlist and id. Its 900 seconds move the playing position,
  // while the position of the film on screen stays at 307.
  copy.set(contentOf(5, 'other'));
  pushPosition(positionOf(contentOf(5, 'other'), 900));
  // Film 7 is neither on screen nor playing, so its 60 seconds must change nothing.
  pushPosition(positionOf(contentOf(7), 60));
  expect(playback.vodPlaybackPosition()?.positionSeconds).toBe(900);
  expect(playback.routePlaybackPosition()?.positionSeconds).toBe(307);
  pushPosition(positionOf(contentOf(1), 1200));
  expect(playback.routePlaybackPosition()?.positionSeconds).toBe(1200);
});

it('opens another player where the film is by now', async () => {
  await playback.resumeVod();
  // The stream begins at 0, jumps to the resume point 307 and then plays on to 1250, the place
  // that has to be kept.
  for (const currentTime of [0, 307, 1250]) playback.handleInlineTimeUpdate({ currentTime, duration: 6000 });
  player.openExternalPlayback.mockResolvedValue(sessionOf('opened'));
  // This playback still carries the start time 307 from when it was opened.
  const failed = playback.inlinePlayback()!;
  playback.handleExternalFallbackRequest({
    ...{ player: 'vlc', playback: failed, trackLaunch: vi.fn() },
    diagnostic: {} as never,
  });
  // The other player gets the same playback, but with 1250 in place of 307, so that nothing is
  // watched twice.
  expect(player.openExternalPlayback).toHaveBeenCalledWith({ ...failed, startTime: 1250 }, 'vlc');
  // Closing stores the last place reached under the film's playlist, so the next visit can go on
  // from there.
  playback.closeInlinePlayer();
  expect(positions.savePlaybackPosition).toHaveBeenLastCalledWith(
    'home',
    expect.objectContaining({ positionSeconds: 1250 }),
  );
});
