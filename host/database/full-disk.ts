import { existsSync, statSync, statfsSync } from 'node:fs';
import { dirname } from 'node:path';

const SQLITE_IOERR = 10;
const SQLITE_FULL = 13;
/** With less room SQLite fails in ways that don't speak of it. */
const HARDLY_ANY_ROOM = 2 ** 20;

/** An error that a full disk has caused says so, and where; any other stays what it was. */
export function nameFullDisk(error: unknown, folder: string): unknown {
  if (!isFullDisk(error, folder)) return error;
  return Object.assign(
    new Error(
      `The disk ${diskOf(folder)} is full. Make room on it: Tivox keeps its data there, in ${folder}`,
    ),
    { code: 'storage-full' },
  );
}

function isFullDisk(error: unknown, folder: string): boolean {
  const { code, errcode = 0 } = (error ?? {}) as { code?: string; errcode?: number };
  if (code === 'ENOSPC' || (errcode & 0xff) === SQLITE_FULL) return true;
  if ((errcode & 0xff) !== SQLITE_IOERR) return false;
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize < HARDLY_ANY_ROOM;
}

/** The topmost folder on the same disk: where it is mounted, or its letter. */
function diskOf(folder: string): string {
  let top = folder;
  while (!existsSync(top)) top = dirname(top);
  const { dev } = statSync(top);
  while (dirname(top) !== top && statSync(dirname(top)).dev === dev) top = dirname(top);
  return top;
}
