import { signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { EmbeddedMpvBounds, EmbeddedMpvSession } from '~common/players/player-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';
import type { FramesRequest } from './frames.worker';

/** mpv in the host, which plays one stream into a canvas of the page. Ends with its `signal`. */
export class EmbeddedMpv {
  private readonly latest = signal<EmbeddedMpvSession | null>(null);
  /** Null until mpv is there. */
  readonly session = this.latest.asReadonly();
  private bounds: EmbeddedMpvBounds = { width: 0, height: 0 };

  /** `keep` is asked at the end whether somebody else goes on with the session. */
  constructor(
    private readonly signal: AbortSignal,
    private readonly keep: (session: EmbeddedMpvSession) => boolean,
  ) {}

  /**
   * Resolves when mpv opens the stream; rejects when there is no mpv. What comes of it shows in the session. In the given
   * one it plays already.
   */
  async play(
    canvas: HTMLCanvasElement,
    playback: ResolvedPlayback,
    volume: number,
    running?: EmbeddedMpvSession,
  ): Promise<void> {
    this.followSize(canvas);
    const session =
      running ?? (await askDesktopHost('createEmbeddedMpvSession', this.bounds, playback.title, volume));
    const end = (): void => {
      if (!this.keep(this.latest() ?? session))
        this.send(askDesktopHost('disposeEmbeddedMpvSession', session.id));
    };
    if (this.signal.aborted) return end();
    this.signal.addEventListener('abort', end);
    const unsubscribe = desktopBridge()?.onEmbeddedMpvSessionUpdate?.((update) => {
      if (update.id === session.id) this.latest.set(update);
    });
    this.signal.addEventListener('abort', () => unsubscribe?.());
    this.latest.set(session);
    this.command((id) => askDesktopHost('setEmbeddedMpvBounds', id, this.bounds));
    const address = await askDesktopHost('attachEmbeddedMpvFrameView', session.id);
    if (this.signal.aborted) return;
    this.drawFrames(canvas, address);
    if (!running) await askDesktopHost('loadEmbeddedMpvPlayback', session.id, playback);
  }

  /** What came of it shows in the session. */
  command(run: (id: string) => Promise<unknown>): void {
    const id = this.latest()?.id;
    if (id !== undefined && !this.signal.aborted) this.send(run(id));
  }

  private send(call: Promise<unknown>): void {
    // mpv refuses what the stream doesn't have, and may have gone.
    call.catch(() => undefined);
  }

  private drawFrames(canvas: HTMLCanvasElement, address: string): void {
    const worker = new Worker(new URL('./frames.worker', import.meta.url), { type: 'module' });
    this.signal.addEventListener('abort', () => worker.terminate());
    const request: FramesRequest = { canvas: canvas.transferControlToOffscreen(), address };
    worker.postMessage(request, [request.canvas]);
  }

  /** mpv makes pictures as large as they are shown, and none for a hidden window. */
  private followSize(canvas: HTMLCanvasElement): void {
    const update = (): void => {
      const scale = document.hidden ? 0 : devicePixelRatio;
      this.bounds = {
        width: Math.round(canvas.clientWidth * scale),
        height: Math.round(canvas.clientHeight * scale),
      };
      this.command((id) => askDesktopHost('setEmbeddedMpvBounds', id, this.bounds));
    };
    update();
    const observer = new ResizeObserver(update);
    observer.observe(canvas, { box: 'device-pixel-content-box' });
    document.addEventListener('visibilitychange', update, { signal: this.signal });
    this.signal.addEventListener('abort', () => observer.disconnect());
  }
}
