/*
 * Checks how a film player starts, resumes, hands over and drops playback, above all when answers
 * come late, fail or belong to another film. Each test gets a new player built around shared
 * mocks, with one signal for the film on the page and one for the open external session. The tests
 * steer it by changing a mock's answer, by going to another film, or by holding promises open to
 * fix the order of events. Unless a test changes it, film 1 is shown, the embedded player is in
 * use and the film was left at 307 seconds.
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
import { NoticesService } from '~/core/dialogs/notices.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { FilmPlayer } from './film-player';
import { standInHost } from '../../../testing/desktop-host';

const contentOf = (contentXtreamId: number): PlaybackContentInfo => ({
  ...{ playlistId: 'home', contentXtreamId, contentType: 'vod' },
});
/**
 * Takes the film shown at the time of the call, so a playback made after goTo(2) belongs to film
 * 2.
 */
const playbackOf = (title: string): ResolvedPlayback => ({
  ...{ streamUrl: `http://tv/${title}.mkv`, title, contentInfo: content() },
});
/**
 * An open window with film 1 that can be closed, unless the fields in "more" say otherwise. They
 * are spread last and therefore win.
 */
const sessionOf = (status: ExternalPlayerSession['status'], more = {}): ExternalPlayerSession => ({
  ...{ id: 's', player: 'mpv', status, canClose: true, streamUrl: '', contentInfo: contentOf(1) },
  ...{ updatedAt: '', ...more },
});
const leftAt = (id: number, positionSeconds: number): PlaybackPosition => ({
  ...{ ...contentOf(id), positionSeconds, durationSeconds: 6000 },
});

/**
 * Signals outlive a test and are not touched by resetting the mocks, so beforeEach sets both back
 * by hand.
 */
const content = signal(contentOf(1));
const activeSession = signal<ExternalPlayerSession | null>(null);
const players = { isEmbeddedPlayer: vi.fn(), openResolvedPlayback: vi.fn(), openExternalPlayback: vi.fn() };
const positions = { getPlaybackPosition: vi.fn(), savePlaybackPosition: vi.fn() };
const closeSession = vi.fn();
const notices = { show: vi.fn() };
const getPlayback = vi.fn<() => Promise<ResolvedPlayback | null>>();
/**
 * Filled when the player subscribes to the host, so that a test can send positions the way the
 * host would.
 */
let pushPosition: (position: PlaybackPosition) => void;
let player: FilmPlayer;

function goTo(id: number): void {
  content.set(contentOf(id));
  // Effects wait for a flush. Without it the player would not yet have noticed the new session
  // key, and the old playback would still be there.
  TestBed.tick();
}

beforeEach(async () => {
  // Has to come before the answers below are set, since it wipes them, along with single-use
  // answers left by an earlier test.
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  content.set(contentOf(1));
  activeSession.set(null);
  getPlayback.mockImplementation(async () => playbackOf('film'));
  players.isEmbeddedPlayer.mockReturnValue(true);
  positions.getPlaybackPosition.mockResolvedValue(leftAt(1, 307));
  // Must stand before the player is made, because its constructor subscribes to the position
  // updates.
  standInHost({
    onPlaybackPositionUpdate: (listener: typeof pushPosition) => void (pushPosition = listener),
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: PORTAL_PLAYER, useValue: players },
      { provide: PORTAL_EXTERNAL_PLAYBACK, useValue: { activeSession, closeSession } },
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: positions },
      { provide: NoticesService, useValue: notices },
      { provide: ParentalLockService, useValue: { active: () => false } },
    ],
  });
  const film = {
    ...{ contentInfo: content, view: signal({ title: 'Film' }), getPlayback },
    // Changes with the film's number. The player closes when this key changes, and a start under
    // way compares it to find out whether it is still wanted.
    sessionKey: () => `${content().contentXtreamId}`,
  };
  const listed = { showPosition: vi.fn(), loadAllPositions: vi.fn() };
  // The constructor injects services and creates effects, which needs an injection context.
  player = TestBed.runInInjectionContext(() => new FilmPlayer(film as never, listed));
  // The stored position is loaded asynchronously. Until it is there, resume() has no 307 to go on
  // from.
  await vi.waitFor(() => expect(player.isPositionKnown()).toBe(true));
});

it('goes on where the film was left, until the page shows another one', async () => {
  expect(await player.resume()).toBe(true);
  expect(player.playback()).toMatchObject({ startTime: 307 });
  goTo(2);
  expect(player.playback()).toBeNull();
});

it('plays what was asked for last, whatever answers first', async () => {
  // The first promise answers restart(), the second resume().
  const answers = [Promise.withResolvers<ResolvedPlayback>(), Promise.withResolvers<ResolvedPlayback>()];
  for (const { promise } of answers) getPlayback.mockReturnValueOnce(promise);
  const starts = [player.restart(), player.resume()];
  // Answered in reverse order. The first start then finds that its ticket is no longer the latest
  // and gives up, leaving the playback of the second in place.
  answers[1].resolve(playbackOf('second'));
  answers[0].resolve(playbackOf('first'));
  expect(await Promise.all(starts)).toEqual([false, true]);
  expect(player.playback()?.title).toBe('second');
});

