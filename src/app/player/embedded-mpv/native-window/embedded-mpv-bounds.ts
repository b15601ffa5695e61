import type { EmbeddedMpvBounds } from '~common/players/player-records';
import type { MpvPicture } from '../embedded-mpv';

/** Where nobody sees it. */
export const EMBEDDED_MPV_OFFSCREEN_BOUNDS: EmbeddedMpvBounds = Object.freeze({
  x: -100_000,
  y: -100_000,
  width: 1,
  height: 1,
});
/** Not everything that moves an element tells of it. */
const LOOK_MS = 500;
const TOLERANCE_PX = 0.5;

function elementViewportBounds(element: Element): Required<EmbeddedMpvBounds> {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width: Math.max(1, width), height: Math.max(1, height) };
}

/** A window of the host, which is to lie exactly over an element of the page. */
export class EmbeddedMpvBoundsSync implements MpvPicture {
  private update = (): void => undefined;

  /** `isCovered` tells whether the page shows something over the picture, for which the window makes room. */
  constructor(
    private readonly viewport: HTMLElement,
    private readonly isCovered: () => boolean,
  ) {}

  /** Looks after the next frame where the window has to be. */
  sync(): void {
    this.update();
  }

  follow(onChange: (bounds: EmbeddedMpvBounds) => void, signal: AbortSignal): void {
    let last = this.bounds();
    let frame = 0;
    onChange(last);
    this.update = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => onChange((last = this.bounds())));
    };
    const observer = new ResizeObserver(this.update);
    observer.observe(this.viewport);
    // Also when the window moves to another screen.
    addEventListener('resize', this.update, { signal });
    document.addEventListener('scroll', this.update, { signal, capture: true, passive: true });
    const looking = setInterval(() => {
      if (hasMoved(last, this.bounds())) this.update();
    }, LOOK_MS);
    signal.addEventListener('abort', () => {
      observer.disconnect();
      clearInterval(looking);
      cancelAnimationFrame(frame);
    });
  }

  show(): Promise<void> {
    return Promise.resolve();
  }

  private bounds(): EmbeddedMpvBounds {
    return this.isCovered() ? EMBEDDED_MPV_OFFSCREEN_BOUNDS : elementViewportBounds(this.viewport);
  }
}

function hasMoved(before: EmbeddedMpvBounds, now: EmbeddedMpvBounds): boolean {
  const sides = ['x', 'y', 'width', 'height'] as const;
  return sides.some((side) => Math.abs((now[side] ?? 0) - (before[side] ?? 0)) > TOLERANCE_PX);
}
