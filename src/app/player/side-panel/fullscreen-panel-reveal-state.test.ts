/*
 * Drives the drawer's state with pointer and key events under a fake clock and reads its signals
 * after each step. That makes the delays of 160, 1000 and 2500 ms testable to the millisecond.
 * Each test starts with a new, closed panel.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FullscreenPanelRevealState } from './fullscreen-panel-reveal-state';

let panel: FullscreenPanelRevealState;
beforeEach(() => {
  vi.useFakeTimers();
  panel = new FullscreenPanelRevealState();
});
afterEach(() => {
  vi.useRealTimers();
});

it('opens for a pointer that rests at the edge, not for one that passes by', () => {
  panel.hotZoneEnter();
  vi.advanceTimersByTime(159);
  panel.hotZoneLeave();
  vi.advanceTimersByTime(1000);
  expect([panel.open(), panel.hotZoneHover()]).toEqual([false, false]);
  panel.hotZoneEnter();
  vi.advanceTimersByTime(100);
  // Moving at 100 ms finds the dwell still pending and doesn't restart it, so the drawer opens at
  // 160 ms and not at 260.
  panel.stageActivity();
  vi.advanceTimersByTime(60);
  expect(panel.open()).toBe(true);
});

it('stays closed under a resting pointer until that moves again', () => {
  panel.hotZoneEnter();
  vi.advanceTimersByTime(160);
  panel.hide();
  // Entering again arms nothing, because hide() has cleared pointerMovedSinceHide and only
  // movement sets it again.
  panel.hotZoneEnter();
  vi.advanceTimersByTime(1000);
  expect(panel.open()).toBe(false);
  panel.stageActivity();
  vi.advanceTimersByTime(160);
  expect(panel.open()).toBe(true);
});

it('closes a second after the pointer has gone for good, and keeps its content', () => {
  panel.show();
  panel.panelLeave();
  vi.advanceTimersByTime(999);
  // Stops the closing timer 1 ms before its end. The next panelLeave() starts a full second anew.
  panel.panelEnter();
  vi.advanceTimersByTime(1000);
  expect(panel.open()).toBe(true);
  panel.panelLeave();
  vi.advanceTimersByTime(1000);
  expect([panel.open(), panel.mounted()]).toEqual([false, true]);
  panel.reset();
  expect(panel.mounted()).toBe(false);
});

it('opened by a key, it does not care about the pointer until that was there', () => {
  panel.show('keyboard');
  // Starts no timer: show('keyboard') leaves pointerEngaged false until panelEnter() sets it.
  panel.panelLeave();
  vi.advanceTimersByTime(5000);
  expect(panel.open()).toBe(true);
  panel.panelEnter();
  panel.panelLeave();
  vi.advanceTimersByTime(1000);
  expect(panel.open()).toBe(false);
});

it('hints at itself for a while after the pointer moved', () => {
  panel.stageActivity();
  vi.advanceTimersByTime(2000);
  // Restarts the 2500 ms, so the hint ends at 4500 ms and not at 2500.
  panel.stageActivity();
  vi.advanceTimersByTime(2499);
  expect(panel.hintVisible()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(panel.hintVisible()).toBe(false);
});
