/*
 * Plays a film from a local server in a real mpv and checks what the sessions report, store and
 * close. The server notes each request, so a test can see which headers came with which address.
 * The sessions, their events and the stored positions are shared by all tests, so a test that
 * compares the whole list of events must run first or empty it.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, onTestFinished } from 'vitest';
import type { ExternalPlayerSession, PlaybackPosition } from '../../../common/players/player-records.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import { MpvProcess } from './mpv-process.ts';
import { WatchedStreams } from '../watched-streams.ts';
import { PlayerSessions } from './player-sessions.ts';

const film = readFileSync(new URL('../../../demo/media/film.mp4', import.meta.url));
/**
 * Never emptied, so a test that looks for its request uses an address that no other test asks for
 * before it.
 */
const asked: { url?: string; headers: IncomingHttpHeaders }[] = [];
const server = createServer(({ url, headers }, response) => {
  asked.push({ url, headers });
  // No answer at all keeps mpv in the state of opening, neither playing nor failed.
  if (url?.startsWith('/silent')) return;
  if (!url?.startsWith('/film.mp4')) return void response.writeHead(404).end();
  // A request for "bytes=500-" starts at 500, and one without a range at 0. mpv needs this to
  // begin in the middle of the film.
  const from = Number(/^bytes=(\d+)-/.exec(headers.range ?? '')?.[1] ?? 0);
  response.writeHead(206, {
    'Content-Type': 'video/mp4',
    'Content-Range': `bytes ${from}-${film.length - 1}/${film.length}`,
  });
  response.end(film.subarray(from));
});
const headersOf = (wanted: string) => asked.find(({ url }) => url === wanted)?.headers;
let address: string;

const events: string[] = [];
const stored: PlaybackPosition[] = [];
/**
 * Keeps just the position of whatever is asked, in place of real database threads.
 */
const database = {
  ask: async (_name: string, _playlist: string, position: PlaybackPosition) => void stored.push(position),
} as unknown as DatabaseThreads;
/**
 * Session updates are noted by their status and all other events by their name, so one list shows
 * the order of both.
 */
const sessions = new PlayerSessions(
  database,
  (name, event) =>
    events.push(name === 'onExternalPlayerSessionUpdate' ? (event as ExternalPlayerSession).status : name),
  new WatchedStreams(),
);
/**
 * Saves before it looks, so that each poll sees a fresh position.
 */
const lastPosition = async () => {
  await sessions.savePositions();
  return stored.at(-1)?.positionSeconds;
};
const contentInfo = { playlistId: 'p', contentXtreamId: 7, contentType: 'vod' } as const;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // Requests to /silent are never answered, so their connections would otherwise stay open.
  server.closeAllConnections();
  server.close();
});

/**
 * The status is null where mpv is not installed, and the tests are then skipped.
 */
const hasMpv = spawnSync('mpv', ['--version']).status === 0;

