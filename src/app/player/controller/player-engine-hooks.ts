import type { SubtitleStyle } from '~common/players/player-records';
import type { PlayerStreamStats, PlayerTrack } from './player-controller';

/** A change that may take effect later. */
type Change<Value> = (value: Value) => void | Promise<unknown>;

/**
 * What a web engine lends the controls beyond its media element. A missing hook takes the feature away; for what is
 * asked only, the media element or the usual value answers.
 */
export interface PlayerEngineHooks {
  /** Else a stream without an end is live. */
  isLive?: () => boolean;
  /** In seconds; not a number: as the media element says. */
  getDuration?: () => number;
  getAudioTracks?: () => readonly PlayerTrack[];
  setAudioTrack?: Change<number>;
  getSubtitleTracks?: () => readonly PlayerTrack[];
  /** -1: off. */
  setSubtitleTrack?: Change<number>;
  /** Lets the user choose a file, shows it, and tells the controls by itself. */
  addExternalSubtitleFile?: () => void;
  getSubtitleDelay?: () => number;
  setSubtitleDelay?: Change<number>;
  /** Whether the subtitles shown now can be delayed. */
  canAdjustSubtitleDelay?: () => boolean;
  getSubtitleStyle?: () => SubtitleStyle;
  setSubtitleStyle?: Change<SubtitleStyle>;
  getQualityLevels?: () => readonly PlayerTrack[];
  /** -1: automatic. */
  setQualityLevel?: Change<number>;
  isAutoQualityEnabled?: () => boolean;
  getEngineStats?: () => PlayerEngineStats | null;
}

/** What the engine knows about the stream; frames and buffer are read from the media element. */
export type PlayerEngineStats = Partial<
  Omit<PlayerStreamStats, 'fps' | 'bufferedAheadSeconds' | 'droppedFrames' | 'totalFrames'>
>;
