/*
 * Puts small pieces of markup into the document body and asks the checks about them, since those
 * read the DOM itself. A row holds the markup and the answers expected for it. The body is emptied
 * after each test, because `hasOpenSurface` searches the whole document and would still find a
 * menu that an earlier test left there.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { hasOpenSurface, isTextField, isTextInputTarget } from './page-state';

function place(html: string): Element {
  document.body.innerHTML = html;
  return document.querySelector('.target')!;
}

afterEach(() => document.body.replaceChildren());

describe('fields', () => {
  it.each([
    ['<input class="target">', true, true],
    ['<textarea class="target"></textarea>', true, true],
    ['<div contenteditable="true"><b class="target">x</b></div>', true, true],
    ['<div contenteditable="false" class="target"></div>', false, false],
    ['<input type="range" class="target">', true, false],
    ['<input type="checkbox" class="target">', true, false],
    ['<select class="target"></select>', true, false],
    ['<button class="target"></button>', false, false],
  ])('%s keeps its keys: %s, takes text: %s', (html, keepsKeys, takesText) => {
    const target = place(html);
    // Only `target` is read from the event, so a plain object with that one property is enough.
    expect(isTextInputTarget({ target } as unknown as Event)).toBe(keepsKeys);
    expect(isTextField(target)).toBe(takesText);
  });
});

describe('hasOpenSurface', () => {
  it.each([
    ['<div role="menu"></div>', true],
    ['<div inert><div role="dialog"></div></div>', false],
    ['<div aria-hidden="true"><div role="listbox"></div></div>', false],
    ['<div role="dialog" hidden></div>', false],
    ['<div class="cdk-overlay-backdrop"></div>', true],
    ['<main></main>', false],
  ])('%s: %s', (html, expected) => {
    place(html);
    expect(hasOpenSurface()).toBe(expected);
  });
});
