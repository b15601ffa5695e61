/*
 * Checks which arrow keys a control keeps for itself and which may move the focus on. Each case
 * builds one control in the body, asks about all four directions and compares the kept ones as a
 * string, where an empty string means that every arrow leads out.
 */
import { describe, expect, it } from 'vitest';
import { keepsArrowKey } from './field-keys';

function control(html: string): Element {
  document.body.innerHTML = html;
  // The mark may sit inside the element that owns the arrows, as in the menu and the editable
  // region, because the owner is looked up among the ancestors.
  return document.querySelector('[data-here]')!;
}

/** The arrow keys that stay with the control. */
const kept = (element: Element): string =>
  (['up', 'down', 'left', 'right'] as const)
    .filter((direction) => keepsArrowKey(element, direction))
    .join(' ');

describe('keepsArrowKey', () => {
  it.each([
    ['a button', '<button data-here></button>', ''],
    ['an empty search field', '<input type="search" data-here>', ''],
    ['a check box', '<input type="checkbox" data-here>', ''],
    ['a closed select', '<select data-here></select>', ''],
    ['a slider', '<input type="range" data-here>', 'left right'],
    ['an upright slider', '<div role="slider" aria-orientation="vertical" data-here></div>', 'up down'],
    ['an open select', '<div role="combobox" aria-expanded="true" data-here></div>', 'up down left right'],
    ['a menu item', '<div role="menu"><button data-here></button></div>', 'up down left right'],
    ['an editable region', '<div contenteditable><b data-here></b></div>', 'up down left right'],
  ])('%s', (_name, html, expected) => expect(kept(control(html))).toBe(expected));

  // At 5 the text splits into "one\nt" and "wo\nthree": both hold a line break, so up and down
  // stay. At 9 only "hree" follows, so down leaves the field.
  it.each([
    ['input', 'news', 2, 'left right'],
    ['input', 'news', 4, 'left'],
    ['textarea', 'one\ntwo\nthree', 0, 'down right'],
    ['textarea', 'one\ntwo\nthree', 5, 'up down left right'],
    ['textarea', 'one\ntwo\nthree', 9, 'up left right'],
  ])('%s with "%s" and the caret at %i', (tag, value, caret, expected) => {
    const field = control(`<${tag} data-here></${tag}>`) as HTMLInputElement;
    field.value = value;
    field.setSelectionRange(caret, caret);
    expect(kept(field)).toBe(expected);
  });
});
