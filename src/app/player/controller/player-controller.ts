import type { Signal } from '@angular/core';
import type { SubtitleStyle } from '~common/players/player-records';
import { DEFAULT_SUBTITLE_STYLE } from './subtitle-style';

/**
 * What every engine offers the controls, which know nothing else of it. Times are in seconds, volume goes from 0 to 1.
 */
export interface PlayerController {
  readonly state: Signal<PlayerControllerState>;
  readonly capabilities: Signal<PlayerCapabilities>;
  readonly commands: PlayerCommands;
  /** For pictures that hold their subtitles: whether controls lie over the lower edge. */
  makeRoomForControls?(areShown: boolean): void;
  /** Absent: there are no figures about the stream. */
  readonly streamStats?: PlayerStreamStatsSource;
}

export type PlayerStatus = 'idle' | 'loading' | 'playing' | 'paused' | 'ended' | 'error';

export interface PlayerControllerState {
  status: PlayerStatus;
  /** Why the stream does not simply play. Not printed, but the controls stay visible until it is empty. */
  statusMessage: string;
  /** Waits for data while it should be playing. */
  stalled: boolean;
  /** False for sound alone: the controls then say what one hears. */
  hasPicture: boolean;
  positionSeconds: number;
  /** Null until it is known, and for live streams. */
  durationSeconds: number | null;
  isLive: boolean;
  /** Whether seeking would work at this moment. */
  canSeek: boolean;
  /** 0 while muted. */
  volume: number;
  audioTracks: readonly PlayerTrack[];
  /** Those of the stream and files that the user added. */
  subtitleTracks: readonly PlayerTrack[];
  subtitlesEnabled: boolean;
  /** Above 0: subtitles come later. */
  subtitleDelaySeconds: number;
  subtitleStyle: SubtitleStyle;
  /** By their index. Selected is the one that the user fixed. */
  qualityLevels: readonly PlayerTrack[];
  qualityAutoEnabled: boolean;
  playbackSpeed: number;
  speedPresets: readonly PlayerPreset<number>[];
  /** `no` is the stream's own. */
  aspectRatio: string;
  /** The first one is the default. */
  aspectPresets: readonly PlayerPreset<string>[];
  recording: PlayerRecordingState;
  pictureInPictureActive: boolean;
  canPictureInPicture: boolean;
  canPreviousEpisode: boolean;
  canNextEpisode: boolean;
}

export interface PlayerTrack {
  /** The engine's own, never -1: in commands that means none, or automatic. */
  id: number;
  label: string;
  selected: boolean;
}

export interface PlayerPreset<Value extends number | string> {
  value: Value;
  label: string;
}

export interface PlayerRecordingState {
  active: boolean;
  /** Whole seconds. */
  elapsedSeconds: number;
  /** What went wrong with the last one. */
  failure: string | null;
}

/** What the engine can do with this stream; the controls show nothing else. */
export interface PlayerCapabilities {
  seek: boolean;
  volume: boolean;
  audioTracks: boolean;
  subtitles: boolean;
  externalSubtitles: boolean;
  subtitleDelay: boolean;
  subtitleStyle: boolean;
  qualityLevels: boolean;
  playbackSpeed: boolean;
  aspectRatio: boolean;
  recording: boolean;
  pictureInPicture: boolean;
  fullscreen: boolean;
  seriesNavigation: boolean;
  streamStats: boolean;
}

/** Each may be called at any time and never throws. What came of it shows in the state. */
export interface PlayerCommands {
  togglePlay(): void;
  seekTo(seconds: number): void;
  /** Below 0: back. */
  seekBy(seconds: number): void;
  /** 0 mutes, everything above unmutes. */
  setVolume(volume: number): void;
  setAudioTrack(id: number): void;
  /** -1: off. */
  setSubtitleTrack(id: number): void;
  /** Lets the user choose a file. */
  addExternalSubtitleFile(): void;
  setSubtitleDelay(seconds: number): void;
  setSubtitleStyle(style: SubtitleStyle): void;
  /** -1: automatic. */
  setQualityLevel(id: number): void;
  setPlaybackSpeed(rate: number): void;
  setAspectRatio(value: string): void;
  toggleRecording(): void;
  togglePictureInPicture(): void;
}

export interface PlayerStreamStatsSource {
  /** The figures of this moment. */
  sample(): PlayerStreamStats | null;
  /** Forgets earlier samples: the frame rate is measured between two of them. */
  reset?(): void;
}

/** Null: not known. */
export interface PlayerStreamStats {
  width: number | null;
  height: number | null;
  /** As measured. */
  fps: number | null;
  /** As the stream declares it. */
  nominalFps: number | null;
  streamBitrateBps: number | null;
  videoBitrateBps: number | null;
  audioBitrateBps: number | null;
  videoCodec: string | null;
  audioCodec: string | null;
  /** Their number, or the name of their layout. */
  audioChannels: number | string | null;
  audioSampleRateHz: number | null;
  container: string | null;
  bufferedAheadSeconds: number | null;
  droppedFrames: number | null;
  totalFrames: number | null;
}

const PLAYER_SPEED_PRESETS: readonly PlayerPreset<number>[] = [0.5, 0.75, 1, 1.25, 1.5, 2].map((value) => ({
  value,
  label: `${value}×`,
}));

export const PLAYER_ASPECT_PRESETS: readonly PlayerPreset<string>[] = [
  { value: 'no', label: 'Default' },
  ...['16:9', '4:3', '21:9', '2.35:1'].map((value) => ({ value, label: value })),
];

/** Those of a player that has nothing to play. */
export const DEFAULT_PLAYER_CAPABILITIES: Readonly<PlayerCapabilities> = {
  seek: false,
  volume: false,
  audioTracks: false,
  subtitles: false,
  externalSubtitles: false,
  subtitleDelay: false,
  subtitleStyle: false,
  qualityLevels: false,
  playbackSpeed: false,
  aspectRatio: false,
  recording: false,
  pictureInPicture: false,
  fullscreen: false,
  seriesNavigation: false,
  streamStats: false,
};

/** The state of a player that has nothing to play. */
export function createDefaultPlayerState(): PlayerControllerState {
  return {
    status: 'idle',
    statusMessage: '',
    stalled: false,
    positionSeconds: 0,
    durationSeconds: null,
    isLive: false,
    canSeek: false,
    volume: 1,
    audioTracks: [],
    subtitleTracks: [],
    subtitlesEnabled: false,
    subtitleDelaySeconds: 0,
    subtitleStyle: { ...DEFAULT_SUBTITLE_STYLE },
    qualityLevels: [],
    qualityAutoEnabled: true,
    playbackSpeed: 1,
    speedPresets: PLAYER_SPEED_PRESETS,
    aspectRatio: 'no',
    aspectPresets: PLAYER_ASPECT_PRESETS,
    recording: { active: false, elapsedSeconds: 0, failure: null },
    pictureInPictureActive: false,
    canPictureInPicture: false,
    hasPicture: true,
    canPreviousEpisode: false,
    canNextEpisode: false,
  };
}
