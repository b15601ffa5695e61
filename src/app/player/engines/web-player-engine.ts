import { DestroyRef, Directive, effect, inject, Injector, signal } from '@angular/core';
import type { PlayerEngineHooks } from '../controller/player-engine-hooks';
import { heardVolume, storeVolume } from '../controller/player-preferences';
import { createNativeMediaDiagnostic } from '../diagnostics/media-element-error';
import { buildDiagnosticMetadata, type InlinePlayerTarget } from '../diagnostics/playback-diagnostic';
import { HtmlVideoControlsAdapter } from '../media-element/html-video-controls-adapter';
import { mediaElementVolume, setMediaElementVolume } from '../media-element/media-element';
import { inheritPictureInPicture, releasePictureInPicture } from '../media-element/picture-in-picture';
import { attachWebPlayerShortcuts } from '../media-element/web-player-shortcuts';
import { PlayerEngine } from './player-engine';
import { restoreVolume } from './restore-volume';
import { followShortcomings, isNoticed } from './stream-shortcomings';
import { CarriedCodecs } from './streaming/carried-codecs';
import { openStream } from './streaming/open-stream';
import type { StreamRequest } from './streaming/stream-request';
import { subtitleFileHooks } from './subtitles/subtitle-file-hooks';
import { NO_TRACKS } from './tracks/stream-tracks';
import { SubtitleTracks } from './tracks/subtitle-tracks';

/** How an engine plays into its media element. */
interface EnginePicture {
  video: HTMLVideoElement;
  takesSubtitleFiles: boolean;
  /** The next two are asked for only when the engine draws its own controls. */
  toggleFullscreen(): void;
  onEscape?(): boolean;
}

/** Plays with the browser's own media element. */
@Directive()
export abstract class WebPlayerEngine extends PlayerEngine {
  readonly controller = new HtmlVideoControlsAdapter(this.seriesNavigation);

  /** Its name in the settings. */
  protected abstract readonly target: InlinePlayerTarget;
  protected readonly tracks = signal(NO_TRACKS);
  readonly isPaused = signal(false);
  private readonly carried = new CarriedCodecs();
  /** Ends the framework that owns the media element: last, when nothing plays into it any more. */
  protected endFramework?: () => void;
  private readonly injector = inject(Injector);

  constructor() {
    super();
    inject(DestroyRef).onDestroy(() => this.endFramework?.());
  }

  /** To be called once, before the stream begins. */
  protected connect(picture: EnginePicture): void {
    const { video } = picture;
    const { signal, injector, controller } = this;
    const subtitles = new SubtitleTracks(
      video,
      {
        areWanted: this.showCaptions,
        language: this.language,
        hasOwnMenu: !this.hasSharedControls,
        onChange: () => this.onTracksChange(),
      },
      signal,
    );
    effect(() => subtitles.applySetting(), { injector });
    this.followVolume(video);
    this.reportPlayback(video);
    followShortcomings(video, this.requestFor(video), {
      onWaiting: (isWaiting) => this.waitingChange.emit(isWaiting),
      onHalfMissing: (issue) => this.halfMissing.emit(issue),
    });
    signal.addEventListener('abort', () =>
      releasePictureInPicture(video, this.fullscreenTarget() ?? this.surface),
    );
    if (this.hasSharedControls) {
      controller.attach(video, this.hooksFor(picture, subtitles));
      signal.addEventListener('abort', () => controller.detach());
    } else {
      const { surface, isLive } = this;
      const duration = (): number => this.durationOf(video);
      attachWebPlayerShortcuts({ ...picture, surface, isLive, duration, isAvailable: () => true }, signal);
    }
  }

  protected requestFor(video: HTMLVideoElement): StreamRequest {
    const { streamUrl: url, drm } = this.playback();
    return {
      media: video,
      url,
      drm,
      player: this.target,
      carried: this.carried,
      isLive: this.isLive(),
      startTime: Math.max(0, this.startTime()),
      onIssue: async (issue) => {
        if (await isNoticed(video, issue, this.signal)) this.report(issue);
      },
      onTracksChange: () => this.onTracksChange(),
      onRestart: () => this.restartRequested.emit(),
      signal: this.signal,
    };
  }

