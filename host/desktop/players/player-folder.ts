import { lstat, mkdtemp, readdir, rm } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { hostLog } from '../../host-log.ts';
import type { PlayerName } from './player-process.ts';

const NAME = /^tivox-(?:mpv|vlc)-\w{6}$/;
const DAY_MS = 24 * 60 * 60 * 1000;

/** Only the user may enter it: what a player reads there holds logins. */
export const createPlayerFolder = (player: PlayerName): Promise<string> =>
  mkdtemp(join(tmpdir(), `tivox-${player}-`));

/** Where the player of this folder listens. */
export const socketOf = (folder: string): string =>
  process.platform === 'win32' ? `\\\\.\\pipe\\${basename(folder)}` : join(folder, 'socket');

export async function removePlayerFolder(folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true }).catch(() => {});
}

/** Players go on when the program ends, and read their files again with each round. So these go at a later start. */
export async function removeLeftPlayerFolders(): Promise<void> {
  try {
    const names = (await readdir(tmpdir())).filter((name) => NAME.test(name));
    for (const folder of names.map((name) => join(tmpdir(), name))) {
      if (await isLeft(folder)) await removePlayerFolder(folder);
    }
  } catch (error) {
    hostLog.error('What players have left was not removed', error);
  }
}

async function isLeft(folder: string): Promise<boolean> {
  const about = await lstat(folder).catch(() => undefined);
  if (!about?.isDirectory() || about.uid !== (process.getuid?.() ?? about.uid)) return false;
  const failure = await new Promise<string | undefined>((resolve) => {
    const socket = connect(socketOf(folder), () => resolve(void socket.destroy()));
    socket.on('error', ({ code }: NodeJS.ErrnoException) => resolve(code));
  });
  // Without a socket the player may only just be starting, or never have one.
  return failure === 'ECONNREFUSED' || (failure === 'ENOENT' && Date.now() - about.mtimeMs > DAY_MS);
}