it.each([
  ['was closed meanwhile', () => player.close()],
  ['shows another film by now', () => goTo(2)],
])('starts nothing and says nothing on a page that %s', async (_, leave) => {
  const answers = [Promise.withResolvers<ResolvedPlayback>(), Promise.withResolvers<ResolvedPlayback>()];
  for (const { promise } of answers) getPlayback.mockReturnValueOnce(promise);
  // The first start is outdated by the second, and the second by leaving: close() takes a new
  // ticket, and another film changes the session key. One fails and one succeeds, so both ways out
  // have to stay silent.
  const starts = [player.restart(), player.restart()];
  leave();
  answers[0].reject(new Error('nothing_to_play'));
  answers[1].resolve(playbackOf('late'));
  expect(await Promise.all(starts)).toEqual([false, false]);
  expect([player.playback(), notices.show.mock.calls]).toEqual([null, []]);
});

it.each([
  [() => Promise.resolve(null), 'PORTALS.CONTENT_NOT_AVAILABLE'],
  [() => Promise.reject(new Error('limit')), 'PORTALS.STREAM_LIMIT'],
])('says why a film has no stream', async (answer, reason) => {
  // A null answer makes the player throw nothing_to_play, so both rows end in the same error
  // handling and differ only in the message.
  getPlayback.mockImplementation(answer);
  expect(await player.restart()).toBe(false);
  expect(notices.show).toHaveBeenCalledExactlyOnceWith(reason, expect.anything());
});

// Only a session that is playing counts as started. One that is closed or missing is gone already,
// so there is nothing to close.
it.each<[string, ExternalPlayerSession | undefined, boolean]>([
  ['has opened', sessionOf('playing'), true],
  ['was closed at once', sessionOf('closed'), false],
  ['did not open', undefined, false],
])('follows an external player that %s', async (_name, session, isStarted) => {
  players.isEmbeddedPlayer.mockReturnValue(false);
  const opening = Promise.withResolvers<ExternalPlayerSession | undefined>();
  players.openResolvedPlayback.mockReturnValue(opening.promise);
  const start = player.restart();
  // The launch becomes pending only after the stream has been fetched, a few awaits into
  // restart().
  await vi.waitFor(() => expect(player.external.isLaunchPending()).toBe(true));
  // Meanwhile nothing else starts.
  expect(await player.restart()).toBe(false);
  opening.resolve(session);
  expect(await start).toBe(isStarted);
  expect(player.external.isLaunchPending()).toBe(false);
  expect(closeSession).not.toHaveBeenCalled();
});

it('closes an external player that opens after the user has gone on to another film', async () => {
  players.isEmbeddedPlayer.mockReturnValue(false);
  const opening = Promise.withResolvers<ExternalPlayerSession>();
  players.openResolvedPlayback.mockReturnValue(opening.promise);
  const start = player.restart();
  // Going on earlier would stop the start before any window opens. Here the opening has to be
  // under way already.
  await vi.waitFor(() => expect(players.openResolvedPlayback).toHaveBeenCalled());
  goTo(2);
  // The session does play, but the page's film is no longer the one of the launch, so the window
  // is closed and the start answers false.
  opening.resolve(sessionOf('playing'));
  expect(await start).toBe(false);
  expect(closeSession).toHaveBeenCalledOnce();
});

// A window that has the same film must be gone before the film plays on the page. A failing close
// or canClose being false therefore prevents the start, while the session of film 9 is no
// obstacle.
it.each([
  ['closes the film in mpv first', sessionOf('playing'), undefined, true],
  ['does not start when that fails', sessionOf('playing'), new Error('still there'), false],
  ['does not start when that is impossible', sessionOf('playing', { canClose: false }), undefined, false],
  ['leaves another film alone', sessionOf('playing', { contentInfo: contentOf(9) }), undefined, true],
])('%s', async (_name, session, failure, isStarted) => {
  activeSession.set(session);
  closeSession.mockImplementation(async () => {
    if (failure) throw failure;
  });
  expect(await player.restart()).toBe(isStarted);
});

it('takes the positions of this film alone', () => {
  // Film 7 differs in its number, so 307 stays. The next position is that of film 1 and replaces
  // it with 1200.
  pushPosition(leftAt(7, 60));
  expect(player.position()?.positionSeconds).toBe(307);
  pushPosition(leftAt(1, 1200));
  expect(player.resumeSeconds()).toBe(1200);
});

it('opens another player or stream where the film is by now', async () => {
  await player.resume();
  // There is a playback by now, but it counts as running only once a time update has come.
  expect(player.isRunning()).toBe(false);
  // The last time, 1250, is where both the handover and the reopening have to go on, not the 307
  // the playback began with.
  for (const currentTime of [0, 307, 1250])
    player.handleTimeUpdate({ currentTime, duration: 6000, playing: true });
  expect(player.isRunning()).toBe(true);
  players.openExternalPlayback.mockResolvedValue(sessionOf('playing'));
  // Still carries the start time 307, which the handover has to replace.
  const failed = player.playback()!;
  player.handOver({
    ...{ player: 'vlc', playback: failed, trackLaunch: vi.fn(), diagnostic: {} as never },
  });
  expect(players.openExternalPlayback).toHaveBeenCalledWith({ ...failed, startTime: 1250 }, 'vlc');
  // While a launch is pending, start() refuses, and reopen() would have no effect.
  await vi.waitFor(() => expect(player.external.isLaunchPending()).toBe(false));
  player.reopen();
  await vi.waitFor(() => expect(player.playback()).toMatchObject({ startTime: 1250 }));
  expect(positions.savePlaybackPosition).toHaveBeenLastCalledWith(
    'home',
    expect.objectContaining({ positionSeconds: 1250 }),
  );
});
