/*
 * Turns a video element and optional engine hooks into signals that the controls can read, and
 * carries their commands back. `attach` binds the two, and from then on media events, finished
 * commands and outside calls to `refresh` raise a counter. `state` and `capabilities` depend on
 * that counter and read the element and the hooks afresh. Hooks may be missing or throw: questions
 * then fall back to a default, and commands leave the player as it is. `detach` ends the listening
 * and brings the defaults back.
 */
import { computed, signal, type Signal } from '@angular/core';
import type { SeriesNavigationState } from '../controller/hosted-player';
import {
  createDefaultPlayerState,
  DEFAULT_PLAYER_CAPABILITIES,
  type PlayerCapabilities,
  type PlayerCommands,
  type PlayerController,
  type PlayerControllerState,
} from '../controller/player-controller';
import type { PlayerEngineHooks } from '../controller/player-engine-hooks';
import { DEFAULT_SUBTITLE_STYLE } from '../controller/subtitle-style';
import { HtmlVideoStreamStats } from './html-video-stream-stats';
import {
  isWaitingForData,
  mediaElementStatus,
  mediaElementVolume,
  playMediaElement,
  PLAYER_MEDIA_EVENTS,
  seekMediaElement,
  setMediaElementVolume,
} from './media-element';
import { PictureInPicture } from './picture-in-picture';
import { areSubtitlesStyled, RaisedSubtitles } from './raised-subtitles';

/**
 * Kept in one signal so that a video is never seen together with the hooks of another.
 */
interface Binding {
  video: HTMLVideoElement;
  hooks: PlayerEngineHooks;
}

/** Lets the shared controls steer a video element and the engine behind it. */
export class HtmlVideoControlsAdapter implements PlayerController {
  private readonly binding = signal<Binding | null>(null);
  /**
   * Aborting it removes the listeners of the attached video in one go.
   */
  private listening?: AbortController;
  /** Media elements and player libraries are no signals: each change counts here. */
  private readonly changes = signal(0);
  private readonly pictureInPicture = new PictureInPicture();
  private subtitles?: RaisedSubtitles;
  /**
   * Outlives a change of video, so that the next one starts with its subtitles at the right
   * height.
   */
  private areControlsShown = false;

  /**
   * Functions rather than values, so that a sample looks at whatever video is attached at that
   * moment.
   */
  readonly streamStats = new HtmlVideoStreamStats(
    () => this.binding()?.video,
    () => this.binding()?.hooks.getEngineStats?.(),
  );

  readonly state = computed<PlayerControllerState>(() => {
    // Read only to depend on it: without this the result would stay cached while the video plays
    // on.
    this.changes();
    const binding = this.binding();
    if (!binding) return createDefaultPlayerState();
    const { video, hooks } = binding;
    const isLive = isLiveStream(binding);
    const duration = durationOf(binding);
    // The length is NaN until the metadata is there and Infinity for an endless stream; both
    // become null, as does 0. A length that is null also rules out seeking.
    const durationSeconds = !isLive && Number.isFinite(duration) && duration > 0 ? duration : null;
    const subtitleTracks = ask(hooks.getSubtitleTracks, []);
    const pictureInPicture = this.pictureInPicture.stateOf(video);
    const episodes = isLive ? null : this.seriesNavigation();
    // `hasPicture` is assumed while no frame data has arrived. From then on a width of 0 means
    // sound only.
    return {
      ...createDefaultPlayerState(),
      status: mediaElementStatus(video),
      stalled: isWaitingForData(video),
      hasPicture: video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || video.videoWidth > 0,
      positionSeconds: video.currentTime,
      durationSeconds,
      isLive,
      canSeek: durationSeconds !== null && video.seekable.length > 0,
      volume: mediaElementVolume(video),
      audioTracks: ask(hooks.getAudioTracks, []),
      subtitleTracks,
      subtitlesEnabled: subtitleTracks.some(({ selected }) => selected),
      subtitleDelaySeconds: ask(hooks.getSubtitleDelay, 0),
      subtitleStyle: ask(hooks.getSubtitleStyle, { ...DEFAULT_SUBTITLE_STYLE }),
      qualityLevels: ask(hooks.getQualityLevels, []),
      qualityAutoEnabled: ask(hooks.isAutoQualityEnabled, true),
      playbackSpeed: video.playbackRate,
      pictureInPictureActive: pictureInPicture.isActive,
      canPictureInPicture: pictureInPicture.canToggle,
      canPreviousEpisode: episodes?.canPrevious ?? false,
      canNextEpisode: episodes?.canNext ?? false,
    };
  });

  readonly capabilities = computed<PlayerCapabilities>(() => {
    this.changes();
    const binding = this.binding();
    if (!binding) return DEFAULT_PLAYER_CAPABILITIES;
    const { video, hooks } = binding;
    const isLive = isLiveStream(binding);
    // A choice is offered only if the engine can carry it out and there is something to choose:
    // two audio tracks or quality levels, but a single subtitle track is enough. `aspectRatio` and
    // `recording` are false because their commands do nothing.
    return {
      seek: !isLive,
      volume: true,
      audioTracks: !!hooks.setAudioTrack && ask(hooks.getAudioTracks, []).length > 1,
      subtitles: !!hooks.setSubtitleTrack && ask(hooks.getSubtitleTracks, []).length > 0,
      externalSubtitles: !!hooks.addExternalSubtitleFile,
      subtitleDelay: !!hooks.setSubtitleDelay && ask(hooks.canAdjustSubtitleDelay, true),
      subtitleStyle: !!hooks.setSubtitleStyle,
      qualityLevels: !!hooks.setQualityLevel && ask(hooks.getQualityLevels, []).length > 1,
      playbackSpeed: true,
      aspectRatio: false,
      recording: false,
      pictureInPicture: this.pictureInPicture.stateOf(video).isSupported,
      fullscreen: true,
      seriesNavigation: !isLive && this.seriesNavigation() !== null,
      streamStats: true,
    };
  });

