import type { ContentPlace } from '../content-place.ts';
import type { RecordingProgram } from '../downloads/recording.ts';
import type { IsoText } from '../iso-text.ts';

/** Tells which film or episode is played. */
export interface PlaybackContentInfo {
  playlistId: string;
  /** The provider's id; for episodes of Stalker portals one made of their place in the series. */
  contentXtreamId: number;
  contentType: 'vod' | 'episode';
  /** Episodes only, as the two numbers. */
  seriesXtreamId?: number;
  seasonNumber?: number;
  episodeNumber?: number;
}

export interface PlaybackPosition extends Omit<PlaybackContentInfo, 'playlistId'> {
  /** Missing on old records. */
  playlistId?: string;
  positionSeconds: number;
  /** 0 or absent when not known. */
  durationSeconds?: number;
  /** Absent on a new position: it is stamped when stored. */
  updatedAt?: IsoText;
}

/** Tells the position of one title from the others of its source. */
export type PlaybackPositionKey = Pick<PlaybackPosition, 'contentXtreamId' | 'contentType'>;

/** A stream in mpv or VLC, as last reported. */
export interface ExternalPlayerSession {
  id: string;
  player: 'mpv' | 'vlc';
  status: 'launching' | 'playing' | 'error' | 'closed';
  canClose: boolean;
  streamUrl: string;
  title?: string;
  thumbnail?: string;
  /** Absent for live channels. */
  contentInfo?: PlaybackContentInfo;
  place?: ContentPlace;
  /** The session that this one replaces. */
  restoredFromSessionId?: string;
  updatedAt: IsoText;
  error?: string;
}

export interface EmbeddedMpvCapabilities {
  subtitles?: boolean;
  externalSubtitles?: boolean;
  subtitleDelay?: boolean;
  subtitleStyle?: boolean;
  playbackSpeed?: boolean;
  aspectOverride?: boolean;
  screenshot?: boolean;
  recording?: boolean;
}

/** Whether the player inside the page can be used here. */
export interface EmbeddedMpvSupport {
  supported: boolean;
  platform: string;
  /** Why not, for the user. */
  reason?: string;
  /** `frame-copy` draws into the page; any other name is a window of its own above it. */
  engine?: string;
  capabilities?: EmbeddedMpvCapabilities;
}

export interface EmbeddedMpvTrack {
  id: number;
  title?: string;
  language?: string;
  defaultTrack?: boolean;
  selected?: boolean;
}

export interface EmbeddedMpvRecordingState {
  active: boolean;
  /** The file, also after the end. */
  targetPath?: string;
  startedAt?: IsoText;
  error?: string;
}

export interface EmbeddedMpvSessionStats {
  fps?: number;
  videoBitrateBps?: number;
  audioBitrateBps?: number;
  audioSampleRateHz?: number;
  bufferedAheadSeconds?: number;
  droppedFrames?: number;
  videoCodec?: string;
  audioCodec?: string;
  audioChannels?: string;
  container?: string;
}

/** The whole state of the player inside the page, sent anew at every change. */
export interface EmbeddedMpvSession {
  id: string;
  title: string;
  streamUrl: string;
  status: 'loading' | 'playing' | 'paused' | 'idle' | 'ended' | 'closed' | 'error';
  error?: string;
  /** The server can't be reached any more, or sends something else than a stream. Absent: mpv itself has failed. */
  lost?: 'connection' | 'stream';
  /** Of the server's refusal. */
  httpStatus?: number;
  positionSeconds: number;
  /** Null for live streams, and until it is known. */
  durationSeconds: number | null;
  /** From 0 to 1. */
  volume: number;
  audioTracks: EmbeddedMpvTrack[];
  selectedAudioTrackId: number | null;
  subtitleTracks: EmbeddedMpvTrack[];
  /** Null: off. */
  selectedSubtitleTrackId: number | null;
  /** 1 is normal. */
  playbackSpeed: number;
  /** A ratio such as `16:9`, or `no` for the stream's own. */
  aspectOverride: string;
  recording: EmbeddedMpvRecordingState;
  /** Present while a lost stream is loaded again. */
  reconnect?: { attempt: number; maxAttempts: number };
  videoWidth?: number;
  videoHeight?: number;
  stats?: EmbeddedMpvSessionStats;
  startedAt: IsoText;
  /** Grows strictly within a session: it tells which state is newer. */
  updatedAt: IsoText;
}

/**
 * How large the page shows the picture, in pixels of the screen; nothing while nobody sees it. Where the host lays a window
 * of its own over the page, that window's place in pixels of the page.
 */
export interface EmbeddedMpvBounds {
  x?: number;
  y?: number;
  width: number;
  height: number;
}

export interface SubtitleStyle {
  /** From 25 to 400. */
  sizePercent: number;
  /** In the form `#rrggbb`; null for the player's own. */
  color: string | null;
}

/** What is recorded, kept with the recording. */
export interface RecordingMetadata {
  channelName: string;
  channelLogoUrl?: string;
  playlistId?: string;
  playlistName?: string;
  currentProgram?: RecordingProgram;
}
