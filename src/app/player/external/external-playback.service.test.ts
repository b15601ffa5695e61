/*
 * Drives the service as the desktop host would: `report` feeds in news of sessions, and a mocked
 * close call decides when and how the host answers. The tests then compare the active session, the
 * one whose card is visible, and the windows that run. These can differ, as a dismissed card
 * leaves its session active and an earlier window may run on behind a newer one.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { ExternalPlaybackService } from './external-playback.service';
import { standInHost } from '../../../testing/desktop-host';

const closeExternalPlayerSession = vi.fn<(id: string) => Promise<ExternalPlayerSession | null>>();
let report: (session: ExternalPlayerSession) => void;
let playback: ExternalPlaybackService;

/**
 * The id is part of the address, so two sessions don't share a stream by accident.
 */
const session = (id: string, changes: Partial<ExternalPlayerSession> = {}): ExternalPlayerSession => ({
  id,
  player: 'mpv',
  status: 'playing',
  canClose: true,
  streamUrl: `http://tv.example/${id}`,
  updatedAt: '2030-01-01T00:00:00.000Z',
  ...changes,
});

beforeEach(() => {
  // Also drops the answers set by a test, so a rejection does not reach the next one.
  closeExternalPlayerSession.mockReset();
  standInHost({
    closeExternalPlayerSession,
    onExternalPlayerSessionUpdate: (listener: typeof report) => void (report = listener),
  });
  playback = TestBed.resetTestingModule().inject(ExternalPlaybackService);
});

// The last column is the visible id. Undefined means that the card stays hidden and 'a' stays
// active: another session takes over when it is launching, or when it replaces 'a' itself.
it.each<[string, ExternalPlayerSession, string | undefined]>([
  ['news of the same session', session('a', { updatedAt: '2030-01-01T00:01:00.000Z' }), undefined],
  ['late news of another one', session('b'), undefined],
  ['a new session', session('b', { status: 'launching' }), 'b'],
  ['a session in place of this one', session('b', { restoredFromSessionId: 'a' }), 'b'],
  ['a session in place of another one', session('b', { restoredFromSessionId: 'c' }), undefined],
])('after its card was dismissed, %s shows', (_name, update, visible) => {
  report(session('a'));
  // Makes sure that there was a card to dismiss.
  expect(playback.visibleSession()?.id).toBe('a');
  playback.dismissActiveSession();
  report(update);
  expect(playback.visibleSession()?.id).toBe(visible);
  expect(playback.activeSession()?.id).toBe(visible ?? 'a');
});

it('takes over the windows that were open before the page was loaded anew', async () => {
  standInHost({
    onExternalPlayerSessionUpdate: (listener: typeof report) => void (report = listener),
    getExternalPlayerSessions: async () => [session('old'), session('new'), session('known')],
  });
  playback = TestBed.resetTestingModule().inject(ExternalPlaybackService);
  // Comes before the host's list has arrived, which still has this session as playing. The news is
  // later than the list and must win, so 'known' stays out.
  report(session('known', { status: 'closed' }));
  await vi.waitFor(() => expect(playback.runningSessions().map(({ id }) => id)).toEqual(['new', 'old']));
});

describe('closing', () => {
  it('ends an earlier window that is still open, and leaves the card as it is', async () => {
    closeExternalPlayerSession.mockResolvedValue(null);
    report(session('a'));
    report(session('b', { status: 'launching' }));
    playback.dismissActiveSession();
    const open = (): string[] => playback.runningSessions().map(({ id }) => id);
    expect(open()).toEqual(['a', 'b']);
    // The first one is 'a', which is not the active session: closing it must neither touch 'b' nor
    // bring back the dismissed card.
    await playback.closeSession(playback.runningSessions()[0]);
    expect(open()).toEqual(['b']);
    expect([playback.activeSession()?.id, playback.visibleSession()]).toEqual(['b', null]);
  });

  it('hides the card at once, and ends the session also without an answer', async () => {
    // Left open on purpose, to look at the state between the call and its answer.
    const answer = Promise.withResolvers<null>();
    closeExternalPlayerSession.mockReturnValue(answer.promise);
    report(session('a'));
    const closing = playback.closeSession(playback.activeSession());
    expect(playback.visibleSession()).toBeNull();
    expect(playback.activeSession()?.status).toBe('playing');
    answer.resolve(null);
    await closing;
    // The host answered null, so the service has to mark the session as closed itself.
    expect(playback.activeSession()).toMatchObject({ status: 'closed', canClose: false });
  });

  it('leaves a session alone that began meanwhile', async () => {
    const answer = Promise.withResolvers<ExternalPlayerSession>();
    closeExternalPlayerSession.mockReturnValue(answer.promise);
    report(session('a'));
    const closing = playback.closeSession(playback.activeSession());
    report(session('b', { status: 'launching' }));
    // The answer about 'a' comes after 'b' has begun, and must not take its place or hide its
    // card.
    answer.resolve(session('a', { status: 'closed', canClose: false }));
    await closing;
    expect(playback.visibleSession()?.id).toBe('b');
  });

  it('brings the card back when it fails', async () => {
    closeExternalPlayerSession.mockRejectedValue(new Error('busy'));
    report(session('a'));
    // The caller gets the error too, besides the card that returns.
    await expect(playback.closeSession(playback.activeSession())).rejects.toThrow('busy');
    expect(playback.visibleSession()?.id).toBe('a');
  });

  it('only hides what the host can not close', async () => {
    report(session('a', { canClose: false }));
    await playback.closeSession(playback.activeSession());
    expect(closeExternalPlayerSession).not.toHaveBeenCalled();
    // The card goes, but the session still counts as playing, since nobody has ended it.
    expect([playback.visibleSession(), playback.activeSession()?.status]).toEqual([null, 'playing']);
  });
});
