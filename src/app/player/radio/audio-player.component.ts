/*
 * Plays one live audio stream in an audio element and shows its state, volume and logo colour. An
 * effect calls `start` whenever the address or the count of restarts changes, and aborts the
 * controller of the previous start first. `start` takes a usable address, sets the headers, makes
 * room on the account and opens the stream; issues on the way go to the recovery, which can repeat
 * the start or let it fail. `playState` holds what is wanted rather than what the element does, so
 * buttons, keys and the slow steps of `start` all go by it.
 */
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
import { TranslatePipe } from '@ngx-translate/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { keyName } from '~/core/dom/keyboard';
import { hasModifier, hasOpenSurface, isTextInputTarget } from '~/core/dom/page-state';
import { whenBackOnline } from '~/core/dom/when-back-online';
import { createLogger } from '~/core/logging/logger';
import { HistoryConfirmation } from '~/library/history/history-confirmation';
import { HistoryGate } from '~/library/history/history-gate';
import { RemoteKeysService } from '~/tv/remote-keys.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { LabelDirective } from '~/widgets/label.directive';
import { PictureDirective } from '~/widgets/picture.directive';
import { volumeIconFor } from '../controls/player-labels';
import { arePlayerKeysSuspended, isKeyOfControl } from '../controls/surface/event-targets';
import { heardVolume } from '../controller/player-preferences';
import { PlayerVolume } from '../controls/volume/player-volume';
import { createAddressDiagnostic } from '../diagnostics/address-error';
import { createNativeMediaDiagnostic } from '../diagnostics/media-element-error';
import {
  breakKindOf,
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackDiagnostic,
} from '../diagnostics/playback-diagnostic';
import { followWaiting } from '../engines/stream-shortcomings';
import { openStream } from '../engines/streaming/open-stream';
import { AccountStreams } from '../external/account-streams.service';
import { canSetMediaVolume, setMediaElementVolume } from '../media-element/media-element';
import { DesktopStreamHeaders } from '../playback/desktop-stream-headers.service';
import { FreshStreams } from '../playback/stream-renewal';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { StreamRecovery, type StreamStart } from '../recovery/stream-recovery';
import { diagnosticTitleKey } from '../view/diagnostic-panel/diagnostic-texts';
import { loadDominantImageColor } from './dominant-image-color';

const VOLUME_STEP = 0.05;

