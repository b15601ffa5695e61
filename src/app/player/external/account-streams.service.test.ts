import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NOT_PLAYED } from '~common/players/not-played';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { STREAM_RETRY_MS } from '~common/players/stream-break';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { PortalLinks } from '../playback/portal-links.service';
import { AccountStreams } from './account-streams.service';
import { ExternalPlaybackService } from './external-playback.service';
import { standInHost } from '../../../testing/desktop-host';

/**
 * Holds the login in its path, with the space of the password encoded. Two ids of one user are two
 * streams of one account; another user makes it another account.
 */
const url = (id: number, user = 'ann'): string => `http://tv.example:8080/live/${user}/se%20cret/${id}.ts`;
/**
 * Plays `url(1)` unless told otherwise, so it is in the way of any other stream of 'ann'.
 */
const session = (id: string, changes: Partial<ExternalPlayerSession> = {}): ExternalPlayerSession => ({
  ...{ id, player: 'mpv', status: 'playing', canClose: true, streamUrl: url(1) },
  ...{ updatedAt: '2030-01-01T00:00:00.000Z', ...changes },
});
/**
 * Reports the end before it answers, so the window is gone from the running ones when the call
 * resolves.
 */
const close = vi.fn(async (id: string) => {
  report(session(id, { status: 'closed', canClose: false }));
  return null;
});
/** What the server says of an account. */
function noteAccount(username: string, max_connections: string, status = 'Active'): void {
  // The plain password must match the addresses, which write its space as `%20` or `+`.
  const credentials = { serverUrl: 'http://tv.example:8080/', username, password: 'se cret' };
  TestBed.inject(AccountConnections).note(credentials, { user_info: { max_connections, status } });
}
/** Watches a stream for a moment. */
function watch(streamUrl: string): void {
  // Begins and ends within the same instant: nothing plays afterwards, but the account has an end
  // at the current time.
  const stream = { streamUrl, end: () => undefined };
  streams.add(stream);
  streams.remove(stream, true);
}
let report: (session: ExternalPlayerSession) => void;
let streams: AccountStreams;

beforeEach(() => {
  vi.useFakeTimers();
  close.mockClear();
  // Has to stand before the service is created, which hands over its listener then; `report` is
  // unset until that.
  standInHost({
    closeExternalPlayerSession: close,
    onExternalPlayerSessionUpdate: (listener: typeof report) => void (report = listener),
  });
  // The service reads the last end from storage once, when it is created. One left by another test
  // would make a first refusal look worth a retry.
  localStorage.clear();
  streams = TestBed.inject(AccountStreams);
  noteAccount('ann', '1');
});
afterEach(() => {
  vi.useRealTimers();
});

// The same login has to be recognised in each form of address, in the path as well as in the
// query; another login or another server must be left alone.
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
  // One stream in the page and one in a window, as the two are ended in different ways.
  streams.add({ streamUrl: url(1), end });
  report(session('window'));
  await streams.makeRoomFor(next);
  expect([end.mock.calls.length, close.mock.calls.length]).toEqual(isEnded ? [1, 1] : [0, 0]);
});

it('ends a recording that goes on without its player, unless its channel is watched again', async () => {
  const end = vi.fn();
  const recording = { streamUrl: url(1), content: 'one', end };
  // Ending the player adds the recording while `makeRoomFor` still loops over the set, and a set
  // also visits what is added meanwhile. So the recording is reached in the same run, and is
  // spared there just because its content is 'one'.
  const player = { streamUrl: url(1), end: () => streams.add(recording) };
  streams.add(player);
  await streams.makeRoomFor(url(1), 'one');
  expect(end).not.toHaveBeenCalled();
  await streams.makeRoomFor(url(2), 'two');
  expect(end).toHaveBeenCalledOnce();
});