  /** Plays the stream with the library of its kind, or with the media element alone. */
  protected async open(video: HTMLVideoElement): Promise<void> {
    const request = this.requestFor(video);
    const onError = (): void =>
      request.onIssue(createNativeMediaDiagnostic(video.error, buildDiagnosticMetadata(request)));
    video.addEventListener('error', onError, { signal: this.signal });
    this.tracks.set(await openStream(request));
    this.onTracksChange();
  }

  /** Sound, quality or subtitles of the stream may be others now. */
  protected onTracksChange(): void {
    this.controller.refresh();
  }

  /** In seconds. Films in MPEG-TS don't tell their length, so it is as much as can be reached of them. */
  protected durationOf({ duration, seekable, buffered }: HTMLMediaElement): number {
    if (this.isLive() || (Number.isFinite(duration) && duration > 0)) return duration;
    const ends = [seekable, buffered].map((ranges) =>
      ranges.length > 0 ? ranges.end(ranges.length - 1) : 0,
    );
    return ends.find((end) => end > 0) ?? NaN;
  }

  private hooksFor(
    { video, takesSubtitleFiles }: EnginePicture,
    subtitles: SubtitleTracks,
  ): PlayerEngineHooks {
    const { tracks } = this;
    return {
      isLive: this.isLive,
      getDuration: () => this.durationOf(video),
      getAudioTracks: () => tracks().audio.list(),
      setAudioTrack: (id) => tracks().audio.select(id),
      getSubtitleTracks: () => subtitles.list(),
      setSubtitleTrack: (id) => subtitles.select(id),
      getQualityLevels: () => tracks().quality.list(),
      setQualityLevel: (id) => tracks().quality.select(id),
      isAutoQualityEnabled: () =>
        !tracks()
          .quality.list()
          .some(({ selected }) => selected),
      getEngineStats: () => tracks().readStats(),
      ...(takesSubtitleFiles && subtitleFileHooks(video, subtitles, () => this.controller.refresh())),
    };
  }

  /** To begin with, the player is as loud as the one before it. Then the user may change that from a phone too. */
  private followVolume(video: HTMLVideoElement): void {
    let isNew = true;
    /** Comes back, when the user may be further already. */
    let told = NaN;
    effect(
      () => {
        const volume = heardVolume();
        if (isNew) restoreVolume(video);
        else if (volume !== told) setMediaElementVolume(video, volume);
        isNew = false;
      },
      { injector: this.injector },
    );
    const onChange = (): void => storeVolume((told = mediaElementVolume(video)));
    video.addEventListener('volumechange', onChange, { signal: this.signal });
  }

  private reportPlayback(video: HTMLVideoElement): void {
    const on = (name: keyof HTMLMediaElementEventMap, listener: () => void): void =>
      video.addEventListener(name, listener, { signal: this.signal });
    const onFirstMetadata = (): void => {
      if (this.startTime() > 0) video.currentTime = this.startTime();
      inheritPictureInPicture(video);
    };
    video.addEventListener('loadedmetadata', onFirstMetadata, { once: true, signal: this.signal });
    // At the end and after errors browsers pause by themselves.
    on('pause', () => this.isPaused.set(!video.ended && !video.error));
    on('play', () => this.isPaused.set(false));
    on('playing', () => this.playbackStarted.emit());
    on('ended', () => this.playbackEnded.emit());
    on('timeupdate', () => {
      // After a failure the stream may be off the element, which then says 0. That is no place to go on from.
      if (video.readyState === HTMLMediaElement.HAVE_NOTHING) return;
      const duration = this.durationOf(video);
      this.timeUpdate.emit({
        currentTime: video.currentTime,
        duration: Number.isFinite(duration) ? duration : 0,
        playing: !video.paused && !video.seeking,
      });
    });
  }
}
