/*
 * Plays touches with fake timers and checks when a resting finger asks for a context menu. The
 * listeners are attached to the document once for all tests, so whether a menu was opened is
 * remembered until the next `touchstart`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { followLongPresses } from './long-press';

/**
 * Cancelling the event makes `dispatchEvent` return false, which is how the code learns that a
 * menu was opened.
 */
const onMenu = vi.fn((event: Event) => event.preventDefault());
followLongPresses(document);

function touch(type: string, clientX = 100): boolean {
  const touches = type === 'touchend' ? [] : [{ clientX, clientY: 50 }];
  const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { touches });
  return document.body.dispatchEvent(event);
}

beforeEach(() => {
  vi.useFakeTimers();
  onMenu.mockClear();
  // Adding the same function again has no effect, so no call is counted twice.
  document.body.addEventListener('contextmenu', onMenu);
});
afterEach(() => vi.useRealTimers());

it('opens the menu below a finger that rests, and clicks nothing there', () => {
  touch('touchstart');
  // 4 px is within the slack of 10, so the press goes on. The menu still opens where the finger
  // came down, at 100.
  touch('touchmove', 104);
  vi.advanceTimersByTime(1000);
  expect(onMenu.mock.calls[0][0]).toMatchObject({ clientX: 100, clientY: 50 });
  expect(touch('touchend')).toBe(false);
});

it.each([
  ['a tap', () => touch('touchend')],
  ['a finger that scrolls', () => touch('touchmove', 130)],
  ['a menu that the browser has asked for', () => document.dispatchEvent(new MouseEvent('contextmenu'))],
])('leaves %s alone', (_, interrupt) => {
  touch('touchstart');
  // 400 ms is short of the 700 that a press takes, so each interruption comes in time; the 1000 ms
  // after it would reveal a timer still running.
  vi.advanceTimersByTime(400);
  interrupt();
  vi.advanceTimersByTime(1000);
  expect(onMenu).not.toHaveBeenCalled();
  expect(touch('touchend')).toBe(true);
});