describe.skipIf(!hasMpv)('mpv', () => {
  // Leaves out the user's own configuration, and needs neither a window nor a sound device.
  const mpv = new MpvProcess('', ['--no-config', '--vo=null', '--ao=null']);
  const play = (path: string, title: string, startTime: number) => {
    // mpv separates header fields by commas, so the one in "a,b" arrives only if it was escaped.
    const headers = { Cookie: `title=${title}`, 'X-List': 'a,b' };
    return sessions.play('mpv', mpv, { url: address + path, title, headers, startTime }, { contentInfo });
  };

  it('plays one film after the other, each with its own headers, and keeps where they were left', async () => {
    // A shell would act on this title; it has to arrive unchanged.
    const first = await play('/film.mp4?1', 'First; $(exit)', 60);
    expect(first.status).toBe('playing');
    expect(headersOf('/film.mp4?1')).toMatchObject({ cookie: 'title=First; $(exit)', 'x-list': 'a,b' });
    await expect.poll(lastPosition).toBeGreaterThanOrEqual(60);
    expect(stored.at(-1)).toMatchObject({ ...contentInfo, durationSeconds: 120 });
    expect(events).toEqual(['launching', 'playing', 'onPlaybackPositionUpdate']);

    const second = await play('/film.mp4?2', 'Second', 90);
    expect(headersOf('/film.mp4?2')).toMatchObject({ cookie: 'title=Second' });
    // The second film took the first one's place in the same mpv. Closing the first session now
    // gives null and must not end the player, which the next poll confirms.
    expect(await sessions.close(first.id)).toBeNull();
    await expect.poll(lastPosition).toBeGreaterThanOrEqual(90);
    expect(await sessions.close(second.id)).toMatchObject({ status: 'closed', canClose: false });
    expect(mpv.isRunning).toBe(false);
    expect(events.at(-1)).toBe('closed');
  });

  it('comes to the end of a film, also on a machine without sound', async () => {
    // Has no --ao=null, unlike the others, so mpv must itself fall back where there is no sound
    // device.
    const player = new MpvProcess('', ['--no-config', '--vo=null', '--volume=0']);
    // Starts at 119 of 120 seconds, so the end comes soon.
    const film = { url: `${address}/film.mp4?3`, title: '', headers: {}, startTime: 119 };
    expect((await sessions.play('mpv', player, film, {})).status).toBe('playing');
    await expect.poll(() => events.at(-1)).toBe('closed');
  });

  it('says why nothing plays', async () => {
    events.length = 0;
    // Keeps mpv from passing the failed address on to a helper for web pages.
    const failing = new MpvProcess('', ['--no-config', '--vo=null', '--ytdl=no']);
    const stream = { url: `${address}/none`, title: '', headers: {} };
    await expect(sessions.play('mpv', failing, stream, {})).rejects.toThrow("The stream can't be played");
    const missing = new MpvProcess('/not/there/mpv', []);
    await expect(sessions.play('mpv', missing, stream, {})).rejects.toThrow('/not/there/mpv was not found');
    expect(events).toEqual(['launching', 'error', 'launching', 'error']);
  });

  it('goes on when the program ends, unless it shows nothing yet', async () => {
    const players = ['/film.mp4', '/silent'].map((path) => {
      const player = new MpvProcess('', ['--no-config', '--vo=null', '--ao=null']);
      const session = sessions.play('mpv', player, { url: address + path, title: '', headers: {} }, {});
      return { player, session };
    });
    const { id } = await players[0].session;
    // Once the request has arrived, the second mpv surely runs and waits for its stream.
    await expect.poll(() => headersOf('/silent')).toBeDefined();
    await sessions.end();
    expect(players.map(({ player }) => player.isRunning)).toEqual([true, false]);
    // This player outlives sessions.end, so it has to be closed by hand.
    await sessions.close(id);
  });

  it('may be closed by the user before anything plays', async () => {
    const player = new MpvProcess('', ['--no-config', '--vo=null', '--ao=null']);
    const stream = { url: `${address}/silent?2`, title: '', headers: {} };
    const opening = sessions.play('mpv', player, stream, {});
    await expect.poll(() => headersOf('/silent?2')).toBeDefined();
    // The player's own promise rejects here, yet the session resolves as closed: the user's wish
    // is no failure.
    await player.close();
    expect(await opening).toMatchObject({ status: 'closed' });
  });

  it('is started once for two streams in quick succession, and may die while it is told to end', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'tivox-player-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const program = join(folder, 'mpv');
    // exec keeps the process id, so the file beside the script gets one line for each start, with
    // the id of mpv itself.
    writeFileSync(program, '#!/bin/sh\necho $$ >> "$0.ids"\nexec mpv "$@"\n', { mode: 0o755 });
    const player = new MpvProcess(program, ['--no-config', '--vo=null', '--ao=null']);
    const stream = { url: `${address}/film.mp4`, title: '', headers: {} };
    // The first stream may be replaced before it opens. Its rejection is caught at once, and
    // either outcome is accepted.
    const first = sessions.play('mpv', player, stream, {}).catch((error: Error) => error.message);
    // Polls each millisecond to ask for the second stream while mpv may still be starting. Both
    // calls then wait for the same socket.
    await expect.poll(() => player.isRunning, { interval: 1 }).toBe(true);
    const { id } = await sessions.play('mpv', player, stream, {});
    await first;
    const ids = readFileSync(`${program}.ids`, 'utf8').trim().split('\n');
    expect(ids).toHaveLength(1);

    // The exit can't be noticed while this thread is blocked, so the player still counts as
    // running when it is told to quit. Closing has to succeed all the same.
    process.kill(Number(ids[0]), 'SIGKILL');
    // It is gone before this process can notice.
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 200);
    expect(await sessions.close(id)).toMatchObject({ status: 'closed' });
  });
});
