/** Text of a file that doesn't name its encoding: a list of channels, or subtitles. */
export function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes;
  // Without a byte order mark, the zero beside a plain first letter tells.
  if ((first === 0xff && second === 0xfe) || (first && second === 0)) {
    return new TextDecoder('utf-16le').decode(bytes);
  }
  if ((first === 0xfe && second === 0xff) || (first === 0 && second)) {
    return new TextDecoder('utf-16be').decode(bytes);
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return decodeLines(bytes);
  }
}

/** So many bytes show in which alphabet they are written. */
const TELLING_BYTES = 65_536;

/**
 * For text that is not UTF-8: old files are mostly Cyrillic or Western European. Read as Cyrillic, accented words mix both
 * alphabets.
 */
export function decoderOfOldText(bytes: Uint8Array): TextDecoder {
  const cyrillic = new TextDecoder('windows-1251');
  const letters = { cyrillic: 0, mixed: 0 };
  for (const word of cyrillic.decode(bytes.subarray(0, TELLING_BYTES)).match(/\p{L}+/gu) ?? []) {
    if (!/[\u0400-\u04ff]/.test(word)) continue;
    if (/[a-z]/i.test(word)) letters.mixed += word.length;
    else if (word.length > 1) letters.cyrillic += word.length;
  }
  return letters.cyrillic > 2 * letters.mixed ? cyrillic : new TextDecoder('windows-1252');
}

const LINE_FEED = 10;
const ALL_BYTES = Uint8Array.from({ length: 256 }, (_, byte) => byte);

/**
 * One name that a provider cut within a letter must not spoil all others. Decoders would take minutes for a file of
 * millions of short lines.
 */
function decodeLines(bytes: Uint8Array): string {
  const text = new Uint16Array(bytes.length);
  let length = 0;
  let oldLetters: string | undefined;
  for (let start = 0, end = 0; start < bytes.length; start = end) {
    end = bytes.indexOf(LINE_FEED, start) + 1 || bytes.length;
    const newLength = addUtf8(text, length, bytes, start, end);
    if (newLength >= 0) {
      length = newLength;
      continue;
    }
    oldLetters ??= decoderOfOldText(bytes.subarray(start)).decode(ALL_BYTES);
    for (let at = start; at < end; at++) text[length++] = oldLetters.charCodeAt(bytes[at]);
  }
  return new TextDecoder('utf-16le').decode(text.subarray(0, length));
}

/** By the number of bytes that follow the first one. */
const LOWEST_CODES = [0, 0x80, 0x800, 0x10000];

/** Answers the new length of the text, or -1 when a line is not UTF-8. */
function addUtf8(text: Uint16Array, length: number, bytes: Uint8Array, start: number, end: number): number {
  for (let at = start; at < end;) {
    const first = bytes[at++];
    if (first < 0x80) {
      text[length++] = first;
      continue;
    }
    const more = first < 0xe0 ? 1 : first < 0xf0 ? 2 : 3;
    if (first < 0xc0 || first > 0xf7 || at + more > end) return -1;
    let code = first & (0x3f >> more);
    for (let left = more; left > 0; left--) {
      const byte = bytes[at++];
      if (byte >> 6 !== 2) return -1;
      code = (code << 6) | (byte & 0x3f);
    }
    if (code < LOWEST_CODES[more] || code > 0x10ffff || code >> 11 === 0x1b) return -1;
    if (code > 0xffff) text[length++] = 0xd7c0 + (code >> 10);
    text[length++] = code > 0xffff ? 0xdc00 | (code & 0x3ff) : code;
  }
  return length;
}
