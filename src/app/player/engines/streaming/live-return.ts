import { RestartableTimer } from '~/core/timing/restartable-timer';
import { playMediaElement } from '../../media-element/media-element';

/** The browser's buffer holds little more of a channel in high definition. */
const LONGEST_PAUSE_MS = 60_000;
/** A channel that broke off sooner would do so again. */
const SECONDS_WORTH_A_RESTART = 10;
/** What was received last reaches the media element by then, also on a busy device. */
const ARRIVAL_MS = 1000;

interface LivePlayer {
  load(): void;
  unload(): void;
}

/** Leads a channel back to its present picture, after a long pause and after its server has hung up. */
export class LiveReturn {
  private readonly pause = new RestartableTimer();
  private readonly arrival = new RestartableTimer();
  private isAway = false;
  private isLost = false;

  constructor(
    private readonly player: LivePlayer,
    private readonly media: HTMLMediaElement,
    signal: AbortSignal,
    private readonly onFailure: () => void,
  ) {
    media.addEventListener('pause', () => this.pause.start(LONGEST_PAUSE_MS, () => this.leave()), { signal });
    media.addEventListener('play', () => this.comeBack(), { signal });
    media.addEventListener('waiting', () => this.endWhenPlayedOut(), { signal });
    signal.addEventListener('abort', () => {
      this.pause.stop();
      this.arrival.stop();
    });
  }

  /** The connection is gone. What has come is still shown. */
  lose(): void {
    this.isLost = true;
    this.arrival.start(ARRIVAL_MS, () => this.endWhenPlayedOut());
  }

  private endWhenPlayedOut(): void {
    const { media, player } = this;
    if (!this.isLost || media.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA) return;
    this.isLost = false;
    if (media.currentTime < SECONDS_WORTH_A_RESTART) {
      this.onFailure();
      return;
    }
    player.unload();
    player.load();
    playMediaElement(media);
  }

  private leave(): void {
    this.isAway = true;
    this.isLost = false;
    this.player.unload();
  }

  private comeBack(): void {
    this.pause.stop();
    if (this.isAway) this.player.load();
    this.isAway = false;
  }
}
