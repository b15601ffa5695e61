/** Formats that browsers don't decode, by the names that providers and streams have for them. */
export const UNSUPPORTED_AUDIO_CODECS: readonly { label: string; pattern: RegExp }[] = [
  { label: 'AC-3', pattern: /^(?:ac-?3|dac3|a52)$/ },
  { label: 'E-AC-3', pattern: /^(?:ec-?3|eac-?3|dec3)$/ },
  { label: 'DTS', pattern: /^dts/ },
  { label: 'MP2', pattern: /^(?:mp2a?|mpeg2audio)$/ },
  { label: 'TrueHD', pattern: /^(?:truehd|mlp)$/ },
];

/** The audio codec in a provider's details, which give it as a text, a list or a record. */
export function extractDeclaredAudioCodec(details: unknown): string | null {
  if (typeof details !== 'object' || details === null) return firstText([details]);
  if (Array.isArray(details)) return firstText(details);
  const { codec_name, codec, codecName } = details as Record<string, unknown>;
  return firstText([codec_name, codec, codecName]);
}

function firstText(values: readonly unknown[]): string | null {
  const texts = values.map((value) => (typeof value === 'string' ? value.trim() : ''));
  return texts.find(Boolean) ?? null;
}

/** How the codec is called in a message to the user; null when browsers may play it. */
export function unsupportedAudioCodecLabel(codec: string | null | undefined): string | null {
  const name = (codec ?? '')
    .trim()
    .replace(/^['"]|['"]$/g, '')
    .toLowerCase();
  return UNSUPPORTED_AUDIO_CODECS.find(({ pattern }) => pattern.test(name))?.label ?? null;
}

export function isUnsupportedAudioCodec(codec: string | null | undefined): boolean {
  return unsupportedAudioCodecLabel(codec) !== null;
}
