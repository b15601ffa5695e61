/*
 * Measures a canvas in device pixels and hands its drawing over to a worker. The size is reported
 * before a session exists, because the session is created with it. Later `show` gets the session's
 * frame address from the host and posts it to the worker with the canvas. The abort signal ends
 * both the measuring and the worker.
 */
import type { EmbeddedMpvBounds } from '~common/players/player-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import type { MpvPicture } from './embedded-mpv';
import type { FramesRequest } from './frames.worker';

/** A canvas in which the pictures are drawn that the host makes. */
export class CanvasPicture implements MpvPicture {
  constructor(private readonly canvas: HTMLCanvasElement) {}

  /** mpv makes pictures as large as they are shown, and none for a hidden window. */
  follow(onChange: (bounds: EmbeddedMpvBounds) => void, signal: AbortSignal): void {
    const update = (): void => {
      // Zero makes the size 0 × 0 while hidden; at a ratio of 1.5, 640 × 360 becomes 960 × 540.
      const scale = document.hidden ? 0 : devicePixelRatio;
      const { clientWidth, clientHeight } = this.canvas;
      onChange({ width: Math.round(clientWidth * scale), height: Math.round(clientHeight * scale) });
    };
    update();
    const observer = new ResizeObserver(update);
    observer.observe(this.canvas, { box: 'device-pixel-content-box' });
    document.addEventListener('visibilitychange', update, { signal });
    signal.addEventListener('abort', () => observer.disconnect());
  }

  async show(id: string, signal: AbortSignal): Promise<void> {
    const address = await askDesktopHost('attachEmbeddedMpvFrameView', id);
    // Control of a canvas can be handed over only once, so an ended player must leave before that.
    if (signal.aborted) return;
    const worker = new Worker(new URL('./frames.worker', import.meta.url), { type: 'module' });
    signal.addEventListener('abort', () => worker.terminate());
    const request: FramesRequest = { canvas: this.canvas.transferControlToOffscreen(), address };
    worker.postMessage(request, [request.canvas]);
  }
}