  readonly commands: PlayerCommands = {
    togglePlay: () =>
      this.command(({ video }) => (video.paused || video.ended ? playMediaElement(video) : video.pause())),
    // Passes on the length that the engine reports, which can differ from the element's own, as
    // the limit for the target.
    seekTo: (seconds) =>
      this.command((binding) => seekMediaElement(binding.video, seconds, durationOf(binding))),
    // From position 7, a step of -10 asks for -3, which ends at 0. With no video the sum is
    // meaningless, but `seekTo` drops it.
    seekBy: (seconds) => this.commands.seekTo((this.binding()?.video.currentTime ?? 0) + seconds),
    setVolume: (volume) => this.command(({ video }) => setMediaElementVolume(video, volume)),
    // A missing hook makes this and the commands like it do nothing.
    setAudioTrack: (id) => this.command(({ hooks }) => hooks.setAudioTrack?.(id)),
    setSubtitleTrack: (id) => this.command(({ hooks }) => hooks.setSubtitleTrack?.(id)),
    addExternalSubtitleFile: () => this.command(({ hooks }) => hooks.addExternalSubtitleFile?.()),
    setSubtitleDelay: (seconds) => this.command(({ hooks }) => hooks.setSubtitleDelay?.(seconds)),
    setSubtitleStyle: (style) => this.command(({ hooks }) => hooks.setSubtitleStyle?.(style)),
    setQualityLevel: (id) => this.command(({ hooks }) => hooks.setQualityLevel?.(id)),
    setPlaybackSpeed: (rate) =>
      this.command(({ video }) => {
        // Ignores 0, negative rates and also NaN, for which the comparison is false.
        if (rate > 0) video.playbackRate = rate;
      }),
    setAspectRatio: () => undefined,
    toggleRecording: () => undefined,
    togglePictureInPicture: () => this.command(({ video }) => this.pictureInPicture.toggle(video)),
  };

  /**
   * The fields above use this signal only inside computed values, which run when first read, so it
   * is set by then.
   */
  constructor(private readonly seriesNavigation: Signal<SeriesNavigationState | null>) {}

  attach(video: HTMLVideoElement, hooks: PlayerEngineHooks = {}): void {
    // Ends the listeners of the video before; otherwise its events would go on raising the
    // counter.
    this.detach();
    this.binding.set({ video, hooks });
    this.listening = new AbortController();
    const { signal } = this.listening;
    // The events carry no values over. They only mark the state as outdated, and the next read
    // takes everything from the element.
    for (const name of PLAYER_MEDIA_EVENTS) video.addEventListener(name, () => this.refresh(), { signal });
    // Shares the abort signal, so it ends together with the listeners above.
    this.subtitles = areSubtitlesStyled() ? undefined : new RaisedSubtitles(video, signal);
    // The controls may be visible already when the video changes, and nobody would report that
    // again.
    this.subtitles?.makeRoom(this.areControlsShown);
  }

  makeRoomForControls(areShown: boolean): void {
    this.areControlsShown = areShown;
    this.subtitles?.makeRoom(areShown);
  }

  detach(): void {
    this.listening?.abort();
    this.binding.set(null);
    // Frame counts of the next video must not be compared with those of this one.
    this.streamStats.reset();
  }

  /** To be called when a hook may answer something new. */
  refresh(): void {
    // A higher number is always a new value, so the signal never skips the notification as it
    // would for an equal one.
    this.changes.update((count) => count + 1);
  }

  /** What it came to, or that it failed, shows in the state. */
  private async command(action: (binding: Binding) => unknown): Promise<void> {
    // Taken once: if the video changes while the action is pending, the action still ends on the
    // one it began with.
    const binding = this.binding();
    if (!binding) return;
    try {
      // Awaiting inside the `try` catches both a hook that throws at once and a promise that
      // rejects later.
      await action(binding);
    } catch {
      // The player goes on as it was.
    }
    this.refresh();
  }
}

/**
 * The engine's answer comes first, and Infinity counts as one. Only NaN, which also stands for a
 * missing or failing hook, leads to the element: 120 from the hook wins over 30 from the video.
 */
function durationOf({ video, hooks }: Binding): number {
  const duration = ask(hooks.getDuration, NaN);
  return Number.isNaN(duration) ? video.duration : duration;
}

function isLiveStream(binding: Binding): boolean {
  // The hook decides if it answers, even against the length; otherwise a stream is live when its
  // length is Infinity.
  return ask(binding.hooks.isLive, durationOf(binding) === Infinity);
}

/** A player library that fails to answer must not take the controls with it. */
function ask<Answer>(question: (() => Answer) | undefined, otherwise: Answer): Answer {
  try {
    // The hook is called on its own, not as a method of `hooks`, so it must not rely on `this`.
    return question ? question() : otherwise;
  } catch {
    return otherwise;
  }
}
