/*
 * Checks which player folders a later start clears away, and that a player which can't be found
 * leaves none. Each test has a temporary folder of its own that TMPDIR points to, so the code
 * under test looks nowhere else.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { MpvProcess } from './mpv-process.ts';
import { createPlayerFolder, removeLeftPlayerFolders, socketOf } from './player-folder.ts';
import { VlcProcess } from './vlc-process.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tivox-player-'));
  vi.stubEnv('TMPDIR', folder);
  return () => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  };
});

it('removes what players have left, and nothing that one may still need', async () => {
  const running = await createPlayerFolder('mpv');
  // Something answers on this socket, so the folder must stay even with the old date it gets
  // below.
  const server = createServer().listen(socketOf(running));
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const starting = await createPlayerFolder('mpv');
  const other = join(folder, 'tivox-mpv-notes');
  mkdirSync(other);

  const killed = await createPlayerFolder('mpv');
  const listenAndDie = `require('net').createServer().listen(process.argv[1], () => process.kill(process.pid, 'SIGKILL'))`;
  // A process that is killed can't remove its socket. The file stays and refuses connections,
  // which marks the folder as left although it is new.
  spawnSync(process.execPath, ['-e', listenAndDie, socketOf(killed)]);
  expect(readdirSync(killed)).toEqual(['socket']);
  const old = await createPlayerFolder('vlc');
  // Without a socket only age decides, so old goes and starting stays. The name of other ends in
  // five letters where six are expected, so its age does not matter.
  for (const path of [running, old, other]) utimesSync(path, 0, 0);

  await removeLeftPlayerFolders();
  expect(
    readdirSync(folder)
      .map((name) => join(folder, name))
      .sort(),
  ).toEqual([running, starting, other].sort());
});

it.each([MpvProcess, VlcProcess])('leaves no address behind where there is no player: %o', async (Player) => {
  const stream = { url: 'http://tv.test/login', title: '', headers: {} };
  await expect(new Player('/not/there', []).play(stream, () => {})).rejects.toThrow('was not found');
  expect(readdirSync(folder)).toEqual([]);
});
