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
  const text = decodeUtf8(bytes);
  if (text !== undefined) return text;
  // One name that a provider cut within a letter must not spoil all others.
  const lines = [...linesOf(bytes)].map((line) => decodeUtf8(line) ?? line);
  const decoder = decoderOfOldText(lines.filter((line) => typeof line !== 'string'));
  return lines.map((line) => (typeof line === 'string' ? line : decoder.decode(line))).join('');
}

/** So many bytes show in which alphabet they are written. */
const TELLING_BYTES = 65_536;

/**
 * For text that is not UTF-8: old files are mostly Cyrillic or Western European. Read as Cyrillic, accented words mix both
 * alphabets.
 */
export function decoderOfOldText(parts: Iterable<Uint8Array>): TextDecoder {
  const cyrillic = new TextDecoder('windows-1251');
  const letters = { cyrillic: 0, mixed: 0 };
  let read = 0;
  for (const part of parts) {
    for (const word of cyrillic.decode(part).match(/\p{L}*[\u0400-\u04ff]\p{L}*/gu) ?? []) {
      if (/[a-z]/i.test(word)) letters.mixed += word.length;
      else if (word.length > 1) letters.cyrillic += word.length;
    }
    read += part.length;
    if (read > TELLING_BYTES) break;
  }
  return letters.cyrillic > 2 * letters.mixed ? cyrillic : new TextDecoder('windows-1252');
}

function decodeUtf8(bytes: Uint8Array): string | undefined {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

function* linesOf(bytes: Uint8Array): Iterable<Uint8Array> {
  for (let start = 0; start < bytes.length;) {
    const lineFeed = bytes.indexOf(10, start);
    const end = lineFeed === -1 ? bytes.length : lineFeed + 1;
    yield bytes.subarray(start, end);
    start = end;
  }
}
