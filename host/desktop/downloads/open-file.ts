import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { DownloadActionResult } from '../../../common/downloads/download.ts';
import { exists } from './file-place.ts';

/** An operation of the page on a file: it opens nothing but what Tivox has stored. */
export const withOwnFile =
  (action: (path: string) => Promise<void>, isOwn: (path: string) => boolean) =>
  async (path: string): Promise<DownloadActionResult> => {
    if (!isOwn(path) || !(await exists(path))) return { success: false, reason: 'file-missing' };
    await action(path);
    return { success: true };
  };

/** Opens a file with the program that the user's system has for it. */
export function openFile(path: string): Promise<void> {
  if (process.platform === 'darwin') return run('open', path);
  if (process.platform === 'win32') return run('explorer.exe', path);
  return run('xdg-open', path);
}

/** Shows a file in its folder. */
export async function revealFile(path: string): Promise<void> {
  if (process.platform === 'darwin') return run('open', '-R', path);
  if (process.platform === 'win32') return run('explorer.exe', '/select,', path);
  // A comma would begin another one.
  const url = pathToFileURL(path).href.replaceAll(',', '%2C');
  const manager = ['--dest=org.freedesktop.FileManager1', '/org/freedesktop/FileManager1'];
  const show = ['org.freedesktop.FileManager1.ShowItems', `array:string:${url}`, 'string:'];
  try {
    await run('dbus-send', '--session', '--print-reply', ...manager, ...show);
  } catch {
    await run('xdg-open', dirname(path));
  }
}

/** Arguments go to the program as they are, never through a shell. */
async function run(program: string, ...args: string[]): Promise<void> {
  const child = spawn(program, args, { stdio: 'ignore' });
  // Some of these programs go on as long as what they have opened.
  const code = await Promise.race([
    once(child, 'exit').then(([exitCode]) => exitCode as number | null),
    new Promise<0>((resolve) => setTimeout(resolve, 2000, 0).unref()),
  ]);
  child.unref();
  // The file manager of Windows ends with 1 although all went well.
  if (code !== 0 && process.platform !== 'win32') throw new Error(`${program} could not open it`);
}
