import { computed, linkedSignal, signal, type Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import type { PagePlayer, PlaybackDiagnostic } from '../diagnostics/playback-diagnostic';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { LiveFormatFallback } from './recovery/live-format-fallback';

/** One start of a player in the page. */
export interface PlayerRun {
  readonly player: PagePlayer;
  readonly playback: ResolvedPlayback;
}

interface PlaybackRequest {
  sessionKey: Signal<PlaybackSessionKey>;
  /** Another record is another start, also when it says the same. */
  playback: Signal<ResolvedPlayback>;
  /** Null: not known yet. */
  player: Signal<VideoPlayer | null>;
  /** Whether a live channel may be played in another format than it was asked for. */
  mayChangeFormat: Signal<boolean>;
}

const isPagePlayer = (player: VideoPlayer | null): player is PagePlayer =>
  player !== null && player !== 'mpv' && player !== 'vlc';

/**
 * What plays in the page: the stream that was asked for, in the player that was chosen, or what came after a failure.
 * What was tried is forgotten with the content.
 */
export class InlinePlayback {
  private readonly format: LiveFormatFallback;
  private readonly retries = signal(0);
  private readonly temporaryPlayer = linkedSignal<PlaybackSessionKey, PagePlayer | null>({
    source: () => this.request.sessionKey(),
    computation: () => null,
  });
  private readonly failed = linkedSignal<PlaybackSessionKey, ReadonlySet<PagePlayer>>({
    source: () => this.request.sessionKey(),
    computation: () => new Set(),
  });

  readonly failedPlayers = this.failed.asReadonly();
  readonly playback = computed(() => this.format.playback());

  /** Null when nothing is to play here. Each new one is played from its start, or from where the last one was. */
  readonly run = computed<PlayerRun | null>(() => {
    this.request.sessionKey();
    this.retries();
    const playback = this.playback();
    const player = this.temporaryPlayer() ?? this.request.player();
    return isPagePlayer(player) && playback.streamUrl ? { player, playback } : null;
  });

  private readonly lastFailure = linkedSignal<PlayerRun | null, PlaybackDiagnostic | null>({
    source: this.run,
    computation: () => null,
  });
  /** Of the present run, which is over then; null while it plays or is about to. */
  readonly failure = this.lastFailure.asReadonly();
  private readonly hasEnded = linkedSignal({ source: this.run, computation: () => false });
  /** What the present run plays without. */
  readonly missingHalf = linkedSignal<PlayerRun | null, PlaybackDiagnostic | null>({
    source: this.run,
    computation: () => null,
  });

  constructor(private readonly request: PlaybackRequest) {
    this.format = new LiveFormatFallback(request.sessionKey, request.playback);
  }

  /** Takes the failure of a run. False when there is nothing new to tell the user. */
  fail(run: PlayerRun, failure: PlaybackDiagnostic): boolean {
    // Of several failures in a row the first one is the reason.
    if (run !== this.run() || this.failure()) return false;
    if (this.changeFormat(run, failure)) return false;
    this.failed.update((players) => new Set(players).add(run.player));
    this.lastFailure.set(failure);
    return true;
  }

  /** Whether a live channel goes on in its other form. */
  changeFormat(run: PlayerRun, failure: PlaybackDiagnostic): boolean {
    return run === this.run() && this.request.mayChangeFormat() && this.format.takeOver(failure);
  }

  /** A run plays. */
  play(run: PlayerRun): void {
    if (run === this.run()) this.format.giveUp();
  }

  /** The user rather wants a player that has the missing half too. */
  giveUp(): void {
    const [run, missing] = [this.run(), this.missingHalf()];
    if (run && missing) this.fail(run, missing);
  }

  /** A run has come to the end of its film. */
  end(run: PlayerRun): void {
    if (run === this.run()) this.hasEnded.set(true);
  }

  /** Starts once more what failed or has ended; what plays goes on. */
  retry(): void {
    if (this.failure() || this.hasEnded()) this.retries.update((count) => count + 1);
  }

  /** Starts a run once more that the server has refused for the moment. */
  repeat(run: PlayerRun): void {
    if (run === this.run() && !this.failure()) this.retries.update((count) => count + 1);
  }

  /** For this content only. */
  changePlayer(player: PagePlayer): void {
    if (this.failure()) this.temporaryPlayer.set(player);
  }
}
