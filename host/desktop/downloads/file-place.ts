import { link, lstat, open, rename, statfs, unlink } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { hostText, type HostText } from '../../../common/text/host-texts.ts';

/** Beside the finished file's name, so that nothing half-finished looks whole. */
export const partOf = (path: string): string => `${path}.part`;

/** A name in the folder that no file and no other download has; its part is there then. */
export async function reservePlace(
  folder: string,
  { stem, ending }: { stem: string; ending: string },
  isTaken: (path: string) => boolean,
): Promise<string> {
  for (let number = 1; ; number++) {
    const path = join(folder, `${stem}${number > 1 ? ` (${number})` : ''}${ending}`);
    if (isTaken(path) || (await exists(path))) continue;
    try {
      await (await open(partOf(path), 'wx')).close();
      return path;
    } catch (error) {
      if (codeOf(error) !== 'EEXIST') throw error;
    }
  }
}

/** Gives a whole file its name, or the next free one when another file has that by now. Answers where it is. */
export async function finishFile(path: string, ending: string): Promise<string> {
  const { dir, name } = parse(path);
  for (let number = 1; ; number++) {
    const target = join(dir, `${name}${number > 1 ? ` (${number})` : ''}${ending}`);
    if (await giveName(partOf(path), target)) return target;
  }
}

/** Answers false when there is another file. */
async function giveName(part: string, path: string): Promise<boolean> {
  try {
    // Unlike renaming, this never replaces a file.
    await link(part, path);
  } catch (error) {
    if (codeOf(error) !== 'EEXIST') {
      // Disks for cameras and sticks know no second names.
      if (await exists(path)) return false;
      await rename(part, path);
      return true;
    }
    const [own, other] = await Promise.all([lstat(part), lstat(path)]);
    // The same one: the program was ended before the next step.
    if (own.ino !== other.ino || own.dev !== other.dev) return false;
  }
  await unlink(part);
  return true;
}

export async function exists(path: string): Promise<boolean> {
  return lstat(path).then(
    () => true,
    () => false,
  );
}

export const codeOf = (error: unknown): string | undefined => (error as NodeJS.ErrnoException | null)?.code;

/** Whether so many more bytes can be stored in the folder. */
export async function hasSpace(folder: string, bytes: number): Promise<boolean> {
  return statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize >= bytes,
    () => false,
  );
}

/** Whether the disk is full or was taken out. Other files would fare no better, and it may pass. */
export const lacksSpace = (error: unknown): boolean =>
  ['ENOSPC', 'EDQUOT', 'ENOENT'].includes(codeOf(error) ?? '');

/** What the user can do something about, when writing into the folder failed. */
export function fileFailureText(error: unknown, folder: string): string | undefined {
  const texts: Partial<Record<string, HostText>> = {
    ENOSPC: 'The disk is full',
    EDQUOT: 'The disk is full',
    ENOENT: "The folder {{folder}} isn't there",
    EACCES: "The folder {{folder}} can't be written to",
    EPERM: "The folder {{folder}} can't be written to",
    EROFS: "The folder {{folder}} can't be written to",
    EFBIG: 'The file is too large for this disk',
  };
  const text = texts[codeOf(error) ?? ''];
  return text && hostText(text, { folder });
}
