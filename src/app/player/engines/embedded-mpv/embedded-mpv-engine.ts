/*
 * Base of the engines that play through mpv in the desktop host; a subclass supplies the picture.
 * `ngOnInit` starts the playback, anew or with a session that went on recording unwatched. From
 * then on the session signal leads: effects turn its changes into the engine's events, its
 * failures and the keep-awake state. Commands take the other way, through the controller. Delay,
 * volume and subtitles are each followed by an effect of their own, made in the constructor.
 */
import { computed, Directive, effect, inject, input, type OnInit, signal, untracked } from '@angular/core';
import type { EmbeddedMpvSession } from '~common/players/player-records';
import { readHostText } from '~common/text/host-texts';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import { hasSameContent } from '~/core/same-content';
import { heardVolume, readStoredVolume } from '../../controller/player-preferences';
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackDiagnosticInput,
  type PlaybackIssueCode,
} from '../../diagnostics/playback-diagnostic';
import { EmbeddedMpv, type MpvPicture } from '../../embedded-mpv/embedded-mpv';
import { EmbeddedMpvControlsAdapter } from '../../embedded-mpv/embedded-mpv-controls-adapter';
import { EmbeddedMpvLinks } from '../../embedded-mpv/embedded-mpv-links.service';
import { EmbeddedMpvRecordingControls } from '../../embedded-mpv/recording/embedded-mpv-recording-controls';
import { UnwatchedRecordings } from '../../embedded-mpv/recording/unwatched-recordings.service';
import type { PlaybackSessionKey } from '../../playback/playback-session-key';
import { PlayerEngine } from '../player-engine';
import { subtitlesFor } from '../tracks/subtitle-choice';

/** A stream that needs longer may never begin. */
const PATIENCE_MS = 30_000;

/** Plays with mpv, which runs in the desktop host, what browsers can't play. */
@Directive()
export abstract class EmbeddedMpvEngine extends PlayerEngine implements OnInit {
  /** What it plays. */
  readonly content = input<PlaybackSessionKey>('');
  /** What is on there, where a page knows. */
  readonly guide = input<LiveGuide | null>(null);

  /** Asked once, when the view is there. */
  protected abstract createPicture(): MpvPicture;
  private readonly keepAwake = inject(PlaybackKeepAwakeService);
  private readonly unwatched = inject(UnwatchedRecordings);
  /**
   * Lets a session that is being recorded outlive this engine. The answer of `keep` tells whether
   * it was taken over or is to be ended.
   */
  private readonly mpv = new EmbeddedMpv(this.signal, (session) =>
    this.unwatched.keep(session, this.content()),
  );
  /**
   * Has to stand below `mpv`, since fields are initialised in order. The engine hands over itself
   * before its inputs are set, so they may be read only later.
   */
  readonly controller = new EmbeddedMpvControlsAdapter(
    this.mpv,
    this,
    new EmbeddedMpvRecordingControls(this.mpv, this),
  );
  readonly isPaused = computed(() => this.mpv.session()?.status === 'paused');
  /**
   * The status handled last, by which `follow` tells a real change from a mere new position.
   */
  private status?: EmbeddedMpvSession['status'];
  /**
   * No session yet counts as loading too.
   */
  private readonly isLoading = computed(() => (this.mpv.session()?.status ?? 'loading') === 'loading');
  private readonly isStalled = signal(false);
  /**
   * Compared by content, so that a session update with the same reconnect data reruns nothing.
   */
  protected readonly reconnect = computed(() => this.mpv.session()?.reconnect, { equal: hasSameContent });
  /**
   * Still loading, and either the 30 seconds have passed or the session is reconnecting.
   */
  protected readonly isLate = computed(() => this.isLoading() && (this.isStalled() || !!this.reconnect()));

  constructor() {
    super();
    // The service is only brought into being here; its instance isn't used.
    inject(EmbeddedMpvLinks);
    effect(() => {
      const session = this.mpv.session();
      // `follow` also reads inputs such as `isLive`. Untracked, a change of these doesn't handle
      // the same session again.
      if (session) untracked(() => this.follow(session));
    });
    // Waiting ends when the stream plays, and also as soon as it counts as late.
    effect(() => this.waitingChange.emit(this.isLoading() && !this.isLate()));
    this.followDelay();
    this.followVolume();
    this.followCaptions();
    // Otherwise a player that is gone could go on keeping the computer awake.
    this.signal.addEventListener('abort', () => this.keepAwake.setPlaying(this, false));
  }