/** Plays a radio station. Which stations there are, the page knows. */
@Component({
  selector: 'app-audio-player',
  templateUrl: './audio-player.component.html',
  styleUrl: './audio-player.component.scss',
  host: {
    '[style.--radio-accent]': 'accent()',
    '(document:keydown)': 'handleKeyboard($event)',
  },
  imports: [LabelDirective, MatIcon, MatIconButton, PictureDirective, TranslatePipe],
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
  /**
   * The bare playback made from the address has no portal link, so it is never renewed.
   */
  private readonly opened = computed(() => this.playback() ?? { streamUrl: this.url(), title: '' });
  /**
   * Belongs to the latest start. Once it is aborted there is nothing left to resume, and `play`
   * has to start anew.
   */
  private station?: AbortController;
  private readonly audio = viewChild.required<ElementRef<HTMLAudioElement>>('audio');

  /** Counts how often the user started the same station anew. */
  private readonly restarts = signal(0);
  /**
   * Already `play` while the stream is loading; `isHeard` tells whether there is sound.
   */
  protected readonly playState = signal<'play' | 'paused'>('paused');
  /** Whether it shall play and has nothing to play. */
  protected readonly isWaiting = signal(false);
  /** Why nothing is heard. */
  private readonly failure = signal<PlaybackDiagnostic | null>(null);
  private readonly recovery = new StreamRecovery(this.url);
  protected readonly isHeard = computed(
    () => this.playState() === 'play' && !this.isWaiting() && !this.recovery.isTrying(),
  );
  /**
   * The failure is asked before the play state, because a failed start is also set to paused and
   * would otherwise read as if the user had paused it.
   */
  protected readonly stateKey = computed(() => {
    if (this.isHeard()) return 'WORKSPACE.DASHBOARD.TYPE_LIVE';
    const failure = this.failure();
    if (failure) return diagnosticTitleKey(failure.code);
    return this.playState() === 'play' ? 'EMBEDDED_MPV.PLAYER.LOADING_STREAM' : 'DOWNLOADS.STATUS.PAUSED';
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
    // The array is a new one whenever the address or the icon changes, so a logo that was set to
    // null is tried again even if the next station has the same icon.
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
        // Untracked, or each change of the volume would start the station anew.
        setMediaElementVolume(audio, untracked(this.level.value));
        // Not in the template, which would check the page several times a second.
        audio.ontimeupdate = () => {
          const isPlaying = !audio.paused && !audio.seeking;
          this.recovery.note(isPlaying);
          history.record(audio.currentTime, isPlaying);
        };
        // Read only to depend on it: a higher count runs this effect again though the address is
        // the same.
        this.restarts();
        const url = this.url();
        const station = new AbortController();
        this.station = station;
        onCleanup(() => station.abort());
        // `start` reads `opened` and other signals before its first wait. If they were tracked, a
        // new playback record for the same address would cut the station off.
        void untracked(() => this.start(url, station));
      },
    });
    afterRenderEffect({
      write: () => {
        // Read only so that a new value runs this again. A station that is playing is left alone.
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
    // Only a failure of the kind `away` is tried again by itself. As the failure is still set,
    // `play` starts anew instead of resuming.
    whenBackOnline(() => {
      const failure = this.failure();
      if (failure && breakKindOf(failure) === 'away') this.play();
    });
    this.followLogoColor();
  }

  /**
   * Resumes the element, or starts anew after a failure, an end or an abort. Starting anew only
   * raises `restarts`; the effect then does the work, so there is one path into `start`.
   */
  private play(): void {
    if (!this.url()) return;
    const audio = this.audio().nativeElement;
    if (this.failure() || audio.ended || this.station?.signal.aborted) {
      this.restarts.update((count) => count + 1);
      return;
    }
    // Set before the recovery is asked, so that while it is pending the user's wish is noted,
    // which it can read through `isPaused`, and the element isn't touched.
    this.playState.set('play');
    if (this.recovery.isPending) return;
    audio.play().catch((error: unknown) => {
      // The browser may want a click first. All else is told as an error of the stream, or the next one cut it off.
      if ((error as Error).name !== 'NotAllowedError') return;
      this.logger.warn('Audio playback failed:', error);
      this.playState.set('paused');
    });
  }

  protected togglePaused(): void {
    if (this.playState() !== 'play') {
      this.play();
      return;
    }
    // The station isn't aborted here, so `play` can go on with the same stream.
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
    const key = keyName(event);
    if (key === 'ArrowUp') this.level.adjust(VOLUME_STEP);
    else if (key === 'ArrowDown') this.level.adjust(-VOLUME_STEP);
    else if (key === 'M') this.level.toggleMute();
    else if (/^[K ]$/.test(key) && !isKeyOfControl(event)) this.togglePaused();
    else if (this.isPlayKey(event)) this.togglePaused();
    else return;
    // Reached only by keys that did something; the others have returned and keep their effect in
    // the browser.
    event.preventDefault();
  }

  /** Browsers on other devices act on it themselves. Space presses the focused button. */
  private isPlayKey(event: KeyboardEvent): boolean {
    return this.isOnTv && event.key !== ' ' && this.remoteKeys.normalize(event) === 'playpause';
  }

  /**
   * Runs once for each address and restart. The signal is checked again after the waits, since
   * another start or a failure may have ended this one meanwhile, and both would act on the same
   * audio element.
   */
  private async start(url: string, station: AbortController): Promise<void> {
    const { signal } = station;
    const media = this.audio().nativeElement;
    const player = 'html5';
    this.failure.set(null);
    this.playState.set('play');
    this.isWaiting.set(true);
    // With no address yet it stays in the loading state set above. The effect calls again when the
    // address arrives.
    if (!url) return;
    const opened = this.opened();
    // The address is that of the playback passed in, but whether it can be renewed is asked of the
    // original one.
    const startOf = ({ streamUrl }: ResolvedPlayback): StreamStart => ({
      streamUrl,
      isRenewable: this.streams.isRenewable(opened),
      signal,
      isPaused: () => this.playState() === 'paused',
      // The effect aborts this start and begins another. That one takes the same playback a second
      // time, so with a portal link and a provided renewal it gets a new address.
      repeat: () => this.restarts.update((count) => count + 1),
      // Aborting stops the listeners of this start and sets the state to paused; the failure set
      // next then decides what `stateKey` shows.
      fail: (issue) => {
        station.abort();
        this.failure.set(issue);
      },
    });
    // On a restart the cleanup aborts the old start before the new one runs, so this `paused` is
    // overwritten by the new `play`.
    signal.addEventListener('abort', () => this.playState.set('paused'));
    const metadata = buildDiagnosticMetadata({ url, player });
    // When no address can be had, the recovery takes the issue like any other, and null ends this
    // start.
    const playback = await this.streams.take(opened).catch((error: unknown) => {
      this.recovery.take(startOf(opened), createAddressDiagnostic(error, metadata));
      return null;
    });
    if (!playback || signal.aborted) return;
    const start = startOf(playback);
    const onIssue = (issue: PlaybackDiagnostic): void => this.recovery.take(start, issue);
    // The audio element outlives the starts, so the listeners are bound to the signal. Otherwise
    // an old start would still answer the events of the next stream.
    const on = (name: string, listener: () => void): void =>
      media.addEventListener(name, listener, { signal });
    on('error', () => onIssue(createNativeMediaDiagnostic(media.error, metadata)));
    let isEndless = false;
    on('playing', () => {
      // Noted while it plays, as the duration of an endless stream may become finite once it ends.
      isEndless = media.duration === Infinity;
      this.recovery.begin(start);
    });
    // A recording with a finite length just ends as paused. `play` then finds `audio.ended` and
    // starts it anew.
    on('ended', () => {
      // Browsers that play a station by themselves take a broken connection for its end.
      if (isEndless) onIssue(createPlaybackDiagnostic({ code: 'network-error', source: 'source', metadata }));
      else this.playState.set('paused');
    });
    // The controller serves as the player's identity, so each start gives back only the headers it
    // asked for itself.
    signal.addEventListener('abort', () => this.headers.clear(station));
    // Not awaited yet, so that the headers are set while room is made on the account. The
    // comparison with `false` below matters: undefined means there was nothing to wait for, and
    // the start goes on.
    const areHeadersSet = this.headers.apply(playback, station);
    await this.accountStreams.makeRoomFor(playback.streamUrl);
    if ((await areHeadersSet) === false || signal.aborted) return;
    this.recovery.open(start, () => station.abort());
    const stream = { media, url: playback.streamUrl, player, signal, isLive: true, startTime: 0 } as const;
    const request = { ...stream, onIssue, onTracksChange: () => undefined, onRestart: () => start.repeat() };
    followWaiting(media, request, (isWaiting) => this.isWaiting.set(isWaiting));
    await openStream(request);
    if (signal.aborted) return;
    // The user may have changed their mind meanwhile.
    if (this.playState() === 'play') this.play();
    else media.pause();
  }

  /**
   * Colours load at their own pace and may arrive out of order. A ticket is taken even for an
   * empty icon, so a late colour of the station before is dropped, and the accent is null until
   * the new one is there.
   */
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
