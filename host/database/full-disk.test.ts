/*
 * Checks which errors are turned into one that names the full disk, and that others come back as
 * the same object.
 */
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { nameFullDisk } from './full-disk.ts';
import { newFolder } from './test-library.ts';

it.each([
  ['when SQLite says so', { errcode: 13, message: 'database or disk is full' }, true],
  ['when the system says so', { code: 'ENOSPC', message: 'no space left on device, mkdir' }, true],
  ['but no other trouble', { errcode: 4874, message: 'disk I/O error' }, false],
])('names the disk and the folder %s', (_, error, isNamed) => {
  const folder = join(newFolder(), 'not there yet');
  const named = { code: 'storage-full', message: expect.stringContaining(folder) };
  // 4874 & 0xff is 10, an I/O error, so the free room is measured, which needs a folder that
  // exists.
  if (isNamed) expect(nameFullDisk(error, folder)).toMatchObject(named);
  else expect(nameFullDisk(error, join(folder, '..'))).toBe(error);
});
