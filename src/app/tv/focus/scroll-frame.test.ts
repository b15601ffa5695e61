import { expect, it } from 'vitest';
import { scrollFrameAround } from './scroll-frame';
import type { FocusDirection } from './spatial-target';

/** A frame of 100 px around content of 500 by 500 px. */
function frame(style: string, position: { scrollLeft?: number; scrollTop?: number }): HTMLElement {
  document.body.innerHTML = `<div style="${style}"><button></button></div>`;
  const element = document.body.firstElementChild as HTMLElement;
  for (const [name, value] of Object.entries({ clientWidth: 100, clientHeight: 100 })) {
    Object.defineProperty(element, name, { value });
  }
  for (const name of ['scrollWidth', 'scrollHeight']) Object.defineProperty(element, name, { value: 500 });
  return Object.assign(element, position);
}

it.each<[string, object, FocusDirection, number | undefined]>([
  ['overflow: auto', { scrollTop: 60 }, 'up', 60],
  ['overflow: auto', { scrollTop: 60 }, 'down', 340],
  ['overflow: auto', { scrollTop: 400 }, 'down', undefined],
  ['overflow: auto', { scrollLeft: 0 }, 'left', undefined],
  ['overflow: auto; direction: rtl', { scrollLeft: 0 }, 'left', 400],
  ['overflow: auto; direction: rtl', { scrollLeft: 0 }, 'right', undefined],
  ['overflow: hidden', { scrollTop: 0 }, 'down', undefined],
])('%s at %j hides %s: %s', (style, position, direction, hidden) => {
  const button = frame(style, position).querySelector('button')!;
  expect(scrollFrameAround(button, direction)?.hidden).toBe(hidden);
});
