import { signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { EmbeddedMpvBounds, EmbeddedMpvSession } from '~common/players/player-records';
import { askDesktopHost, desktopBridge } from '~/core/bridge/bridge-access';

/** Where mpv shows what it plays. */
export interface MpvPicture {
  /** Calls back with its place or size, at once and at each change. */
  follow(onChange: (bounds: EmbeddedMpvBounds) => void, signal: AbortSignal): void;
  /** Begins to show the picture of a session. */
  show(id: string, signal: AbortSignal): Promise<void>;
}

/** mpv in the host, which plays one stream into a picture of the page. Ends with its `signal`. */
export class EmbeddedMpv {
  private readonly latest = signal<EmbeddedMpvSession | null>(null);
  /** Null until mpv is there. */
  readonly session = this.latest.asReadonly();
  /** Of the picture. */
  bounds: EmbeddedMpvBounds = { width: 0, height: 0 };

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
    picture: MpvPicture,
    playback: ResolvedPlayback,
    volume: number,
    running?: EmbeddedMpvSession,
  ): Promise<void> {
    picture.follow((bounds) => {
      this.bounds = bounds;
      this.command((id) => askDesktopHost('setEmbeddedMpvBounds', id, bounds));
    }, this.signal);
    const session =
      running ?? (await askDesktopHost('createEmbeddedMpvSession', this.bounds, playback.title, volume));
    const end = (): void => {
      if (!this.keep(this.latest() ?? session))
        this.send(askDesktopHost('disposeEmbeddedMpvSession', session.id));
    };
    if (this.signal.aborted) return end();
    this.signal.addEventListener('abort', end);
    const unsubscribe = desktopBridge()?.onEmbeddedMpvSessionUpdate((update) => {
      if (update.id === session.id) this.latest.set(update);
    });
    this.signal.addEventListener('abort', () => unsubscribe?.());
    this.latest.set(session);
    this.command((id) => askDesktopHost('setEmbeddedMpvBounds', id, this.bounds));
    await picture.show(session.id, this.signal);
    if (this.signal.aborted) return;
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
}
