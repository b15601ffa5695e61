/*
 * Recognises codec names and protection systems in values of unknown shape. collectStreamCodecs
 * sorts the names of tracks into sound and picture with two patterns, and detectedCodecLabels
 * turns such lists into labels for the user. What is not recognised is dropped without a word, so
 * an empty list does not prove that a stream lacks such a track.
 */
import { UNSUPPORTED_AUDIO_CODECS } from '../playback/declared-audio-codec';
import { fieldsOf } from './event-fields';

export interface StreamCodecs {
  audioCodecs: readonly string[];
  videoCodecs: readonly string[];
}

export type DrmSystem = 'widevine' | 'playready' | 'clearkey' | 'fairplay';

/** By the names of their key systems and by their identifiers in DASH manifests. */
const DRM_SYSTEMS: ReadonlyMap<string, DrmSystem> = new Map([
  ['com.widevine.alpha', 'widevine'],
  ['urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed', 'widevine'],
  ['com.microsoft.playready', 'playready'],
  ['com.microsoft.playready.recommendation', 'playready'],
  ['urn:uuid:9a04f079-9840-4286-ab92-e65be0885f95', 'playready'],
  ['org.w3.clearkey', 'clearkey'],
  ['clearkey', 'clearkey'],
  ['urn:uuid:e2719d58-a985-b3c9-781a-b030af78d30e', 'clearkey'],
  ['com.apple.fps', 'fairplay'],
  ['com.apple.fps.1_0', 'fairplay'],
  ['urn:uuid:94ce86fb-07ff-4f43-adb8-93d2fa968ca2', 'fairplay'],
]);

export function drmSystemOfKeySystem(name: unknown): DrmSystem | undefined {
  // The keys are in lower case, so a new one must be too, or it is never found.
  return typeof name === 'string' ? DRM_SYSTEMS.get(name.trim().toLowerCase()) : undefined;
}

/**
 * Each part has its own anchors, so a name must match one of them as a whole. The flag belongs to
 * the joined expression, since `source` carries none.
 */
const VIDEO_CODEC = new RegExp(
  [
    /^avc[13]\.[\da-f]{6}$/,
    /^(?:hev1|hvc[12]|vp0[89])(?:\.[\da-fhlm]{1,12}){1,8}$/,
    /^av01(?:\.[\dmh]{1,12}){1,9}$/,
    /^(?:h264|h265|hevc|vp8|vp9|mpeg2video|mp2v|theora)$/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'i',
);
const AUDIO_CODEC =
  /^(?:mp4a\.[\da-f]{2}(?:\.\d{1,2})?|aac|e?ac-?3|ec-?3|d[ae]c3|dts[cehl]?|opus|vorbis|flac|mp[23])$/i;

/** The codecs of tracks or quality levels. Streams are foreign: only short lists of well-formed names are taken. */
export function collectStreamCodecs(tracks: readonly unknown[]): StreamCodecs {
  const fields = tracks.slice(0, 256).map(fieldsOf);
  return {
    audioCodecs: wellFormedCodecs(
      fields.map(({ audioCodec }) => audioCodec),
      AUDIO_CODEC,
    ),
    videoCodecs: wellFormedCodecs(
      fields.map(({ videoCodec }) => videoCodec),
      VIDEO_CODEC,
    ),
  };
}

function wellFormedCodecs(values: readonly unknown[], pattern: RegExp): string[] {
  // The length is tested before the split: an overlong field is dropped whole, not cut in the
  // middle of a name.
  const names = values
    .flatMap((value) => (typeof value === 'string' && value.length <= 256 ? value.split(',') : []))
    .map((name) => name.trim())
    .filter((name) => name.length <= 64 && pattern.test(name));
  // Duplicates go first, so that they don't use up the sixteen places.
  return [...new Set(names)].slice(0, 16);
}

/** Codecs that browsers decode only in part or not at all. */
const DETECTED_CODEC_PATTERNS: readonly { label: string; pattern: RegExp }[] = [
  { label: 'HEVC', pattern: /^(?:hev1|hvc1|hevc|h265)/ },
  ...UNSUPPORTED_AUDIO_CODECS,
  { label: 'MPEG-2 Video', pattern: /^(?:mp2v|mpeg2video)/ },
];

/** Those of them that a stream has, as the user knows them. */
export function detectedCodecLabels({ videoCodecs, audioCodecs }: StreamCodecs): string[] {
  // The collected names keep the spelling of the stream, and patterns such as the one for HEVC
  // match lower case only.
  const names = [...videoCodecs, ...audioCodecs].map((name) => name.trim().toLowerCase());
  return DETECTED_CODEC_PATTERNS.filter(({ pattern }) => names.some((name) => pattern.test(name))).map(
    ({ label }) => label,
  );
}
