/*
 * Reads the technical facts from a provider's details and lays them over a copy of a film.
 * Providers fill these fields in many ways, so each value is checked first, and what is unusable
 * becomes null. Applying then skips the nulls, so that a guess from the title stays where the
 * provider says nothing. Codecs, languages and picture sizes are brought to common labels on the
 * way.
 */
import type { XtreamVodInfo } from '~common/portals/xtream-answers';
import type { SourceTag, VodSourceCandidate } from './vod-source';

/** What a provider's details say about the file of a film. */
export interface VodInfoMetadata {
  containerExtension: string | null;
  videoCodec: string | null;
  audioCodec: string | null;
  audioLanguage: string | null;
  width: number | null;
  height: number | null;
}

type Fields = Partial<Record<string, unknown>>;

export function readVodInfoMetadata(film: XtreamVodInfo | null | undefined): VodInfoMetadata {
  const info = film?.info;
  const video = normalizeCodecInfo(info?.video);
  const audio = normalizeCodecInfo(info?.audio);
  // Missing tags become an empty object, so the lookup below needs no check of its own.
  const audioTags = Object(audio?.['tags']) as Fields;
  return {
    containerExtension: trimmedOrNull(film?.movie_data?.container_extension),
    videoCodec: trimmedOrNull(video?.['codec_name']),
    audioCodec: trimmedOrNull(audio?.['codec_name']),
    audioLanguage: trimmedOrNull(audioTags['language']) ?? trimmedOrNull(audio?.['language']),
    width: sizeOf(video?.['width']),
    height: sizeOf(video?.['height']),
  };
}

/** The record of a codec. Some providers send a list of names instead. */
function normalizeCodecInfo(value: unknown): Fields | undefined {
  if (typeof value !== 'object' || value === null) return undefined;
  if (!Array.isArray(value)) return value as Fields;
  // The first usable name counts: [7, ' ac3 '] gives "ac3". A bare string is neither a record nor
  // a list and was turned away above.
  const name = value.map(trimmedOrNull).find(Boolean);
  return name ? { codec_name: name } : undefined;
}

/**
 * Blank text counts as missing, and so does anything that is not a string.
 */
export function trimmedOrNull(value: unknown): string | null {
  return (typeof value === 'string' && value.trim()) || null;
}

function sizeOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : null;
}

/** The copy with what is known for certain in place of what its title suggests. */
export function applyVodInfoMetadata(
  copy: VodSourceCandidate,
  metadata: VodInfoMetadata,
): VodSourceCandidate {
  // The names must be those of the copy's fields, since the values are written over them below.
  const known = {
    container: trimmedOrNull(metadata.containerExtension),
    codec: normalizeCodecLabel(metadata.videoCodec),
    audio: normalizeCodecLabel(metadata.audioCodec),
    audioLanguage: normalizeLanguageTag(metadata.audioLanguage),
    quality: qualityFromDimensions(metadata.width, metadata.height),
  };
  const tags = Object.entries(known)
    .filter(([, value]) => value !== null)
    .map(([field, value]) => [field, { value, provenance: 'api' } as SourceTag]);
  return { ...copy, ...Object.fromEntries(tags) };
}

/**
 * Gives the same labels as the guesses from titles, so that both can be compared. Other names stay
 * as they are.
 */
function normalizeCodecLabel(codec: string | null | undefined): string | null {
  const name = trimmedOrNull(codec);
  if (name === null) return null;
  if (/^(?:hevc|h265)$/i.test(name)) return 'HEVC';
  return /^(?:h264|avc)$/i.test(name) ? 'H.264' : name;
}

/** The language alone, in its short form: "eng" and "en-GB" are both "en". */
export function normalizeLanguageTag(tag: string | null | undefined): string | null {
  try {
    // An empty or malformed tag throws here and ends as null. "English" is well formed, but longer
    // than a language code.
    const { language } = new Intl.Locale(trimmedOrNull(tag) ?? '');
    return language.length <= 3 && language !== 'und' ? language : null;
  } catch {
    return null;
  }
}

/** Least width, and the height that belongs to it. Films wider than the screen are less high. */
const HD_WIDTH_CLASSES = [
  [3400, 2160],
  [2400, 1440],
  [1700, 1080],
  [1200, 720],
] as const;
/**
 * A width can stand here twice, or lie close to two rows. Then the height has to decide.
 */
const SD_DIMENSION_CLASSES = [
  [1024, 576, '576p'],
  [960, 540, '540p'],
  [854, 480, '480p'],
  [720, 576, '576p'],
  [720, 480, '480p'],
  [640, 360, '360p'],
] as const;
const HEIGHT_CLASSES = [2160, 1440, 1080, 720, 576, 480] as const;
const TOLERANCE = 0.05;

/** Such as "1080p"; null when the picture fits no usual size. */
export function qualityFromDimensions(givenWidth: unknown, givenHeight: unknown): string | null {
  const width = sizeOf(givenWidth);
  const height = sizeOf(givenHeight);
  // Without a width the height must lie within 5 percent of a usual one: 1060 gives "1080p", 1000
  // gives null.
  if (width === null) {
    const lines = height && HEIGHT_CLASSES.find((usual) => isClose(height, usual));
    return lines ? `${lines}p` : null;
  }
  // Just the upper bound counts, as wide films have fewer lines: 3840 by 1600 is still "2160p".
  const fits = (usual: number): boolean => height === null || height <= usual * (1 + TOLERANCE);

  const hd = HD_WIDTH_CLASSES.find(([least]) => width >= least);
  // A picture too high for its class gets no label, rather than that of another class: 1920 by
  // 1200 exceeds 1134.
  if (hd) return fits(hd[1]) ? `${hd[1]}p` : null;

  const sd = SD_DIMENSION_CLASSES.filter(([usual]) => isClose(width, usual));
  if (sd.length === 1) return fits(sd[0][1]) ? sd[0][2] : null;
  // A width of 1000 is close to both 1024 and 960. With a height of 560 both rows would fit, and
  // the first gives "576p". Without a height there is no answer.
  return sd.find(([, usual]) => height !== null && isClose(height, usual))?.[2] ?? null;
}

function isClose(size: number, usual: number): boolean {
  return Math.abs(size - usual) <= usual * TOLERANCE;
}
