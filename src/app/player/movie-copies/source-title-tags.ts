/*
 * Guesses quality, codec, audio and HDR kind from a title, by tables of words for each field. All
 * results are marked as parsed, which sets them apart from what a provider states.
 */
import type { SourceTag } from './vod-source';

type Alternatives = readonly (readonly [value: string, pattern: RegExp])[];

/** Finds any of the words where no letter or digit touches it: in "Film.1080p", but not in "a1080p". */
function words(alternatives: string): RegExp {
  // A plain word boundary knows no Cyrillic letters, hence the lookarounds with Unicode classes.
  return new RegExp(`(?<![\\p{L}\\p{N}])(?:${alternatives})(?![\\p{L}\\p{N}])`, 'iu');
}

const QUALITIES: Alternatives = [
  ['2160p', words('2160p|4k|uhd')],
  ['1440p', words('1440p')],
  ['1080p', words('1080[pi]')],
  ['720p', words('720[pi]')],
  ['576p', words('576[pi]')],
  ['480p', words('480[pi]')],
];
const CODECS: Alternatives = [
  ['HEVC', words('hevc|h.?265|x265')],
  ['H.264', words('avc|h.?264|x264')],
  ['AV1', words('av1')],
  ['MPEG-2', words('mpeg-?2')],
];
/**
 * Kinds of translation stand before languages: "(Sub) rus eng" gives "Sub".
 */
const DUBS: Alternatives = [
  ['Дубляж', words('дубляж|dub')],
  ['MVO', words('mvo')],
  ['DVO', words('dvo')],
  ['AVO', words('avo')],
  ['Sub', words('субтитры|subs?')],
  ['Eng', words('eng|english')],
  ['Rus', words('rus|russian|рус')],
  ['Ukr', words('ukr|ukrainian|укр')],
];
const HDR_KINDS: Alternatives = [
  ['Dolby Vision', words('dolby ?vision|dv')],
  ['HDR10+', words('hdr10\\+')],
  ['HDR', words('hdr')],
];

/** What a title says about the file: "Film.2023.UHD.x265.RUS". */
export function parseSourceTitleTags(
  title: string,
): Partial<Record<'quality' | 'codec' | 'audio' | 'hdr', SourceTag>> {
  const tables = { quality: QUALITIES, codec: CODECS, audio: DUBS, hdr: HDR_KINDS };
  const tags = Object.entries(tables).flatMap(([field, alternatives]) => {
    // The first row that matches wins, wherever its word stands in the title: "1080p 4K" gives
    // "2160p".
    const value = alternatives.find(([, pattern]) => pattern.test(title))?.[0];
    // A field without a match is left out altogether.
    return value ? [[field, { value, provenance: 'parsed' }]] : [];
  });
  return Object.fromEntries(tags);
}
