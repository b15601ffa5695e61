/*
 * Checks that a key press gets its meaning from its name first, and from the platform's table of
 * codes where the name says nothing.
 */
import { expect, it } from 'vitest';
import { normalizeRemoteKey, type RemoteKeyAction } from './remote-keys.service';
import type { TvPlatform } from './tv-runtime.service';

// Code 412 is the menu on `webos`, yet `MediaRewind` with that code stays a rewind there; with an
// empty name on `tizen` the code decides.
it.each<[string, number, TvPlatform, RemoteKeyAction | null]>([
  ['Enter', 0, 'browser', 'ok'],
  ['ArrowUp', 40, 'tizen', 'up'],
  ['Escape', 27, 'webos', 'back'],
  [' ', 32, 'fire-tv', 'playpause'],
  ['XF86Back', 10009, 'tizen', 'back'],
  ['XF86Back', 10009, 'webos', null],
  ['GoBack', 461, 'webos', 'back'],
  ['Unidentified', 4, 'android-tv', 'back'],
  ['Unidentified', 19, 'fire-tv', 'up'],
  ['Pause', 19, 'tizen', 'playpause'],
  ['MediaRewind', 412, 'webos', 'rewind'],
  ['', 412, 'tizen', 'rewind'],
  ['', 417, 'webos', 'forward'],
  ['Unidentified', 228, 'fire-tv', 'forward'],
  ['a', 65, 'android-tv', null],
])('%s (%i) on %s means %s', (key, keyCode, platform, action) =>
  expect(normalizeRemoteKey({ key, keyCode }, platform)).toBe(action),
);