it('leaves a recording of a portal alone until that refuses another stream', async () => {
  const link = (id: number): string => `http://box.example/play/a1/${id}.ts`;
  // Without this the address would belong to no known portal account.
  TestBed.inject(AccountConnections).notePortal(link(1));
  const recording = {
    streamUrl: link(1),
    isUnwatched: true,
    end: vi.fn(() => streams.remove(recording, true)),
  };
  streams.add(recording);
  await vi.advanceTimersByTimeAsync(60_000);
  // Makes room as for a start, but an unwatched stream of a portal is spared at this point.
  await streams.makeRoomFor(link(2));
  expect(streams.isDisplaced(recording)).toBe(false);
  // The end of the second stream explains a refusal, so the retry is granted without ending the
  // recording.
  watch(link(2));
  // It may only count the second one still.
  expect(streams.isWorthAnotherTry(link(3))).toBe(true);
  expect(recording.end).not.toHaveBeenCalled();
  // Began a moment ago in the same account, so it may be what pushed the recording out.
  streams.add({ streamUrl: link(3), end: () => undefined });
  expect(streams.isDisplaced(recording)).toBe(true);
  // The second stream's end is now 30 seconds old and no longer counts. With no end left to blame,
  // the next refusal ends the recording, and that fresh end makes another try worthwhile.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(streams.isWorthAnotherTry(link(4))).toBe(true);
  expect(recording.end).toHaveBeenCalledOnce();
});

// The login 'eve' is noted nowhere and still has to be told apart by its address. Portal addresses
// carry no login, so there the noted portal decides, even across servers.
it.each([
  ['of an account', url(1), url(2), true],
  [
    'with a login that no source has',
    url(1, 'eve'),
    'http://tv.example:8080/movie/eve/se%20cret/2.mkv',
    true,
  ],
  ['of another account', url(1), url(2, 'eve'), false],
  ['of a portal', 'http://box.example/play/a1/1.ts', 'http://box.example/play/b2/2.ts', true],
  ['from another server of a portal', 'http://box.example/play/a1/1.ts', 'http://cdn.example/3.ts', true],
  ['of another box', 'http://box.example/play/a1/1.ts', 'http://box.example/play/d4/4.ts', false],
  ['that anybody may watch', 'http://free.example/live/1.ts', 'http://free.example/live/2.ts', false],
])('asks again for a stream %s while the one before may count', async (_name, before, next, isAskedAgain) => {
  const connections = TestBed.inject(AccountConnections);
  connections.notePortal('http://box.example/play/d4/4.ts', 'second box');
  for (const path of ['box.example/play/a1/1.ts', 'cdn.example/3.ts'])
    connections.notePortal(`http://${path}`, 'box');
  // Nothing has ended yet, so the answer is false in each row, whatever the account.
  expect(streams.isWorthAnotherTry(next)).toBe(false);
  watch(before);
  expect(streams.isWorthAnotherTry(next)).toBe(isAskedAgain);
  // An end counts while its age is below 30 000 ms, so at exactly that age it is over.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(streams.isWorthAnotherTry(next)).toBe(false);
});

it('knows how long a server counts once that has let a refused stream in', async () => {
  // Steps by whole seconds. Each question that is answered with yes also notes `url(3)` as the
  // refused stream, which the last part of the test builds on.
  const timeUntilRefusal = async (): Promise<number> => {
    watch(url(1));
    const start = Date.now();
    while (streams.isWorthAnotherTry(url(3))) await vi.advanceTimersByTimeAsync(1000);
    return Date.now() - start;
  };
  watch(url(1));
  streams.isWorthAnotherTry(url(2));
  await vi.advanceTimersByTimeAsync(20_000);
  // Let in 20 seconds after the end: 1.5 × 20 000 + 5000 gives a counting time of 35 000 ms.
  streams.noteStart(url(2));
  expect(await timeUntilRefusal()).toBe(35_000);
  // Another channel plays: nobody knows how long this one would have been refused.
  streams.noteStart(url(4));
  expect(await timeUntilRefusal()).toBe(35_000);
});

it('lets accounts with two streams change channels twice', () => {
  noteAccount('two', '2');
  watch(url(1, 'two'));
  // With room for two, the last end but one decides. There is a single recent end so far, so
  // nothing is in the way; the second one changes that.
  expect(streams.isWorthAnotherTry(url(2, 'two'))).toBe(false);
  watch(url(2, 'two'));
  expect(streams.isWorthAnotherTry(url(3, 'two'))).toBe(true);
});

