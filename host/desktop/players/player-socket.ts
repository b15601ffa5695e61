import { mkdir, mkdtemp } from 'node:fs/promises';
import { connect } from 'node:net';
import type { Socket } from 'node:net';
import { homedir, tmpdir } from 'node:os';
import { basename, join } from 'node:path';

/** Where a player may listen. Only the user may enter it. */
export async function createSocketFolder(program: string): Promise<string> {
  const place = placeFor(program);
  await mkdir(place, { recursive: true });
  return mkdtemp(join(place, 'tivox-player-'));
}

/** Programs from Snap and Flatpak have a `/tmp` of their own, and one folder that they share with the user for certain. */
function placeFor(program: string): string {
  const [, snap] = /\/snap\/bin\/([\w-]+)/.exec(program) ?? [];
  if (snap) return join(homedir(), 'snap', snap, 'common');
  const [, flatpak] = /\/flatpak\/exports\/bin\/([\w.-]+)$/.exec(program) ?? [];
  return flatpak ? join(homedir(), '.var', 'app', flatpak) : tmpdir();
}

export const socketIn = (folder: string): string =>
  process.platform === 'win32' ? `\\\\.\\pipe\\${basename(folder)}` : join(folder, 'socket');

/** Undefined while nobody listens. */
export function connectTo(path: string): Promise<Socket | undefined> {
  return new Promise((resolve) => {
    const socket = connect(path, () => resolve(socket.setEncoding('utf8').unref()));
    // The end of the player is noticed by its process.
    socket.on('error', () => resolve(undefined));
  });
}
