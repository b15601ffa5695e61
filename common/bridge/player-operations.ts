import type { ContentPlace } from '../content-place.ts';
import type { ResolvedPlayback } from '../playback-records.ts';
import type {
  EmbeddedMpvBounds,
  EmbeddedMpvSession,
  EmbeddedMpvSupport,
  ExternalPlayerSession,
  PlaybackContentInfo,
  RecordingMetadata,
  SubtitleStyle,
} from '../players/player-records.ts';

/** Starts the player, or gives the stream to the running one; rejects when it does not start. */
type OpenInPlayer = (
  url: string,
  title: string,
  thumbnail: string,
  userAgent?: string,
  referer?: string,
  origin?: string,
  contentInfo?: PlaybackContentInfo,
  /** In seconds. */
  startTime?: number,
  headers?: Record<string, string>,
  /** Comes back with the session. */
  place?: ContentPlace,
  /** Where the stream is by now, if `url` is no longer good; the session keeps `url`. */
  freshUrl?: string,
  /** The provider refuses a second request. */
  isGoodOnce?: boolean,
) => Promise<ExternalPlayerSession>;

/** mpv and VLC in windows of their own. */
export interface ExternalPlayerOperations {
  openInMpv: OpenInPlayer;
  openInVlc: OpenInPlayer;
  /** What is open, the newest last. */
  getExternalPlayerSessions: () => Promise<ExternalPlayerSession[]>;
  /** Settles after the player has gone; rejects when it can't be closed. */
  closeExternalPlayerSession: (id: string) => Promise<ExternalPlayerSession | null>;
}

export interface ExternalPlayerPushes {
  onExternalPlayerSessionUpdate: ExternalPlayerSession;
  /** Failures after the launch. */
  onPlayerError: { player: string; error: string; originalError?: string };
}

/** mpv inside the page. What a command has changed comes with the next state of the session. */
export interface EmbeddedMpvOperations {
  getEmbeddedMpvSupport: () => Promise<EmbeddedMpvSupport>;
  /** Spares the first session the player's own start. */
  prepareEmbeddedMpv: () => Promise<void>;
  createEmbeddedMpvSession: (
    bounds: EmbeddedMpvBounds,
    title: string,
    volume: number,
  ) => Promise<EmbeddedMpvSession>;
  loadEmbeddedMpvPlayback: (sessionId: string, playback: ResolvedPlayback) => Promise<void>;
  /** Answers `onEmbeddedMpvLinkWanted`; null when the provider gives no address. */
  giveEmbeddedMpvLink: (sessionId: string, url: string | null) => Promise<void>;
  /** Where a worker of the page fetches the pictures. */
  attachEmbeddedMpvFrameView: (sessionId: string) => Promise<string>;
  disposeEmbeddedMpvSession: (sessionId: string) => Promise<void>;
  setEmbeddedMpvBounds: (sessionId: string, bounds: EmbeddedMpvBounds) => Promise<void>;

  /** Not paused after the end: plays again from the beginning. */
  setEmbeddedMpvPaused: (sessionId: string, paused: boolean) => Promise<void>;
  seekEmbeddedMpv: (sessionId: string, seconds: number) => Promise<void>;
  seekEmbeddedMpvBy: (sessionId: string, delta: number) => Promise<void>;
  /** From 0 to 1. */
  setEmbeddedMpvVolume: (sessionId: string, volume: number) => Promise<void>;
  setEmbeddedMpvAudioTrack: (sessionId: string, trackId: number) => Promise<void>;
  /** -1 is off. */
  setEmbeddedMpvSubtitleTrack: (sessionId: string, trackId: number) => Promise<void>;
  addEmbeddedMpvSubtitle: (sessionId: string, path: string) => Promise<void>;
  /** From -60 to 60. */
  setEmbeddedMpvSubtitleDelay: (sessionId: string, seconds: number) => Promise<void>;
  /** By so many percent of the picture's height, for what covers its lower edge. */
  raiseEmbeddedMpvSubtitles: (sessionId: string, percent: number) => Promise<void>;
  setEmbeddedMpvSubtitleStyle: (sessionId: string, style: SubtitleStyle) => Promise<void>;
  /** From 0.5 to 2. */
  setEmbeddedMpvSpeed: (sessionId: string, rate: number) => Promise<void>;
  /** A ratio such as `16:9`, or `no` for the stream's own. */
  setEmbeddedMpvAspect: (sessionId: string, value: string) => Promise<void>;
  /** A path, null when cancelled. */
  selectEmbeddedMpvSubtitleFile: () => Promise<string | null>;
}

/** Recordings of what plays inside the page. */
export interface EmbeddedMpvRecordingOperations {
  startEmbeddedMpvRecording: (
    sessionId: string,
    /** Without a directory it goes where downloads usually do. */
    request: { directory?: string; title: string; metadata?: RecordingMetadata },
  ) => Promise<EmbeddedMpvSession>;
  stopEmbeddedMpvRecording: (sessionId: string) => Promise<EmbeddedMpvSession>;
}

export interface EmbeddedMpvPushes {
  onEmbeddedMpvSessionUpdate: EmbeddedMpvSession;
  /** A lost stream is opened again, and needs a new address for that. */
  onEmbeddedMpvLinkWanted: { sessionId: string; playback: ResolvedPlayback };
}

export interface PlayerOperations
  extends ExternalPlayerOperations, EmbeddedMpvOperations, EmbeddedMpvRecordingOperations {}

export interface PlayerPushes extends ExternalPlayerPushes, EmbeddedMpvPushes {}