it('remembers over a reload that something played', () => {
  streams.add({ streamUrl: url(1), end: () => undefined });
  // The stream is still open at this moment, so the current time is stored as its end.
  window.dispatchEvent(new Event('pagehide'));
  // Drops the service with all it has learned; the new one has just the stored time to go by.
  TestBed.resetTestingModule();
  expect(TestBed.inject(AccountStreams).isWorthAnotherTry(url(2))).toBe(true);
});

it('tries out no stream that could disturb another one, and believes no refusal right after one', async () => {
  const ask = vi.fn(async () => ({ status: 403 }));
  report(session('window'));
  // The effect must have seen the window open, or its absence later would not be noted as an end.
  TestBed.tick();
  expect(await streams.tryOut(url(2), ask)).toBeUndefined();
  expect(ask).not.toHaveBeenCalled();
  expect(await streams.tryOut(url(2, 'bob'), ask)).toEqual({ status: 403 });
  // Goes past the service, as when the window is closed by hand, so the effect alone can note the
  // end.
  await close('window');
  TestBed.tick();
  expect(await streams.tryOut(url(2), ask)).toBeUndefined();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await streams.tryOut(url(2), ask)).toEqual({ status: 403 });
  // Neither counts what was refused, nor is there doubt about an account that has ended.
  expect(await streams.tryOut(url(2), ask)).toEqual({ status: 403 });
  // An account that has expired refuses for that reason, so the 403 is believed although a stream
  // has just ended.
  noteAccount('bob', '1', 'Expired');
  watch(url(1, 'bob'));
  expect(await streams.tryOut(url(2, 'bob'), ask)).toEqual({ status: 403 });
});

it('opens a window again until the server has forgotten the stream before, under one card and at new addresses', async () => {
  const { activeSession } = TestBed.inject(ExternalPlaybackService);
  report(session('first'));
  let tries = 0;
  // The number shows after which try an address was fetched: 'link 1' follows the first failure.
  vi.spyOn(TestBed.inject(PortalLinks), 'find').mockImplementation(async () => `link ${tries}`);
  const addresses: unknown[] = [];
  const open = async (freshUrl?: string): Promise<ExternalPlayerSession> => {
    addresses.push(freshUrl);
    const next = session(`try ${++tries}`, { streamUrl: url(2) });
    report({ ...next, status: 'launching' });
    if (tries === 3) return next;
    // Fails as a player would, with news of an error and then the one message for which
    // `openWindow` tries again.
    report({ ...next, status: 'error', canClose: false });
    throw new Error(NOT_PLAYED);
  };
  const opening = streams.openWindow('mpv', { url: url(2), portalLink: { cmd: 'ch/2' } }, open);
  const shown: unknown[] = [];
  for (let count = 0; count < 2; count++) {
    // Stops one millisecond before the next try, when the failed one would show if the card did
    // not go on as launching.
    await vi.advanceTimersByTimeAsync(STREAM_RETRY_MS - 1);
    shown.push(activeSession()?.status);
    await vi.advanceTimersByTimeAsync(1);
  }
  expect(await opening).toMatchObject({ id: 'try 3', status: 'playing' });
  expect(shown).toEqual(['launching', 'launching']);
  expect(addresses).toEqual([undefined, 'link 1', 'link 2']);

  await close('try 3');
  TestBed.tick();
  // No earlier stream is counted by now, so the first failure is thrown without a wait.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect(
    streams.openWindow('mpv', { url: url(3) }, () => Promise.reject(new Error(NOT_PLAYED))),
  ).rejects.toThrow(NOT_PLAYED);
});

it('asks a portal no further for an address when its player is closed', async () => {
  watch(url(1));
  // Runs past its first check at once, so it is already waiting when `endAddress` makes the
  // request outdated. The false comes from the check after the wait.
  const isAskedAgain = streams.beginAddress().waitForRoom(url(1));
  streams.endAddress();
  await vi.advanceTimersByTimeAsync(STREAM_RETRY_MS);
  expect(await isAskedAgain).toBe(false);
});
