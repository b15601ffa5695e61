/*
 * Checks on a real preferences file that the noted place moves from nested levels to the plain
 * host name, while everything else in the file stays.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { newFolder } from '../../database/test-library.ts';
import { restoreWindowPlace } from './window-place.ts';

it('gives Chromium the place of the window where it looks for it, and only once', () => {
  const profile = newFolder();
  const address = 'http://127.0.0.1:8484/';
  const file = join(profile, 'Default', 'Preferences');
  restoreWindowPlace(profile, address);

  // Would throw if the first call had already made the folder.
  mkdirSync(join(profile, 'Default'));
  const place = { left: 301, top: 220, right: 1401, bottom: 920, maximized: false };
  const noted = { '127': { '0': { '0': { '1_/': place } } }, other: {} };
  writeFileSync(file, JSON.stringify({ browser: { app_window_placement: noted }, kept: 1 }));
  restoreWindowPlace(profile, address);
  const found = { browser: { app_window_placement: { other: {}, '127.0.0.1_/': place } }, kept: 1 };
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(found);

  // The level "127" is gone by now, so nothing is found to move.
  restoreWindowPlace(profile, address);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(found);
});
