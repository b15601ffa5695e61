import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { hasModifier, hasOpenSurface, isTextInputTarget } from '~/core/dom/page-state';
import { whenBackOnline } from '~/core/dom/when-back-online';
import { createLogger } from '~/core/logging/logger';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { HistoryConfirmation } from '~/library/history/history-confirmation';
import { HistoryGate } from '~/library/history/history-gate';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { RemoteKeysService } from '~/tv/remote-keys.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { PictureDirective } from '~/widgets/picture.directive';
import { volumeIconFor } from '../controls/player-labels';
import { arePlayerKeysSuspended, isKeyOfControl } from '../controls/surface/event-targets';
import { heardVolume } from '../controller/player-preferences';
import { PlayerVolume } from '../controls/volume/player-volume';
import { withKnownAccess } from '../diagnostics/browser-access';
import { createNativeMediaDiagnostic } from '../diagnostics/media-element-error';
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  isRefusal,
  mayBeRefusal,
  type PlaybackDiagnostic,
} from '../diagnostics/playback-diagnostic';
import { followWaiting } from '../engines/stream-shortcomings';
import { openStream } from '../engines/streaming/open-stream';
import { AccountStreams, STREAM_RETRY_MS } from '../external/account-streams.service';
import { canSetMediaVolume, setMediaElementVolume } from '../media-element/media-element';
import { DesktopStreamHeaders } from '../playback/desktop-stream-headers.service';
import { FreshStreams } from '../playback/stream-renewal';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { diagnosticTitleKey } from '../view/diagnostic-panel/diagnostic-texts';
import { loadDominantImageColor } from './dominant-image-color';

const VOLUME_STEP = 0.05;
/** A station that broke off sooner would do so again. */
const SECONDS_WORTH_A_RESTART = 10;

/** Plays a radio station. Which stations there are, the page knows. */
@Component({
  selector: 'app-audio-player',
  templateUrl: './audio-player.component.html',
  styleUrl: './audio-player.component.scss',
  host: {
    '[style.--radio-accent]': 'accent()',
    '(document:keydown)': 'handleKeyboard($event)',
  },
  hostDirectives: [FocusableGroupDirective],
  imports: [MatIcon, MatIconButton, MatTooltip, PictureDirective, TranslatePipe],
})
export class AudioPlayerComponent {
  readonly icon = input('');
  /** Empty while the address of the station is still looked for. */
  readonly url = input.required<string>();
  /** Says more of the same stream, such as the headers that its server expects. */
  readonly playback = input<ResolvedPlayback | null>(null);
  readonly channelName = input('');
  /** What the user asked for the station with. Another value asks again: it plays once more if it doesn't. */
  readonly request = input<unknown>();
  readonly playbackSessionKey = input<PlaybackSessionKey | null>(null);
  readonly channelSwitchRequested = output<'previous' | 'next'>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly logger = createLogger('AudioPlayer');
  private readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  private readonly remoteKeys = inject(RemoteKeysService);
  private readonly accountStreams = inject(AccountStreams);
  private readonly streams = new FreshStreams();
  private readonly headers = inject(DesktopStreamHeaders);
  private readonly opened = computed(() => this.playback() ?? { streamUrl: this.url(), title: '' });
  private station?: AbortController;
  private readonly repetition = new RestartableTimer();
  private readonly audio = viewChild.required<ElementRef<HTMLAudioElement>>('audio');

