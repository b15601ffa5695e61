import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { VlcProcess } from './vlc-process.ts';

/** Answers as VLC does, some time after its start. The length of a stream is the number in its address. */
const STAND_IN = `#!${process.execPath}
const { createServer } = require('node:http');
const option = (name) => process.argv.find((arg) => arg.startsWith(name + '=')).slice(name.length + 1);
let stream = process.argv.find((arg) => arg.startsWith('http://'));
let currentplid = 4;
const server = createServer((request, response) => {
  const { searchParams } = new URL(request.url, 'http://vlc');
  if (searchParams.get('command') === 'in_play') {
    stream = searchParams.get('input');
    currentplid++;
  }
  const length = Number(stream.split('/').at(-1));
  const stats = { decodedvideo: 9, decodedaudio: 9 };
  response.end(JSON.stringify({ state: 'playing', currentplid, time: 1, length, stats }));
});
setTimeout(() => server.listen(option('--http-port'), '127.0.0.1'), 300);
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
