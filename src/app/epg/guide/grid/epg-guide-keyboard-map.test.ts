/*
 * Checks the key rules of the guide as pure functions, without rendering a component. The first
 * two tables pass a key and a context to guideKeyAction and compare the whole action. The last one
 * sends real events through small pieces of markup, to see which keys isKeyOfControl leaves to a
 * control.
 */
import { describe, expect, it } from 'vitest';
import { guideKeyAction, type GuideKeyContext, isKeyOfControl } from './epg-guide-keyboard-map';

/** Ten rows of three programmes; the last row has none. */
const grid: GuideKeyContext = {
  focus: null,
  rowCount: 10,
  activeRow: 7,
  blockCount: (row) => (row === 9 ? 0 : 3),
  // Programme 1 counts as the one in view in each row, so ArrowRight from a channel gives 1 and
  // ArrowLeft gives 1 - 1 = 0.
  blockInView: () => 1,
};
const at = (row: number, block: number | null): GuideKeyContext => ({ ...grid, focus: { row, block } });
const hidden: GuideKeyContext = { ...grid, activeRow: -1 };
const empty: GuideKeyContext = { ...hidden, rowCount: 0 };

describe('the focus moves', () => {
  // In the last case row 9 is clamped to 3, the last of four rows. The focused programme belonged
  // to row 9, so it is ignored and the one in view, 1, is taken.
  it.each([
    ['down from what plays', 'ArrowDown', grid, 8, null],
    ['up from what plays', 'ArrowUp', grid, 6, null],
    ['down from nowhere', 'ArrowDown', hidden, 0, null],
    ['up from nowhere', 'ArrowUp', hidden, 9, null],
    ['no further than the end', 'ArrowDown', at(9, null), 9, null],
    ['from a programme to the next channel', 'ArrowDown', at(3, 2), 4, null],
    ['right to what is on', 'ArrowRight', grid, 7, 1],
    ['left to what was on before', 'ArrowLeft', at(3, null), 3, 0],
    ['no further than the last programme', 'ArrowRight', at(3, 2), 3, 2],
    ['no further than the first programme', 'ArrowLeft', at(3, 0), 3, 0],
    ['into a row without programmes', 'ArrowRight', at(9, null), 9, null],
    ['back into rows that are left', 'ArrowRight', { ...at(9, 1), rowCount: 4 }, 3, 1],
  ])('%s', (_, key, context, row, block) => {
    expect(guideKeyAction(key, context)).toEqual({ type: 'focus', focus: { row, block } });
  });
});

// Jumping to now and changing the day work with no rows at all, while playing and moving need a
// row, and details need a focused programme.
it.each([
  ['Enter', grid, { type: 'play', row: 7 }],
  ['Enter', at(2, 1), { type: 'play', row: 2 }],
  ['Enter', hidden, null],
  ['I', at(2, 1), { type: 'details', focus: { row: 2, block: 1 } }],
  ['I', at(2, null), null],
  ['N', empty, { type: 'jump-now' }],
  ['PageUp', empty, { type: 'step-day', direction: 'prev' }],
  ['PageDown', grid, { type: 'step-day', direction: 'next' }],
  ['ArrowDown', empty, null],
  ['ArrowLeft', empty, null],
  ['x', grid, null],
])('%s with %o does %o', (key, context, action) => expect(guideKeyAction(key, context)).toEqual(action));

it.each([
  ['<input id="target">', 'Enter ArrowRight Escape n'],
  ['<div contenteditable="true"><b id="target"></b></div>', 'Enter ArrowRight Escape n'],
  ['<input type="range" id="target">', 'Enter ArrowRight'],
  ['<button><i id="target"></i></button>', 'Enter'],
  ['<a href="#" id="target">link</a>', 'Enter'],
  ['<button data-epg-guide-grid="1"><i id="target"></i></button>', ''],
  ['<div tabindex="0" id="target"></div>', ''],
])('%s keeps %j', (markup, kept) => {
  document.body.innerHTML = markup;
  const isKept = (key: string): boolean => {
    // An event has no target until it is dispatched, and it keeps that target afterwards, so
    // isKeyOfControl can be asked once dispatchEvent has returned.
    const event = new KeyboardEvent('keydown', { key });
    document.querySelector('#target')?.dispatchEvent(event);
    return isKeyOfControl(event);
  };
  expect(['Enter', 'ArrowRight', 'Escape', 'n'].filter(isKept).join(' ')).toBe(kept);
});
