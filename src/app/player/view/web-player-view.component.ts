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
import { hostText } from '~common/text/host-texts';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { whenBackOnline } from '~/core/dom/when-back-online';
import { isMissingPart } from '~/core/missing-part';
import { isWithoutAnswer, playbackFailure } from '~/core/portals/playback-failure';
import { SettingsStore } from '~/core/settings/settings.store';
import { RestartableTimer } from '~/core/timing/restartable-timer';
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
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  createThrownDiagnostic,
  isRefusal,
  isUnanswered,
  mayBeRefusal,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from '../diagnostics/playback-diagnostic';
import { findStatus, isUnexplained, withKnownAccess } from '../diagnostics/browser-access';
import type { ExternalPlayerTarget, RecommendationTarget } from '../diagnostics/playback-recommendations';
import { playbackSourceKindOf, playbackSourceKindOfDiagnostic } from '../diagnostics/playback-source-kind';
import { PLAYER_ENGINES } from '../engines/player-engines';
import { AccountStreams, STREAM_RETRY_MS } from '../external/account-streams.service';
import { keepPictureInPicture } from '../media-element/picture-in-picture';
import type { VodSourceEntry } from '../movie-copies/vod-source';
import { DesktopStreamHeaders } from '../playback/desktop-stream-headers.service';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { FreshStreams } from '../playback/stream-renewal';
import { FullscreenChannelPanelComponent } from '../side-panel/fullscreen-channel-panel.component';
import { PlaybackDiagnosticPanelComponent } from './diagnostic-panel/playback-diagnostic-panel.component';
import { MissingHalfNoticeComponent } from './notices/missing-half-notice.component';
import { StreamLoadingComponent } from './notices/stream-loading.component';
import { choosePlayer, wantsEmbeddedMpv } from './choose-player';
import { InlinePlayback, type PlayerRun } from './inline-playback';
import { type ExternalLaunch, ExternalPlayerRecovery } from './recovery/external-player-recovery';
import { buildViewRecommendations } from './recovery/view-recommendations';

