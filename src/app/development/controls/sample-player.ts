/*
 * Adapts an HTML video element to the controller interface that the player's controls use.
 * Commands either act on the element or store a choice in a signal, for things that the element
 * does not offer here, such as tracks and quality levels. Media events raise a counter, which
 * makes the computed state read the element afresh and merge it with the stored choices. The kind
 * signal decides whether the whole acts as a film, an episode or a live channel.
 */
import { computed, signal, type Signal } from '@angular/core';
import {
  createDefaultPlayerState,
  DEFAULT_PLAYER_CAPABILITIES,
  type PlayerCapabilities,
  type PlayerCommands,
  type PlayerController,
  type PlayerControllerState,
  type PlayerTrack,
} from '~/player/controller/player-controller';

export type SampleKind = 'film' | 'episode' | 'live';

const MEDIA_EVENTS = [
  ...['play', 'pause', 'playing', 'waiting', 'canplay', 'ended', 'error', 'seeking', 'seeked', 'progress'],
  ...['timeupdate', 'durationchange', 'volumechange', 'ratechange', 'loadedmetadata'],
];

/** What the element can't do is played by heart. */
const TRACKS: Partial<PlayerControllerState> = {
  audioTracks: tracks(['English', 'Deutsch (Stereo)', 'Français · commentary of the director'], 0),
  subtitleTracks: tracks(['English', 'Deutsch'], null),
  qualityLevels: tracks(['1080p', '720p', '360p'], null),
};

/** A media element with everything that the controls know. */
export class SamplePlayer implements PlayerController {
  /**
   * Its value means nothing; a new number only tells the computed state that the element has
   * changed.
   */
  private readonly changes = signal(0);
  private readonly chosen = signal<Partial<PlayerControllerState>>(TRACKS);

  readonly state = computed<PlayerControllerState>(() => {
    // The element's properties are no signals, so without this read the state would stay as it was
    // first computed.
    this.changes();
    const isLive = this.kind() === 'live';
    const { video } = this;
    // Later entries win: defaults, then stored choices, then what the element reports. The
    // comparison with Infinity also fails for NaN, so an unknown duration becomes null just as an
    // endless one does.
    return {
      ...createDefaultPlayerState(),
      ...this.chosen(),
      status: statusOf(video),
      stalled: !video.paused && !video.ended && video.readyState < 3,
      positionSeconds: video.currentTime,
      durationSeconds: isLive || !(video.duration < Infinity) ? null : video.duration,
      isLive,
      canSeek: !isLive && video.seekable.length > 0,
      volume: video.muted ? 0 : video.volume,
      playbackSpeed: video.playbackRate,
      pictureInPictureActive: document.pictureInPictureElement === video,
      canPictureInPicture: video.readyState > 0,
      canNextEpisode: true,
    };
  });

  readonly capabilities = computed<PlayerCapabilities>(() => {
    const isLive = this.kind() === 'live';
    // Switches on every capability named in the defaults; the three entries after the spread then
    // depend on the kind.
    const all = Object.fromEntries(Object.keys(DEFAULT_PLAYER_CAPABILITIES).map((name) => [name, true]));
    return {
      ...(all as unknown as PlayerCapabilities),
      seek: !isLive,
      recording: isLive,
      seriesNavigation: this.kind() === 'episode',
    };
  });

  readonly commands: PlayerCommands = {
    // play() returns a promise that rejects when the browser refuses to start or a pause comes in
    // between; the catch keeps that from surfacing as an unhandled rejection.
    togglePlay: () =>
      this.video.paused ? void this.video.play().catch(() => undefined) : this.video.pause(),
    seekTo: (seconds) => (this.video.currentTime = seconds),
    seekBy: (seconds) => (this.video.currentTime += seconds),
    setVolume: (volume) => (this.video.volume = volume),
    setAudioTrack: (id) => this.select('audioTracks', id),
    // Track ids start at 0, so a negative id matches no track: -1 deselects all of them and turns
    // subtitles off.
    setSubtitleTrack: (id) => this.select('subtitleTracks', id, { subtitlesEnabled: id >= 0 }),
    addExternalSubtitleFile: () => undefined,
    setSubtitleDelay: (subtitleDelaySeconds) => this.choose({ subtitleDelaySeconds }),
    setSubtitleStyle: (subtitleStyle) => this.choose({ subtitleStyle }),
    // A negative id stands for automatic quality: no level stays selected and the flag is set.
    setQualityLevel: (id) => this.select('qualityLevels', id, { qualityAutoEnabled: id < 0 }),
    setPlaybackSpeed: (rate) => (this.video.playbackRate = rate),
    setAspectRatio: (aspectRatio) => this.choose({ aspectRatio }),
    toggleRecording: () => {
      const active = !this.state().recording.active;
      // Nothing is recorded; the elapsed time is a fixed 65 seconds while active and 0 after it.
      this.choose({ recording: { active, elapsedSeconds: active ? 65 : 0, failure: null } });
    },
    togglePictureInPicture: () => void this.video.requestPictureInPicture().catch(() => undefined),
  };

  readonly streamStats = {
    // Only width and height come from the element, the rest are fixed figures.
    sample: () => ({
      width: this.video.videoWidth,
      height: this.video.videoHeight,
      fps: 10,
      nominalFps: null,
      streamBitrateBps: 640_000,
      videoBitrateBps: null,
      audioBitrateBps: null,
      videoCodec: 'avc1.64001e',
      audioCodec: 'mp4a.40.2',
      audioChannels: 2,
      audioSampleRateHz: 48_000,
      container: 'MP4',
      bufferedAheadSeconds: 12,
      droppedFrames: 0,
      totalFrames: 100,
    }),
  };

  constructor(
    private readonly video: HTMLVideoElement,
    private readonly kind: Signal<SampleKind>,
  ) {
    for (const name of MEDIA_EVENTS) {
      video.addEventListener(name, () => this.changes.update((count) => count + 1));
    }
  }

  private select(
    list: 'audioTracks' | 'subtitleTracks' | 'qualityLevels',
    id: number,
    more: Partial<PlayerControllerState> = {},
  ): void {
    // Copies the tracks instead of changing them, since the objects in TRACKS are shared by all
    // players. At most one track ends up selected.
    this.choose({
      ...more,
      [list]: this.state()[list].map((track) => ({ ...track, selected: track.id === id })),
    });
  }

  private choose(change: Partial<PlayerControllerState>): void {
    this.chosen.update((chosen) => ({ ...chosen, ...change }));
  }
}

/**
 * The order matters: an element that has ended is usually paused as well, and a fresh one without
 * a source is paused too, so both are tested before the pause. A readyState below 3 means that
 * there is no data beyond the current position.
 */
function statusOf(video: HTMLVideoElement): PlayerControllerState['status'] {
  if (video.error) return 'error';
  if (video.ended) return 'ended';
  if (video.networkState === video.NETWORK_EMPTY) return 'idle';
  if (video.paused) return 'paused';
  return video.readyState < 3 ? 'loading' : 'playing';
}

/**
 * The index becomes the id, and null selects nothing. TRACKS calls this while the module loads,
 * which works because function declarations are hoisted.
 */
function tracks(labels: string[], selected: number | null): PlayerTrack[] {
  return labels.map((label, id) => ({ id, label, selected: id === selected }));
}