  /** Counts how often the user started the same station anew. */
  private readonly restarts = signal(0);
  protected readonly playState = signal<'play' | 'paused'>('paused');
  /** Whether it shall play and has nothing to play. */
  protected readonly isWaiting = signal(false);
  /** Whether the station has ended for want of a network, and not by the user. */
  private isCutOff = false;
  /** Why nothing is heard, as the key of a text. */
  protected readonly failureKey = signal<string | null>(null);
  protected readonly isHeard = computed(() => this.playState() === 'play' && !this.isWaiting());
  protected readonly stateKey = computed(() => {
    if (this.isHeard()) return 'WORKSPACE.DASHBOARD.TYPE_LIVE';
    const restKey =
      this.playState() === 'play' ? 'EMBEDDED_MPV.PLAYER.LOADING_STREAM' : 'DOWNLOADS.STATUS.PAUSED';
    return this.failureKey() ?? restKey;
  });
  protected readonly level = new PlayerVolume({
    apply: (volume) => setMediaElementVolume(this.audio().nativeElement, volume),
    flash: () => undefined,
    mutedLabel: () => '',
  });
  protected readonly canSetVolume = computed(canSetMediaVolume);
  protected readonly volumeIcon = computed(() => volumeIconFor(this.level.value()));
  /** Null when there is none, or none that can be loaded. Another station is another chance. */
  protected readonly logo = linkedSignal<[string, string], string | null>({
    source: () => [this.url(), this.icon()],
    computation: ([, icon]) => icon || null,
  });
  protected readonly accent = signal<string | null>(null);

  constructor() {
    const history = new HistoryConfirmation({
      gate: inject(HistoryGate),
      target: () => ({ sessionKey: this.playbackSessionKey(), streamUrls: [this.url()] }),
    });
    afterRenderEffect({
      write: (onCleanup) => {
        const audio = this.audio().nativeElement;
        setMediaElementVolume(audio, untracked(this.level.value));
        // Not in the template, which would check the page several times a second.
        audio.ontimeupdate = () => history.record(audio.currentTime, !audio.paused && !audio.seeking);
        this.restarts();
        const url = this.url();
        const station = new AbortController();
        this.station = station;
        onCleanup(() => {
          station.abort();
          this.repetition.stop();
        });
        void untracked(() => this.start(url, station));
      },
    });
    afterRenderEffect({
      write: () => {
        this.request();
        const audio = this.audio().nativeElement;
        if (audio.paused) untracked(() => this.play());
      },
    });
    // From a phone too.
    afterRenderEffect({
      write: () => {
        const volume = heardVolume();
        untracked(() => this.level.set(volume));
      },
    });
    whenBackOnline(() => {
      if (this.isCutOff) this.play();
    });
    this.followLogoColor();
  }

  private play(): void {
    if (!this.url()) return;
    const audio = this.audio().nativeElement;
    if (this.failureKey() || audio.ended || this.station?.signal.aborted) {
      this.restarts.update((count) => count + 1);
      return;
    }
    this.playState.set('play');
    audio.play().catch((error: unknown) => {
      // The next station cut it off.
      if (error instanceof DOMException && error.name === 'AbortError') return;
      this.logger.warn('Audio playback failed:', error);
      this.playState.set('paused');
    });
  }

  protected togglePaused(): void {
    if (this.playState() !== 'play') {
      this.play();
      return;
    }
    this.playState.set('paused');
    this.audio().nativeElement.pause();
  }

  protected switchChannel(direction: 'previous' | 'next'): void {
    this.channelSwitchRequested.emit(direction);
  }

  /** These keys work anywhere on the page. */
  protected handleKeyboard(event: KeyboardEvent): void {
    if (event.defaultPrevented || hasModifier(event) || isTextInputTarget(event) || hasOpenSurface()) return;
    if (arePlayerKeysSuspended(this.host)) return;
    if (event.key === 'ArrowUp') this.level.adjust(VOLUME_STEP);
    else if (event.key === 'ArrowDown') this.level.adjust(-VOLUME_STEP);
    else if (event.key.toLowerCase() === 'm') this.level.toggleMute();
    else if (/^[k ]$/i.test(event.key) && !isKeyOfControl(event)) this.togglePaused();
    else if (this.isPlayKey(event)) this.togglePaused();
    else return;
    event.preventDefault();
  }

