import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NOT_PLAYED } from '~common/players/not-played';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { AccountStreams, STREAM_RETRY_MS } from './account-streams.service';
import { ExternalPlaybackService } from './external-playback.service';

const page = window as { tivoxDesktop?: object };
const url = (id: number, user = 'ann'): string => `http://tv.example:8080/live/${user}/se%20cret/${id}.ts`;
const session = (id: string, changes: Partial<ExternalPlayerSession> = {}): ExternalPlayerSession => ({
  ...{ id, player: 'mpv', status: 'playing', canClose: true, streamUrl: url(1) },
  ...{ updatedAt: '2030-01-01T00:00:00.000Z', ...changes },
});
const close = vi.fn(async (id: string) => {
  report(session(id, { status: 'closed', canClose: false }));
  return null;
});
let report: (session: ExternalPlayerSession) => void;
let streams: AccountStreams;

beforeEach(() => {
  vi.useFakeTimers();
  close.mockClear();
  page.tivoxDesktop = {
    closeExternalPlayerSession: close,
    onExternalPlayerSessionUpdate: (listener: typeof report) => (report = listener),
  };
  streams = TestBed.inject(AccountStreams);
  const credentials = { serverUrl: 'http://tv.example:8080/', username: 'ann', password: 'se cret' };
  TestBed.inject(AccountConnections).note(credentials, { user_info: { max_connections: '1' } });
});
afterEach(() => {
  vi.useRealTimers();
  delete page.tivoxDesktop;
});

it.each([
  ['a channel', url(2), true],
  ['a film', 'http://tv.example:8080/movie/ann/se%20cret/7.mp4', true],
  ['a line of an M3U list', 'http://tv.example:8080/ann/se%20cret/2', true],
  [
    'the archive',
    'http://tv.example:8080/streaming/timeshift.php?username=ann&password=se+cret&stream=2',
    true,
  ],
  ['another account', url(2, 'bob'), false],
  ['another server', 'http://other.example/live/ann/se%20cret/2.ts', false],
])('ends what plays from an account with one stream for %s', async (_name, next, isEnded) => {
  const end = vi.fn();
  streams.add({ streamUrl: url(1), end });
  report(session('window'));
  await streams.makeRoomFor(next);
  expect([end.mock.calls.length, close.mock.calls.length]).toEqual(isEnded ? [1, 1] : [0, 0]);
});

it('ends a recording that goes on without its player, unless its channel is watched again', async () => {
  const end = vi.fn();
  const recording = { streamUrl: url(1), content: 'one', end };
  const player = { streamUrl: url(1), end: () => streams.add(recording) };
  streams.add(player);
  await streams.makeRoomFor(url(1), 'one');
  expect(end).not.toHaveBeenCalled();
  await streams.makeRoomFor(url(2), 'two');
  expect(end).toHaveBeenCalledOnce();
});

it('tries out no stream that could disturb another one, and believes no refusal right after one', async () => {
  const ask = vi.fn(async () => ({ status: 403 }));
  report(session('window'));
  expect(await streams.tryOut(url(2), ask)).toBeUndefined();
  expect(ask).not.toHaveBeenCalled();
  expect(await streams.tryOut(url(2, 'bob'), ask)).toEqual({ status: 403 });
  await close('window');
  TestBed.tick();
  expect(await streams.tryOut(url(2), ask)).toBeUndefined();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await streams.tryOut(url(2), ask)).toEqual({ status: 403 });
});

it('opens a window again until the server has forgotten the stream before, under one card', async () => {
  const { activeSession } = TestBed.inject(ExternalPlaybackService);
  report(session('first'));
  let tries = 0;
  const open = async (): Promise<ExternalPlayerSession> => {
    const next = session(`try ${++tries}`, { streamUrl: url(2) });
    report({ ...next, status: 'launching' });
    if (tries === 3) return next;
    report({ ...next, status: 'error', canClose: false });
    throw new Error(NOT_PLAYED);
  };
  const opening = streams.openWindow('mpv', url(2), open);
  const shown: unknown[] = [];
  for (let count = 0; count < 2; count++) {
    await vi.advanceTimersByTimeAsync(STREAM_RETRY_MS - 1);
    shown.push(activeSession()?.status);
    await vi.advanceTimersByTimeAsync(1);
  }
  expect(await opening).toMatchObject({ id: 'try 3', status: 'playing' });
  expect(shown).toEqual(['launching', 'launching']);

  await vi.advanceTimersByTimeAsync(60_000);
  await expect(
    streams.openWindow('mpv', url(3), () => Promise.reject(new Error(NOT_PLAYED))),
  ).rejects.toThrow(NOT_PLAYED);
});
