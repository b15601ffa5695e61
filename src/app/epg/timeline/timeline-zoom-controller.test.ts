/*
 * Checks the steps of the zoom button and the zoom by wheel, the latter on one controller whose
 * scale and scroll position carry over from case to case. Animation frames are collected in an
 * array and run by hand.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { nextTimelineZoomPreset, TimelineZoomController } from './timeline-zoom-controller';

it.each([
  [0.8, 1.75],
  [1.29, 1.75],
  [1.3, 3.4],
  [2.9, 3.4],
  [3, 1],
])('the zoom button leads from %f to %f', (scale, next) => expect(nextTimelineZoomPreset(scale)).toBe(next));

describe('the wheel', () => {
  const frames: FrameRequestCallback[] = [];
  let scale = 2;
  const ribbon = document.createElement('div');
  Object.defineProperty(ribbon, 'clientWidth', { value: 1000 });
  // With the left edge at 100 and a width of 1000, a pointer at 350 gives the anchor 0.25, which
  // is 250 pixels into the ribbon.
  ribbon.getBoundingClientRect = () => new DOMRect(100, 0, 1000, 100);
  const zoom = new TimelineZoomController({
    ribbon: () => ribbon,
    scale: () => scale,
    setScale: (value) => (scale = value),
  });
  const turn = (deltaY: number, init: WheelEventInit = { ctrlKey: true }): WheelEvent => {
    const event = new WheelEvent('wheel', { deltaY, clientX: 350, cancelable: true, ...init });
    zoom.onWheel(event);
    return event;
  };

  afterEach(() => {
    frames.length = 0;
    vi.unstubAllGlobals();
  });

  it('keeps the minute under the pointer, also over several turns before the page is drawn', () => {
    vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame));
    ribbon.scrollLeft = 3750;
    for (const deltaY of [-100, -100, 50]) expect(turn(deltaY).defaultPrevented).toBe(true);
    expect(frames).toHaveLength(1);
    frames[0](0);
    // The turns add up to -150, which at a rate of 0.002 gives the exponent 0.3. The minute to
    // keep is (3750 + 250) / 2 = 2000.
    expect(scale).toBeCloseTo(2 * Math.exp(0.3));
    expect((ribbon.scrollLeft + 250) / scale).toBeCloseTo(2000);
  });

  it('zooms only with a key, and only so far', () => {
    vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame));
    const before = scale;
    expect(turn(-100, {}).defaultPrevented).toBe(false);
    expect([scale, frames.length]).toEqual([before, 0]);
    turn(-9999);
    expect(scale).toBe(6);
    // The scale is 6 already, so the clamped target equals it and no second frame is asked for.
    turn(-100);
    expect(frames).toHaveLength(1);
  });
});