  /** Browsers on other devices act on it themselves. Space presses the focused button. */
  private isPlayKey(event: KeyboardEvent): boolean {
    return this.isOnTv && event.key !== ' ' && this.remoteKeys.normalize(event) === 'playpause';
  }

  private async start(url: string, station: AbortController): Promise<void> {
    const { signal } = station;
    const media = this.audio().nativeElement;
    const player = 'html5';
    this.failureKey.set(null);
    this.isCutOff = false;
    this.playState.set('play');
    this.isWaiting.set(true);
    if (!url) return;
    let hasPlayed = false;
    let isEndless = false;
    let isRefused = false;
    const fail = (given: PlaybackDiagnostic): void => {
      if (signal.aborted) return;
      const issue = withKnownAccess(given);
      isRefused = hasPlayed ? isRefusal(issue) : mayBeRefusal(issue);
      const isWorthAnotherStart =
        (hasPlayed && media.currentTime > SECONDS_WORTH_A_RESTART) ||
        (isRefused && this.accountStreams.isWorthAnotherTry(url));
      const wasWanted = this.playState() === 'play';
      station.abort();
      this.playState.set('paused');
      if (isWorthAnotherStart) {
        if (wasWanted) this.startSoon();
        return;
      }
      this.failureKey.set(diagnosticTitleKey(issue.code));
      this.isCutOff = wasWanted && mayBeRefusal(issue) && !isRefusal(issue);
    };
    const metadata = buildDiagnosticMetadata({ url, player });
    const onError = (): void => fail(createNativeMediaDiagnostic(media.error, metadata));
    media.addEventListener('error', onError, { signal });
    const lose = (): void =>
      fail(createPlaybackDiagnostic({ code: 'network-error', source: 'source', metadata }));
    // Browsers that play a station by themselves take a broken connection for its end.
    const onEnd = (): void => (isEndless ? lose() : this.playState.set('paused'));
    media.addEventListener('ended', onEnd, { signal });
    const onPlaying = (): void => {
      hasPlayed = true;
      isEndless = media.duration === Infinity;
      this.accountStreams.noteStart(url);
    };
    media.addEventListener('playing', onPlaying, { signal });
    const playback = await this.streams.take(this.opened()).catch(() => null);
    if (!playback) lose();
    if (!playback || signal.aborted) return;
    const { streamUrl } = playback;
    signal.addEventListener('abort', () => this.headers.clear(station));
    const areHeadersSet = this.headers.apply(playback, station);
    await this.accountStreams.makeRoomFor(streamUrl);
    if ((await areHeadersSet) === false || signal.aborted) return;
    const inline = { streamUrl, end: () => station.abort() };
    this.accountStreams.add(inline);
    signal.addEventListener('abort', () => {
      this.playState.set('paused');
      this.accountStreams.remove(inline, !isRefused);
    });
    const stream = { media, url: streamUrl, player, signal, isLive: true, startTime: 0 } as const;
    const request = { ...stream, onIssue: fail, onTracksChange: () => undefined };
    followWaiting(media, request, (isWaiting) => this.isWaiting.set(isWaiting));
    await openStream(request);
    if (signal.aborted) return;
    // The user may have changed their mind meanwhile.
    if (this.playState() === 'play') this.play();
    else media.pause();
  }

  /** Until then the station seems to load, and the user may stop it. */
  private startSoon(): void {
    this.isWaiting.set(true);
    this.playState.set('play');
    this.repetition.start(STREAM_RETRY_MS, () => {
      if (this.playState() === 'play') this.restarts.update((count) => count + 1);
    });
  }

  private followLogoColor(): void {
    const requests = createLatestRequestTracker();
    effect(() => {
      const icon = this.icon();
      const request = requests.start();
      this.accent.set(null);
      if (!icon) return;
      void loadDominantImageColor(icon).then((color) => {
        if (requests.isLatest(request)) this.accent.set(color);
      });
    });
  }
}