/** Most servers let go of the stream before within some seconds. */
const USUAL_REFUSALS = 2;
/** Who fails sooner after the start would do so again. */
const LEAST_PLAY_MS = 10_000;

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
  host: { class: 'web-player-view' },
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
  /** The last run that a server has refused, or may have. It is repeated while the stream before may be the reason. */
  private refusedRun?: PlayerRun;
  private readonly repetition = new RestartableTimer();
  /** How often in a row the server has refused this content. */
  private readonly refusals = linkedSignal({ source: this.playbackSessionKey, computation: () => 0 });
  protected readonly isLongRefused = computed(() => this.refusals() > USUAL_REFUSALS);
  /** The user has paused what plays. */
  private readonly isPaused = linkedSignal({ source: this.inline.run, computation: () => false });
  /** The last run that has played, and when it began. */
  private lastPlayed?: { run: PlayerRun; start: number };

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
        this.isWaiting() &&
        !this.failure()),
  );

  /** Nothing can be shown over a window of the host. */
  protected readonly hasPictureInPage = computed(
    () =>
      this.inline.run()?.player !== 'embedded-mpv' ||
      (this.embeddedMpv.support()?.engine ?? 'frame-copy') === 'frame-copy',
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
      externalAttempts: { mpv: mpv.attempts, vlc: vlc.attempts },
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
      if (failure && isUnanswered(failure) && !this.isPaused()) this.inline.retry();
    });
    effect((onCleanup) => {
      // What has failed would go on loading and sounding behind the panel.
      const run = this.failure() ? null : this.inline.run();
      const over = new AbortController();
      onCleanup(() => over.abort());
      untracked(() => {
        if (run) void this.start(run, over.signal);
        else this.headers.clear(this);
      });
    });
    inject(DestroyRef).onDestroy(() => {
      this.headers.clear(this);
      this.repetition.stop();
    });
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
  private async start(run: PlayerRun, over: AbortSignal): Promise<void> {
    const { player } = run;
    const content = this.playbackSessionKey();
    const hadFocus = this.input.mostRecentModality === 'keyboard' && this.hasFocus();
    const playback = await this.streams.take(run.playback).catch((error: unknown) => {
      this.takeRenewalFailure(run, error);
      return undefined;
    });
    if (!playback || over.aborted) return;
    const headers = this.headers.apply(playback, this);
    try {
      const [engine] = await Promise.all([
        PLAYER_ENGINES[player](),
        this.accountStreams.makeRoomFor(
          playback.streamUrl,
          player === 'embedded-mpv' && this.isLive() ? content : undefined,
        ),
      ]);
      if ((await headers) === false || over.aborted) return;
      const component = this.stage().createComponent(engine, {
        bindings: [
          ...this.bindingsFor(run, this.withFreshAnswer(run, playback)),
          ...(player === 'embedded-mpv'
            ? [inputBinding('content', () => content), inputBinding('guide', this.guide)]
            : []),
        ],
      });
      over.addEventListener('abort', () => component.destroy());
      const end = (): void => {
        component.destroy();
        this.inline.end(run);
      };
      const stream = { streamUrl: playback.streamUrl, end };
      this.accountStreams.add(stream);
      component.onDestroy(() => this.accountStreams.remove(stream, run !== this.refusedRun));
      if (hadFocus) this.moveFocusTo('.player');
    } catch (error) {
      const metadata = buildDiagnosticMetadata({ url: playback.streamUrl, player });
      this.takeIssue(run, createThrownDiagnostic(error, 'source', metadata));
      if (isMissingPart(error)) throw error;
    }
  }

  /** The browser remembers an empty answer for a film, but not for the same address with another end. */
  private withFreshAnswer({ player }: PlayerRun, playback: ResolvedPlayback): ResolvedPlayback {
    if (!this.refusedRun || player === 'embedded-mpv' || isLivePlayback(playback)) return playback;
    return { ...playback, streamUrl: `${playback.streamUrl.replace(/#.*/, '')}#${Date.now()}` };
  }

  private takeRenewalFailure(run: PlayerRun, error: unknown): void {
    const metadata = buildDiagnosticMetadata({ url: run.playback.streamUrl, player: run.player });
    const details = error instanceof Error ? error.message : undefined;
    const withoutAddress = playbackFailure(error);
    const sentInstead = isWithoutAnswer(withoutAddress) ? undefined : 'refusal';
    this.takeIssue(
      run,
      createPlaybackDiagnostic({
        code: 'network-error',
        source: 'source',
        metadata,
        details,
        sentInstead,
        withoutAddress,
      }),
    );
  }

  private bindingsFor(run: PlayerRun, playback: ResolvedPlayback) {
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
      listen<PlaybackDiagnostic>('playbackIssue', (issue) => this.takeIssue(run, issue)),
      listen<PlaybackDiagnostic | null>('halfMissing', (issue) => this.inline.missingHalf.set(issue)),
      listen<boolean>('waitingChange', (isWaiting) => this.isWaiting.set(isWaiting)),
      listen('restartRequested', () => this.inline.repeat(run)),
      listen('playbackStarted', () => {
        this.refusals.set(0);
        this.accountStreams.noteStart(run.playback.streamUrl);
        if (this.lastPlayed?.run !== run) this.lastPlayed = { run, start: Date.now() };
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

  private takeIssue(run: PlayerRun, given: PlaybackDiagnostic): void {
    if (run === this.refusedRun) return;
    const issue = withKnownAccess(given);
    if (this.isWorthAnotherStart(run, issue)) {
      this.inline.repeat(run);
      return;
    }
    // It may not be refused at all.
    if (issue.source === 'native' && this.inline.changeFormat(run, issue)) return;
    const hasPlayed = this.lastPlayed?.run === run;
    if (hasPlayed ? isRefusal(issue) : mayBeRefusal(issue)) this.refusedRun = run;
    if (run === this.refusedRun && this.accountStreams.isWorthAnotherTry(run.playback.streamUrl)) {
      keepPictureInPicture();
      this.isWaiting.set(true);
      this.refusals.update((count) => count + 1);
      this.repetition.start(STREAM_RETRY_MS, () => this.inline.repeat(run));
      return;
    }
    if (isUnexplained(issue)) void this.askWhy(run, issue);
    else this.fail(run, issue);
  }

  /**
   * How the server refuses the stream, or whether it is there at all and only forbids pages to read. Nothing else of its
   * account plays any more.
   */
  private async askWhy(run: PlayerRun, issue: PlaybackDiagnostic): Promise<void> {
    const question = new AbortController();
    const stream = { streamUrl: issue.sourceUrl, end: () => question.abort() };
    this.accountStreams.add(stream);
    const httpStatus = await findStatus(issue.sourceUrl, question.signal);
    const isGiven = httpStatus !== undefined && httpStatus < 400;
    this.accountStreams.remove(stream, isGiven);
    if (isGiven) this.fail(run, withKnownAccess(issue));
    else if (httpStatus) this.fail(run, { ...issue, code: 'network-error', httpStatus });
    else this.fail(run, { ...issue, code: 'network-error', details: hostText('Nothing was received') });
  }

  private fail(run: PlayerRun, issue: PlaybackDiagnostic): void {
    // The controls go away.
    const hadFocus = document.fullscreenElement === this.host || this.hasFocus();
    if (!this.inline.fail(run, this.withReason(run, issue))) return;
    if (hadFocus) this.moveFocusTo('app-playback-diagnostic-panel');
    if (document.fullscreenElement === this.host && !this.keepsFullscreen())
      document.exitFullscreen().catch(() => undefined);
    this.playbackFailed.emit(issue.code);
  }

  /** Whatever its status, a refusal is most often about the account: that has ended, or plays elsewhere. */
  private withReason({ playback }: PlayerRun, issue: PlaybackDiagnostic): PlaybackDiagnostic {
    const isAboutAccount = isRefusal(issue) && this.accountStreams.hasAccount(playback.streamUrl);
    return isAboutAccount ? { ...issue, sentInstead: issue.sentInstead ?? 'refusal' } : issue;
  }

  /**
   * Whether a stream that has played does so again from its start: a channel in one piece, which a damaged moment or a
   * lost connection ends, or one at a new address, such as a film after a long pause.
   */
  private isWorthAnotherStart(run: PlayerRun, issue: PlaybackDiagnostic): boolean {
    const { lastPlayed } = this;
    if (lastPlayed?.run !== run || Date.now() - lastPlayed.start < LEAST_PLAY_MS) return false;
    const kinds = [playbackSourceKindOf(issue.sourceUrl), playbackSourceKindOfDiagnostic(issue)];
    const isInOnePiece = this.isLive() && kinds.includes('mpegts');
    if (issue.code === 'media-decode-error') return isInOnePiece;
    const isLost = issue.code === 'network-error';
    return (
      (isInOnePiece && isLost) || (this.streams.isRenewable(run.playback) && (isRefusal(issue) || isLost))
    );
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
    this.isPaused.set(!playing);
    if (Number.isFinite(currentTime) && currentTime >= 0) this.position.set(currentTime);
    this.history.record(currentTime, playing);
    this.timeUpdate.emit(update);
  }
}
