/*
 * Feeds made-up keydown events straight to the two matchers, with no listener or service between,
 * and checks which combinations count.
 */
import { describe, expect, it } from 'vitest';
import { isShortcutHelpKey, matchZoomShortcut } from './shortcut-keys';

const press = (keys: KeyboardEventInit): KeyboardEvent => new KeyboardEvent('keydown', keys);

// A slash needs Shift, for keyboards that report the key and not the sign. Ctrl or Alt rules out
// even a real question mark.
it.each<[KeyboardEventInit, boolean]>([
  [{ key: '?', shiftKey: true }, true],
  [{ key: '/', shiftKey: true }, true],
  [{ key: '/' }, false],
  [{ key: '?', ctrlKey: true }, false],
  [{ key: '?', altKey: true }, false],
])('%o asks for the list of shortcuts: %s', (keys, isHelp) => {
  expect(isShortcutHelpKey(press(keys))).toBe(isHelp);
});

// The numpad row has a key that says nothing, so its code decides. Wrong, missing or additional
// modifiers give null, and so does a letter with the right one.
describe('matchZoomShortcut', () => {
  it.each<[string, KeyboardEventInit, string | null]>([
    ['other', { key: '=', ctrlKey: true }, 'in'],
    ['other', { key: '+', ctrlKey: true, shiftKey: true }, 'in'],
    ['other', { key: '_', ctrlKey: true, shiftKey: true }, 'out'],
    ['other', { key: '0', ctrlKey: true }, 'reset'],
    ['other', { key: 'Unidentified', code: 'NumpadAdd', ctrlKey: true }, 'in'],
    ['other', { key: '0', ctrlKey: true, altKey: true }, null],
    ['other', { key: '=', metaKey: true }, null],
    ['other', { key: '=' }, null],
    ['other', { key: 'a', code: 'KeyA', ctrlKey: true }, null],
    ['mac', { key: '-', metaKey: true }, 'out'],
    ['mac', { key: '=', metaKey: true, ctrlKey: true }, null],
  ])('on a %s keyboard %o gives %s', (keyboard, keys, direction) => {
    expect(matchZoomShortcut(press(keys), { isMac: keyboard === 'mac' })).toBe(direction);
  });
});
