import { InputModalityDetector } from '@angular/cdk/a11y';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  inputBinding,
  linkedSignal,
  output,
  outputBinding,
  type Signal,
  untracked,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { whenBackOnline } from '~/core/dom/when-back-online';
import { isMissingPart } from '~/core/missing-part';
import { SettingsStore } from '~/core/settings/settings.store';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import { HistoryConfirmation } from '~/library/history/history-confirmation';
import { HistoryGate } from '~/library/history/history-gate';
import type {
  PlayerMediaTitle,
  PlayerTimeUpdate,
  PlayerUpNextItem,
  SeriesNavigationState,
  TimelineSegment,
} from '../controller/hosted-player';
import { isLivePlayback } from '../controller/resolved-playback';
import {
  WEB_PLAYER_SHARED_CONTROLS,
  webPlayerSharedControlsSetting,
} from '../controller/web-player-shared-controls';
import { createAddressDiagnostic } from '../diagnostics/address-error';
import {
  breakKindOf,
  buildDiagnosticMetadata,
  createThrownDiagnostic,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from '../diagnostics/playback-diagnostic';
import type { ExternalPlayerTarget, RecommendationTarget } from '../diagnostics/playback-recommendations';
import type { PlayerEngine } from '../engines/player-engine';
import { PLAYER_ENGINES } from '../engines/player-engines';
import { AccountStreams } from '../external/account-streams.service';
import type { VodSourceEntry } from '../movie-copies/vod-source';
import { DesktopStreamHeaders } from '../playback/desktop-stream-headers.service';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { FreshStreams } from '../playback/stream-renewal';
import { StreamRecovery, type StreamStart } from '../recovery/stream-recovery';
import { FullscreenChannelPanelComponent } from '../side-panel/fullscreen-channel-panel.component';
import { PlaybackDiagnosticPanelComponent } from './diagnostic-panel/playback-diagnostic-panel.component';
import { MissingHalfNoticeComponent } from './notices/missing-half-notice.component';
import { StreamLoadingComponent } from './notices/stream-loading.component';
import { choosePlayer, wantsEmbeddedMpv } from './choose-player';
import { InlinePlayback, type PlayerRun } from './inline-playback';
import { type ExternalLaunch, ExternalPlayerRecovery } from './recovery/external-player-recovery';
import { pastAttempts } from './recovery/external-recovery';
import { buildViewRecommendations } from './recovery/view-recommendations';

/** The user wants to see in mpv or VLC what failed in the page, which has to open it there. */
export interface ExternalFallbackRequest {
  player: ExternalPlayerTarget;
  playback: ResolvedPlayback;
  diagnostic: PlaybackDiagnostic;
  /** To be called with what comes of it. */
  trackLaunch(opening: ExternalLaunch): void;
}

/**
 * Plays a stream in the page, whatever player is set, and offers ways out when that fails. A new `playback` object
 * starts anew, also when it says the same; pages hand over the same object as long as it shall go on.
 */
@Component({
  selector: 'app-web-player-view',
  templateUrl: './web-player-view.component.html',
  styleUrl: './web-player-view.component.scss',
  providers: [{ provide: WEB_PLAYER_SHARED_CONTROLS, useFactory: webPlayerSharedControlsSetting }],
  imports: [
    FullscreenChannelPanelComponent,
    MissingHalfNoticeComponent,
    PlaybackDiagnosticPanelComponent,
    StreamLoadingComponent,
  ],
})
export class WebPlayerViewComponent {
  /** Of the content. Under another one nothing is remembered of earlier failures. */
  readonly playbackSessionKey = input.required<PlaybackSessionKey>();
  readonly playback = input<ResolvedPlayback | null>(null);
  /** What the user asked for it with. Another value asks again: what failed or has ended starts once more. */
  readonly request = input<unknown>();
  /** These two are enough for a live stream without a `playback`. */
  readonly streamUrl = input.required<string>();
  readonly title = input('');
  /** Whether its address is still looked for. Whatever played before has ended; what is put into the view says why. */
  readonly isStarting = input(false);
  /** Live channels: what fails says so there, and the user goes on to the next one. */
  readonly keepsFullscreen = input(false);
  /** Where a film begins, in seconds. */
  readonly startTime = input(0);
  /** Takes the place of the player that the user has set. */
  readonly playerOverride = input<VideoPlayer | null>(null);
  readonly seriesNavigation = input<SeriesNavigationState | null>(null);
  readonly mediaTitle = input<PlayerMediaTitle | null>(null);
  readonly upNext = input<PlayerUpNextItem | null>(null);
  readonly timelineSegments = input<readonly TimelineSegment[] | null>(null);
  /** Of a channel: recordings keep what was on. */
  readonly guide = input<LiveGuide | null>(null);
  /** Other copies of the film, to be offered after a failure. */
  readonly alternativeSources = input<readonly VodSourceEntry[]>([]);

  readonly timeUpdate = output<PlayerTimeUpdate>();
  readonly playbackFailed = output<PlaybackIssueCode>();
  readonly playbackEnded = output();
  readonly previousEpisodeRequested = output();
  readonly nextEpisodeRequested = output();
  readonly externalFallbackRequested = output<ExternalFallbackRequest>();
  /** This and the next one with the id of the copy. */
  readonly alternativeSourceRequested = output<string>();
  readonly sourceCheckRequested = output<string>();

  protected readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly settings = inject(SettingsStore);
  private readonly embeddedMpv = inject(EmbeddedMpvSupportService);
  private readonly headers = inject(DesktopStreamHeaders);
  private readonly accountStreams = inject(AccountStreams);
  private readonly streams = new FreshStreams();
  private readonly historyGate = inject(HistoryGate);
  private readonly injector = inject(Injector);
  private readonly input = inject(InputModalityDetector);
  private readonly stage = viewChild.required('stage', { read: ViewContainerRef });

  private readonly requested = computed((): ResolvedPlayback => {
    const streamUrl = this.streamUrl();
    return this.playback() ?? { streamUrl, title: untracked(this.title) || streamUrl };
  });
  /** Going over to mpv or VLC in the settings leaves alone what plays here. */
  private readonly chosenPlayer = linkedSignal<VideoPlayer, VideoPlayer>({
    source: () => this.playerOverride() ?? this.settings.player(),
    computation: (player, previous) =>
      previous && (player === 'mpv' || player === 'vlc') ? previous.value : player,
  });
  protected readonly inline = new InlinePlayback({
    sessionKey: this.playbackSessionKey,
    playback: this.requested,
    player: computed(() =>
      // With another player for this page, the user's own choice doesn't count.
      choosePlayer(
        this.chosenPlayer(),
        this.requested(),
        this.playerOverride() ? false : this.embeddedMpv.isSupported(),
      ),
    ),
    mayChangeFormat: computed(() => this.settings.streamFormat() === 'auto'),
  });
  /** Why nothing plays; null while it does. */
  readonly failure = this.inline.failure;
  private readonly isLive = computed(() => isLivePlayback(this.inline.playback()));
  protected readonly recovery = new StreamRecovery(this.playbackSessionKey);

  /** Where the film was last, for its next run. */
  private readonly position = linkedSignal<unknown, number | null>({
    source: () => [this.playbackSessionKey(), this.inline.playback()],
    computation: () => null,
  });
  private readonly resumeTime = computed(() => (this.isLive() ? 0 : (this.position() ?? this.startTime())));
  protected readonly shownTitle = computed((): PlayerMediaTitle | null => {
    const title = this.mediaTitle();
    if (title?.primary.trim()) return title;
    const primary = (this.playback()?.title ?? this.title()).trim();
    return primary && primary !== this.requested().streamUrl ? { primary } : null;
  });
  /** Whether it has nothing to play at the moment, or not yet. */
  private readonly isWaiting = linkedSignal({ source: this.inline.run, computation: (run) => run !== null });
  /** Players with controls of their own have their own sign. */
  protected readonly isLoading = computed(
    () =>
      this.isStarting() ||
      ((this.hasSharedControls || this.inline.run()?.player === 'embedded-mpv') &&
        (this.isWaiting() || this.recovery.isTrying()) &&
        !this.failure()),
  );

  /** Nothing can be shown over a window of the host. */
  protected readonly showsFullscreenPanel = computed(
    () =>
      this.settings.fullscreenChannelPanel() &&
      (this.inline.run()?.player !== 'embedded-mpv' ||
        (this.embeddedMpv.support()?.engine ?? 'frame-copy') === 'frame-copy'),
  );

  private readonly hasSharedControls = inject(WEB_PLAYER_SHARED_CONTROLS);

  protected readonly external = new ExternalPlayerRecovery(this.playbackSessionKey, ({ streamUrl }) =>
    this.historyGate.confirm({ sessionKey: this.playbackSessionKey(), streamUrls: [streamUrl] }),
  );
  protected readonly hasExternalPlayers = inject(RuntimeService).supportsManagedExternalPlayers;
  protected readonly recommendations = computed(() => {
    const diagnostic = this.failure() ?? this.inline.missingHalf();
    const run = this.inline.run();
    if (!diagnostic || !run) return [];
    const { mpv, vlc } = this.external.states();
    return buildViewRecommendations({
      ...run,
      diagnostic,
      failedPlayers: this.inline.failedPlayers(),
      hasEmbeddedMpv: this.embeddedMpv.isSupported() === true,
      hasExternalPlayers: this.hasExternalPlayers,
      externalAttempts: { mpv: pastAttempts(mpv), vlc: pastAttempts(vlc) },
      alternativeSourceCount: this.alternativeSources().length,
    });
  });

  private readonly history = new HistoryConfirmation({
    gate: this.historyGate,
    target: () => ({
      sessionKey: this.playbackSessionKey(),
      streamUrls: [this.streamUrl(), this.playback()?.streamUrl],
    }),
    sourceRevision: this.inline.playback,
  });

  constructor() {
    effect(() => {
      // The host has to look for it.
      const mayHelp = this.failure() ?? this.inline.missingHalf() ?? wantsEmbeddedMpv(this.requested());
      if (mayHelp) untracked(() => void this.embeddedMpv.ensureLoaded());
    });
    effect(() => {
      this.request();
      untracked(() => this.inline.retry());
    });
    whenBackOnline(() => {
      const failure = this.failure();
      if (failure && breakKindOf(failure) === 'away') this.inline.retry();
    });
    effect((onCleanup) => {
      // What has failed would go on loading and sounding behind the panel.
      const run = this.failure() ? null : this.inline.run();
      const over = new AbortController();
      onCleanup(() => over.abort());
      untracked(() => {
        if (run) void this.start(run, over);
        else this.headers.clear(this);
      });
    });
    inject(DestroyRef).onDestroy(() => this.headers.clear(this));
  }

  protected usePlayer(target: RecommendationTarget): void {
    this.inline.giveUp();
    if (target !== 'mpv' && target !== 'vlc') {
      this.inline.changePlayer(target);
      return;
    }
    const diagnostic = this.failure();
    void this.external.launch(target, async (trackLaunch) => {
      if (!diagnostic || this.failure() !== diagnostic) return false;
      const playback = await this.streams.take(this.inline.playback());
      if (this.failure() !== diagnostic) return false;
      this.externalFallbackRequested.emit({ player: target, playback, diagnostic, trackLaunch });
      return true;
    });
  }

  /** The player gets its stream once the host knows the headers for it. */
  private async start(run: PlayerRun, over: AbortController): Promise<void> {
    const { player } = run;
    const content = this.playbackSessionKey();
    const hadFocus = this.input.mostRecentModality === 'keyboard' && this.hasFocus();
    let engine: PlayerEngine | undefined;
    const startOf = ({ streamUrl }: ResolvedPlayback): StreamStart => ({
      streamUrl,
      isRenewable: this.streams.isRenewable(run.playback),
      signal: over.signal,
      isPaused: () => engine?.isPaused() === true,
      repeat: () => this.inline.repeat(run),
      fail: (issue) => this.fail(run, issue),
    });
    const playback = await this.streams.take(run.playback).catch((error: unknown) => {
      const metadata = buildDiagnosticMetadata({ url: run.playback.streamUrl, player });
      this.recovery.take(startOf(run.playback), createAddressDiagnostic(error, metadata));
      return undefined;
    });
    if (!playback || over.signal.aborted) return;
    const start = startOf(playback);
    const headers = this.headers.apply(playback, this);
    try {
      const [type] = await Promise.all([
        PLAYER_ENGINES[player](),
        this.accountStreams.makeRoomFor(
          playback.streamUrl,
          player === 'embedded-mpv' && this.isLive() ? content : undefined,
        ),
      ]);
      if ((await headers) === false || over.signal.aborted) return;
      const component = this.stage().createComponent(type, {
        bindings: [
          ...this.bindingsFor(run, start, this.withFreshAnswer(run, playback)),
          ...(player === 'embedded-mpv'
            ? [inputBinding('content', () => content), inputBinding('guide', this.guide)]
            : []),
        ],
      });
      engine = component.instance;
      over.signal.addEventListener('abort', () => component.destroy());
      this.recovery.open(start, () => {
        over.abort();
        this.inline.end(run);
      });
      if (hadFocus) this.moveFocusTo('.player');
    } catch (error) {
      const metadata = buildDiagnosticMetadata({ url: playback.streamUrl, player });
      this.recovery.take(start, createThrownDiagnostic(error, 'source', metadata));
      if (isMissingPart(error)) throw error;
    }
  }

  /** The browser remembers an empty answer for a film, but not for the same address with another end. */
  private withFreshAnswer({ player }: PlayerRun, playback: ResolvedPlayback): ResolvedPlayback {
    if (!this.recovery.hasFailed || player === 'embedded-mpv' || isLivePlayback(playback)) return playback;
    return { ...playback, streamUrl: `${playback.streamUrl.replace(/#.*/, '')}#${Date.now()}` };
  }

  private bindingsFor(run: PlayerRun, start: StreamStart, playback: ResolvedPlayback) {
    const bind = <Value>(name: string, value: Signal<Value>) => inputBinding(name, value);
    /** What an earlier run still has to say came too late. */
    const listen = <Value>(name: string, listener: (value: Value) => void) =>
      outputBinding<Value>(name, (value) => {
        if (run === this.inline.run()) listener(value);
      });
    return [
      inputBinding('playback', () => playback),
      inputBinding('fullscreenTarget', () => this.host),
      bind('startTime', this.resumeTime),
      bind('showCaptions', this.settings.showCaptions),
      bind('seriesNavigation', this.seriesNavigation),
      bind('mediaTitle', this.shownTitle),
      bind('upNext', this.upNext),
      bind('timelineSegments', this.timelineSegments),
      listen<PlaybackDiagnostic>('playbackIssue', (issue) => {
        // Without a status it may not be refused at all.
        if (issue.source === 'native' && this.inline.changeFormat(run, issue)) return;
        this.recovery.take(start, issue);
      }),
      listen<PlaybackDiagnostic | null>('halfMissing', (issue) => this.inline.missingHalf.set(issue)),
      listen<boolean>('waitingChange', (isWaiting) => this.isWaiting.set(isWaiting)),
      listen('restartRequested', () => this.inline.repeat(run)),
      listen('playbackStarted', () => {
        this.recovery.begin(start);
        this.inline.play(run);
      }),
      listen<PlayerTimeUpdate>('timeUpdate', (update) => this.takeTime(update)),
      listen('playbackEnded', () => {
        this.inline.end(run);
        this.position.set(0);
        this.playbackEnded.emit();
      }),
      listen('previousEpisodeRequested', () => this.previousEpisodeRequested.emit()),
      listen('nextEpisodeRequested', () => this.nextEpisodeRequested.emit()),
    ];
  }

  private fail(run: PlayerRun, issue: PlaybackDiagnostic): void {
    // The controls go away.
    const hadFocus = document.fullscreenElement === this.host || this.hasFocus();
    if (!this.inline.fail(run, issue)) return;
    if (hadFocus) this.moveFocusTo('app-playback-diagnostic-panel');
    if (document.fullscreenElement === this.host && !this.keepsFullscreen())
      document.exitFullscreen().catch(() => undefined);
    this.playbackFailed.emit(issue.code);
  }

  /** Whether what has the focus goes away with the player or its failure. The channel list stays. */
  private hasFocus(): boolean {
    return this.host.querySelector(':scope > :is(.player, app-playback-diagnostic-panel) :focus') !== null;
  }

  /** To the first button there, once it is drawn. */
  private moveFocusTo(place: string): void {
    const focus = (): void => {
      const button = this.host.querySelector<HTMLElement>(`${place} button:not(:disabled)`);
      button?.focus({ preventScroll: true });
    };
    afterNextRender(focus, { injector: this.injector });
  }

  private takeTime(update: PlayerTimeUpdate): void {
    // A player that failed may say 0, which is no place to go on from.
    if (this.failure()) return;
    const { currentTime, playing } = update;
    this.recovery.note(playing);
    if (Number.isFinite(currentTime) && currentTime >= 0) this.position.set(currentTime);
    this.history.record(currentTime, playing);
    this.timeUpdate.emit(update);
  }
}
