/*
 * Checks what `hiddenPart` reports for a frame scrolled to a given place, including right-to-left
 * text and a frame that may not scroll.
 */
import { expect, it } from 'vitest';
import { hiddenPart } from './scroll-frame';
import type { FocusDirection } from './spatial-target';

/** A frame of 100 px around content of 500 by 500 px. */
function frame(style: string, position: { scrollLeft?: number; scrollTop?: number }): HTMLElement {
  document.body.innerHTML = `<div style="${style}"></div>`;
  const element = document.body.firstElementChild as HTMLElement;
  // Own properties shadow the read-only getters of the prototype, so the range is 500 - 100 = 400
  // whatever is laid out.
  for (const [name, value] of Object.entries({ clientWidth: 100, clientHeight: 100 })) {
    Object.defineProperty(element, name, { value });
  }
  for (const name of ['scrollWidth', 'scrollHeight']) Object.defineProperty(element, name, { value: 500 });
  return Object.assign(element, position);
}

// In right-to-left text `scrollLeft` is 0 at the right edge, so 0 + 400 = 400 pixels are hidden to
// the left.
it.each<[string, object, FocusDirection, number]>([
  ['overflow: auto', { scrollTop: 60 }, 'up', 60],
  ['overflow: auto', { scrollTop: 60 }, 'down', 340],
  ['overflow: auto', { scrollTop: 400 }, 'down', 0],
  ['overflow: auto', { scrollLeft: 0 }, 'left', 0],
  ['overflow: auto; direction: rtl', { scrollLeft: 0 }, 'left', 400],
  ['overflow: auto; direction: rtl', { scrollLeft: 0 }, 'right', 0],
  ['overflow: hidden', { scrollTop: 0 }, 'down', 0],
])('%s at %j hides %s: %s', (style, position, direction, hidden) => {
  expect(hiddenPart(frame(style, position), direction)).toBe(hidden);
});
