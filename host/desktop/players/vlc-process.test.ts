/*
 * Plays streams through a script that answers like VLC, so that real processes, the socket and the
 * polling take part. Each run of the script notes its process id, by which the tests count how
 * many players were started and how many still live. The first test works on VlcProcess alone, the
 * second through the operations and PlayerSessions. What a stream does is set by the number at the
 * end of its address.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { NOT_PLAYED } from '../../../common/players/not-played.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import type { HostSettings } from '../settings-operations.ts';
import { WatchedStreams } from '../watched-streams.ts';
import { externalPlayerOperations } from './external-player-operations.ts';
import { PlayerSessions } from './player-sessions.ts';
import { VlcProcess } from './vlc-process.ts';

/** Answers as VLC does in German, some time after its start. The length of a stream is the number in its address; 0 can't be played. */
const STAND_IN = `#!/bin/sh
':' // ; exec '${process.execPath}' "$0" "$@"
const { createServer } = require('node:net');
require('node:fs').appendFileSync(__filename + '.ids', process.pid + ' ');
const path = process.argv.find((arg) => arg.startsWith('--rc-unix=')).slice('--rc-unix='.length);
let stream;
const answers = {
  status: () => '( ' + (stream && !stream.endsWith('/0') ? 'play state: 3' : 'stop state: 5') + ' )\\r\\nstatus: returned 0 (no error)',
  stats: () => '+-[Eingehend]\\r\\n| Abbrüche  :        0\\r\\n|\\r\\n+-[Videodecodierung]\\r\\n| Video dekodiert  :        9\\r\\nstats: returned 0 (no error)',
  get_time: () => 1,
  get_length: () => stream?.split('/').at(-1) ?? 0,
  stop: () => ((stream = undefined), 'stop: returned 0 (no error)'),
  clear: () => 'clear: returned 0 (no error)',
  add: (url) => ((stream = url), 'add: returned 0 (no error)'),
};
const server = createServer((socket) =>
  socket.on('data', (line) => {
    const [name, url] = String(line).trim().split(' ');
    socket.write(answers[name](url) + '\\r\\n');
  }),
);
setTimeout(() => server.listen(path), 300);
`;

/**
 * The script is started directly by its path, so it must be executable, and `.cjs` lets Node take
 * its `require` calls. Its `.ids` file lands in the same folder and goes with it when the test
 * ends.
 */
function createStandIn(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tivox-player-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'vlc.cjs');
  writeFileSync(program, STAND_IN, { mode: 0o755 });
  return program;
}

it('gives the next stream to a VLC that has just been started', async () => {
  const program = createStandIn();
  const vlc = new VlcProcess(program, []);
  const lengths: (number | undefined)[] = [];
  const play = (length: number) =>
    vlc.play({ url: `http://tv.test/${length}`, title: '', headers: {} }, (_, seconds) =>
      lengths.push(seconds),
    );

  // The catch is attached at once, since this play may reject while the test still waits for
  // something else.
  const first = play(100).catch((error: Error) => error.message);
  // The script listens only 300 ms after its start. Polling each millisecond catches the time when
  // the process runs but has not answered yet, so the second play comes before the first stream is
  // handed over.
  await expect.poll(() => vlc.isRunning, { interval: 1 }).toBe(true);
  const { ended } = await play(200);
  expect(await first).toBe('Another stream was opened in its place');
  // A single 200 shows that the first stream never reached the player. The next poll would come
  // half a second later.
  expect(lengths).toEqual([200]);
  await vlc.close();
  await ended;
});

function isRunning(id: number): boolean {
  try {
    // Signal 0 is not delivered; it only checks that the process exists, and throws if it does
    // not.
    return process.kill(id, 0);
  } catch {
    return false;
  }
}

it('leaves no window behind where a stream fails and is tried again', async () => {
  const vlcPlayerPath = createStandIn();
  const settings = { current: { vlcPlayerPath, vlcPlayerArguments: '', vlcReuseInstance: false } };
  const sessions = new PlayerSessions({} as DatabaseThreads, () => {}, new WatchedStreams());
  const { openInVlc } = externalPlayerOperations(settings as HostSettings, sessions);
  // The script reports an address ending in `/0` as stopped, which is given up after three polls.
  const fail = () => expect(openInVlc('http://tv.test/0', '', '')).rejects.toThrow(NOT_PLAYED);
  await Promise.all([fail(), fail()]);
  await openInVlc('http://tv.test/100', '', '');
  // Each id is followed by a blank. Without the trim the last piece would become 0, which stands
  // for the test's own process group and would count as running.
  const ids = readFileSync(`${vlcPlayerPath}.ids`, 'utf8').trim().split(' ').map(Number);
  // Three streams, but two processes: the last stream went to a player that was already there.
  expect(ids).toHaveLength(2);
  await expect.poll(() => ids.filter(isRunning)).toHaveLength(1);
  for (const { id } of sessions.open) await sessions.close(id);
});
