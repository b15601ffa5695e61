import type { StreamCodecs } from './stream-facts';

/** What a stream has and does not show while the rest of it plays. */
export type MissingHalf = 'sound' | 'picture';

/** Each browser has one of them at most. */
interface SoundFacts {
  webkitAudioDecodedByteCount?: number;
  mozHasAudio?: boolean;
}

/** Until then the sound of a stream may only be late. */
const ENOUGH_SECONDS = 2;

/** Takes the element after `seconds` of playing, and what the stream carries where that is known. */
export function missingHalfOf(
  video: HTMLVideoElement,
  seconds: number,
  codecs?: StreamCodecs | null,
): MissingHalf | null {
  if (seconds < ENOUGH_SECONDS) return null;
  if (video.videoWidth === 0) return codecs?.videoCodecs.length === 0 ? null : 'picture';
  const { webkitAudioDecodedByteCount: soundBytes, mozHasAudio: hasSound } = video as SoundFacts;
  const isSilent = soundBytes === 0 || hasSound === false;
  return isSilent && codecs?.audioCodecs.length !== 0 ? 'sound' : null;
}
