/** In device pixels. Nothing while nobody sees the picture. */
export interface FrameSize {
  width: number;
  height: number;
}

/** What the host wants of the process with mpv in it. */
export type MpvRequest = { call: number; words: string[] } | { size: FrameSize };

/** mpv's own properties, all as texts, lists in JSON. Without a value: not known at the moment. */
export type MpvProperties = Partial<Record<ObservedProperty, string>>;

export type MpvReport =
  /** Where the page fetches the pictures. */
  | { type: 'ready'; frames: string }
  | { type: 'answer'; call: number; error?: string }
  | { type: 'state'; properties: MpvProperties; droppedFrames: number }
  /** The stream plays, for the first time or after a jump. */
  | { type: 'started' }
  /** With what mpv said on the way there. */
  | { type: 'failure'; error: string; notes: string[] };

/** Those that change all the time; with each of the others the state is sent at once. */
export const RUNNING_PROPERTIES = [
  'time-pos',
  'demuxer-cache-duration',
  'demuxer-cache-state',
  'estimated-vf-fps',
  'video-bitrate',
  'audio-bitrate',
  'frame-drop-count',
  'decoder-frame-drop-count',
  'video-frame-info/interlaced',
] as const;

const OTHER_PROPERTIES = [
  'idle-active',
  'pause',
  'duration',
  'volume',
  'speed',
  'video-aspect-override',
  'paused-for-cache',
  'demuxer-cache-idle',
  'eof-reached',
  'track-list',
  'dwidth',
  'dheight',
  'video-codec',
  'audio-codec-name',
  'audio-params/samplerate',
  'audio-params/channels',
  'file-format',
] as const;

type ObservedProperty = (typeof RUNNING_PROPERTIES | typeof OTHER_PROPERTIES)[number];

export const OBSERVED_PROPERTIES: readonly ObservedProperty[] = [...RUNNING_PROPERTIES, ...OTHER_PROPERTIES];
