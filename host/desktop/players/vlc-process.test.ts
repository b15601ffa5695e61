import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { VlcProcess } from './vlc-process.ts';

/** Answers as VLC does, some time after its start. The length of a stream is the number in its address. */
const STAND_IN = `#!${process.execPath}
const { createServer } = require('node:net');
const path = process.argv.find((arg) => arg.startsWith('--rc-unix=')).slice('--rc-unix='.length);
let stream;
const answers = {
  status: () => '( ' + (stream ? 'play state: 3' : 'stop state: 5') + ' )\\r\\nstatus: returned 0 (no error)',
  stats: () => '| video decoded    :        9\\r\\nstats: returned 0 (no error)',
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

it('gives the next stream to a VLC that has just been started', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tivox-player-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'vlc.cjs');
  writeFileSync(program, STAND_IN, { mode: 0o755 });
  const vlc = new VlcProcess(program, []);
  const lengths: (number | undefined)[] = [];
  const play = (length: number) =>
    vlc.play({ url: `http://tv.test/${length}`, title: '', headers: {} }, (_, seconds) =>
      lengths.push(seconds),
    );

  const first = play(100).catch((error: Error) => error.message);
  await expect.poll(() => vlc.isRunning, { interval: 1 }).toBe(true);
  const { status, ended } = await play(200);
  expect(status).toBe('playing');
  expect(await first).toBe('Another stream was opened in its place');
  expect(lengths).toEqual([200]);
  await vlc.close();
  await ended;
});