  async ngOnInit(): Promise<void> {
    const volume = readStoredVolume();
    this.controller.beginWithVolume(volume);
    // A live stream has no position to resume from.
    const startTime = this.isLive() ? 0 : this.startTime();
    try {
      const playback = { ...this.playback(), startTime, isLive: this.isLive() };
      // `take` gives a session away for good, so it is asked once, and only for live content. If
      // there is none, mpv starts anew.
      const recorded = this.isLive() ? this.unwatched.take(this.content()) : undefined;
      await this.mpv.play(this.createPicture(), playback, volume, recorded);
      this.controller.catchUp();
    } catch (error) {
      const details = error instanceof Error ? error.message : '';
      // A message that is a known host text counts as failed playback; anything else is reported
      // as mpv not being available.
      const titleKey = readHostText(details)
        ? 'EMBEDDED_MPV.PLAYER.PLAYBACK_FAILED'
        : 'EMBEDDED_MPV.PLAYER.NOT_AVAILABLE';
      this.fail('unknown-playback-error', { details, titleKey });
    }
  }

  private follow(session: EmbeddedMpvSession): void {
    const { status, positionSeconds: currentTime, durationSeconds } = session;
    const isNew = status !== this.status;
    this.status = status;
    this.keepAwake.setPlaying(this, status === 'playing');
    if (status === 'playing' || status === 'paused') {
      this.timeUpdate.emit({ currentTime, duration: durationSeconds ?? 0, playing: status === 'playing' });
    }
    // What stands above runs with every update, what follows only on a new status. A second
    // "playing" with a later position emits the time but no new start, whereas "playing" after a
    // pause emits the start again.
    if (!isNew) return;
    if (status === 'playing') this.playbackStarted.emit();
    else if (status === 'error') this.failAs(session);
    else if (status === 'ended') {
      // A live stream isn't expected to end, so its end is reported as a failure and not as a
      // finished playback.
      if (this.isLive()) this.fail('network-error', { titleKey: 'EMBEDDED_MPV.PLAYER.STREAM_ENDED' });
      else this.playbackEnded.emit();
    }
  }

  private failAs({ error: details, lost, httpStatus }: EmbeddedMpvSession): void {
    // Without `lost` the playback itself has failed; with it, the network is named as the cause.
    if (!lost)
      this.fail('unknown-playback-error', { details, titleKey: 'EMBEDDED_MPV.PLAYER.PLAYBACK_FAILED' });
    else {
      const sentInstead = lost === 'stream' ? 'text' : undefined;
      this.fail('network-error', { details, httpStatus, sentInstead });
    }
  }

  private fail(code: PlaybackIssueCode, facts: Partial<PlaybackDiagnosticInput> = {}): void {
    const metadata = buildDiagnosticMetadata({ url: this.playback().streamUrl, player: 'embedded-mpv' });
    this.report(createPlaybackDiagnostic({ code, source: 'mpv', metadata, ...facts }));
  }

  private followDelay(): void {
    effect((onCleanup) => {
      // `isLoading` notifies only when it flips, so the 30 seconds count from the start of the
      // loading and not from the last update. When it flips, the cleanup stops the old timer, and
      // a new loading phase begins with full patience.
      this.isStalled.set(false);
      if (!this.isLoading()) return;
      const timer = setTimeout(() => this.isStalled.set(true), PATIENCE_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }

  /** To begin with, the player is as loud as the one before it. Then the user may change that from a phone too. */
  private followVolume(): void {
    let isNew = true;
    effect(() => {
      const volume = heardVolume();
      // The first run only subscribes to the volume, because `ngOnInit` gives mpv the stored one
      // itself.
      if (!isNew) untracked(() => this.controller.commands.setVolume(volume));
      isNew = false;
    });
  }

  /** As the setting wants them, when they are first known. */
  private followCaptions(): void {
    const following = effect(() => {
      const tracks = this.mpv.session()?.subtitleTracks ?? [];
      if (tracks.length === 0) return;
      // Ends itself at the first list that isn't empty, before it chooses, so that a track the
      // user picks later is never overruled.
      following.destroy();
      untracked(() => {
        const offered = tracks.map((track) => ({ ...track, isMarked: track.defaultTrack }));
        const wanted = this.showCaptions() ? subtitlesFor(this.language(), offered) : undefined;
        // Sends -1, which means none, when captions aren't wanted or no track fits the language.
        this.controller.commands.setSubtitleTrack(wanted?.id ?? -1);
      });
    });
  }
}
