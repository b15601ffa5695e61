/*
 * Checks how keys are named for shortcuts on different keyboards, when a press counts as a
 * command, and that keys of an unfinished word don't reach a field.
 */
import { expect, it } from 'vitest';
import { commandKey, keyName, leaveKeysToInputMethods } from './keyboard';

// Latin letters keep what is written, accents included: `ć` at `KeyC` gives `Ć`. Other alphabets
// go by the place, so Russian `а` at `KeyF` gives `F`. `Quote` names no letter or digit, so `э` is
// only put in upper case.
it.each([
  ['English', 'f', 'KeyF', 'F'],
  ['French, where letters have other places', 'm', 'Semicolon', 'M'],
  ['French, with the letters of digits', 'é', 'Digit2', 'É'],
  ['Russian', 'а', 'KeyF', 'F'],
  ['Greek', 'Κ', 'KeyK', 'K'],
  ['Arabic, where one key writes two letters', 'لا', 'KeyB', 'B'],
  ['Arabic', '٧', 'Digit7', '7'],
  ['Turkish', 'ı', 'KeyI', 'I'],
  ['Polish', 'ć', 'KeyC', 'Ć'],
  ['Russian', 'э', 'Quote', 'Э'],
  ['any', 'ArrowUp', 'ArrowUp', 'ArrowUp'],
])('on a keyboard that is %s, %j at %s is called %s', (_, key, code, name) => {
  expect(keyName({ key, code })).toBe(name);
});

it('takes no letter that is typed with two modifiers for a command', () => {
  const press = (modifiers: KeyboardEventInit): string | null =>
    commandKey(new KeyboardEvent('keydown', { key: 'л', code: 'KeyK', ...modifiers }));
  expect([{ ctrlKey: true }, { metaKey: true }, { ctrlKey: true, altKey: true }, {}].map(press)).toEqual([
    'K',
    'K',
    null,
    null,
  ]);
});

it('leaves the keys of a word that is being converted to the input method', () => {
  // Listens on the window in the capture phase, ahead of the field's own listener. It is never
  // removed, so it stays for whatever runs later in this file.
  leaveKeysToInputMethods();
  const heard: string[] = [];
  const field = document.createElement('input');
  document.body.append(field);
  field.addEventListener('keydown', ({ key }) => heard.push(key));
  // Each key is named after its flag, so `heard` tells which press came through.
  for (const isComposing of [true, false])
    field.dispatchEvent(new KeyboardEvent('keydown', { key: `${isComposing}`, isComposing, bubbles: true }));
  field.remove();
  expect(heard).toEqual(['false']);
});
