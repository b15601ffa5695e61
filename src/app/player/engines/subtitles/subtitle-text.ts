/** Text of a subtitle file. Nothing in it names its encoding. */
export function decodeSubtitleText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return decodeSingleByteText(bytes);
  }
}

/** Old files are mostly Cyrillic or Western European. Read as Cyrillic, accented words mix both alphabets. */
function decodeSingleByteText(bytes: Uint8Array): string {
  const cyrillicText = new TextDecoder('windows-1251').decode(bytes);
  const letters = { cyrillic: 0, mixed: 0, other: 0 };
  for (const word of cyrillicText.match(/\p{L}+/gu) ?? []) {
    if (!/[\u0400-\u04ff]/.test(word)) letters.other += word.length;
    else if (/[a-z]/i.test(word)) letters.mixed += word.length;
    else if (word.length > 1) letters.cyrillic += word.length;
  }
  const isCyrillic = letters.cyrillic > 2 * letters.mixed && 4 * letters.cyrillic > letters.other;
  return isCyrillic ? cyrillicText : new TextDecoder('windows-1252').decode(bytes);
}
