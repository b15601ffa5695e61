/*
 * Runs `prepareBrowserPreferences` on profiles in new folders and compares the `Preferences` file
 * it leaves behind, once without an earlier file and once with a noted window place.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { newFolder } from '../../database/test-library.ts';
import { prepareBrowserPreferences } from './browser-preferences.ts';

const address = 'http://127.0.0.1:8484/';

function prepared(profile: string): unknown {
  prepareBrowserPreferences(profile, address);
  return JSON.parse(readFileSync(join(profile, 'Default', 'Preferences'), 'utf8'));
}

/** No offers to save passwords or to translate the page, and the user says where a list is saved. */
const quiet = {
  credentials_enable_service: false,
  translate: { enabled: false },
  download: { prompt_for_download: true },
  download_bubble: { partial_view_enabled: false },
};

it('lets Chromium offer nothing of its own, from the first start on', () => {
  // Nothing here creates the `browser` folder, so the function has to make the whole path.
  expect(prepared(join(newFolder(), 'browser'))).toEqual(quiet);
});

it('gives Chromium the place of the window where it looks for it, and only once', () => {
  const profile = newFolder();
  mkdirSync(join(profile, 'Default'));
  const place = { left: 301, top: 220, right: 1401, bottom: 920, maximized: false };
  const noted = { '127': { '0': { '0': { '1_/': place } } }, other: {} };
  const stored = { browser: { app_window_placement: noted }, kept: 1 };
  writeFileSync(join(profile, 'Default', 'Preferences'), JSON.stringify(stored));
  const found = {
    browser: { app_window_placement: { other: {}, '127.0.0.1_/': place } },
    kept: 1,
    ...quiet,
  };
  expect(prepared(profile)).toEqual(found);
  // The second run finds no `127` branch any more and must leave the restored entry as it is.
  expect(prepared(profile)).toEqual(found);
});
