import {
  computed,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
  output,
  type Signal,
} from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { SettingsStore } from '~/core/settings/settings.store';
import type {
  PlayerMediaTitle,
  PlayerTimeUpdate,
  PlayerUpNextItem,
  SeriesNavigationState,
  TimelineSegment,
} from '../controller/hosted-player';
import type { PlayerController } from '../controller/player-controller';
import { isLivePlayback } from '../controller/resolved-playback';
import { WEB_PLAYER_SHARED_CONTROLS } from '../controller/web-player-shared-controls';
import type { PlaybackDiagnostic } from '../diagnostics/playback-diagnostic';

/**
 * A player for the page. Each instance plays one playback: for another one, or for the same once more, there is a new
 * instance. It begins in `ngOnInit`, so that the stream is on its way before the controls are drawn.
 */
@Directive()
export abstract class PlayerEngine {
  readonly playback = input.required<ResolvedPlayback>();
  /** Where to begin, in seconds. Read once, when the stream is there. */
  readonly startTime = input(0);
  readonly showCaptions = input(false);
  readonly seriesNavigation = input<SeriesNavigationState | null>(null);
  readonly mediaTitle = input<PlayerMediaTitle | null>(null);
  readonly upNext = input<PlayerUpNextItem | null>(null);
  readonly timelineSegments = input<readonly TimelineSegment[] | null>(null);
  /** What fills the screen; the engine itself when there is none. */
  readonly fullscreenTarget = input<HTMLElement | null>(null);

  readonly timeUpdate = output<PlayerTimeUpdate>();
  /** It does not play, and will not. */
  readonly playbackIssue = output<PlaybackDiagnostic>();
  /** It plays without its sound or its picture; null when both are there after all. */
  readonly halfMissing = output<PlaybackDiagnostic | null>();
  /** Whether it has nothing to play at the moment. */
  readonly waitingChange = output<boolean>();
  /** The user wants it to begin anew. */
  readonly restartRequested = output();
  readonly playbackStarted = output();
  readonly playbackEnded = output();
  readonly previousEpisodeRequested = output();
  readonly nextEpisodeRequested = output();

  readonly hasSharedControls = inject(WEB_PLAYER_SHARED_CONTROLS);
  readonly surface: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Of the program. */
  protected readonly language = inject(SettingsStore).language;
  /** For the shared controls. */
  abstract readonly controller: PlayerController;
  /** By the user. */
  abstract readonly isPaused: Signal<boolean>;
  readonly isLive = computed(() => isLivePlayback(this.playback()));
  /** Aborted when the engine goes, and with it everything that was started here. */
  protected readonly signal: AbortSignal;

  constructor() {
    const lifetime = new AbortController();
    this.signal = lifetime.signal;
    inject(DestroyRef).onDestroy(() => lifetime.abort());
  }

  protected report(issue: PlaybackDiagnostic): void {
    // A library may notice only now that it was ended.
    if (!this.signal.aborted) this.playbackIssue.emit(issue);
  }
}
