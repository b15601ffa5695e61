import { normalizeSearchText } from '~common/text/plain-text';

const LABEL_WEIGHT = 12;
const KEYWORD_WEIGHT = 6;
const CONTEXT_WEIGHT = 2;

/** The texts by which a setting is found, in the order of what they count. */
export interface SettingsSearchTexts {
  label: string;
  keywords: readonly string[];
  context: readonly string[];
}

export function tokenizeSettingsQuery(query: string): string[] {
  return normalizeSearchText(query).split(/\s+/).filter(Boolean);
}

/** A word counts most at the beginning of the text, then at the beginning of a word. */
function scoreSettingsField(text: string, token: string, weight: number): number {
  let at = text.indexOf(token);
  if (at < 0) return 0;
  if (at === 0) return weight * 3;
  for (; at > 0; at = text.indexOf(token, at + 1)) {
    if (/[^\p{L}\p{N}]$/u.test(text.slice(0, at))) return weight * 2;
  }
  return weight;
}

/** Zero unless every word is found somewhere. */
export function scoreSettingsEntry(tokens: readonly string[], texts: SettingsSearchTexts): number {
  const label = normalizeSearchText(texts.label);
  const fields = [
    { text: label, weight: LABEL_WEIGHT },
    ...texts.keywords.map((text) => ({ text: normalizeSearchText(text), weight: KEYWORD_WEIGHT })),
    ...texts.context.map((text) => ({ text: normalizeSearchText(text), weight: CONTEXT_WEIGHT })),
  ];
  let score = 0;
  for (const token of tokens) {
    const best = Math.max(...fields.map(({ text, weight }) => scoreSettingsField(text, token, weight)));
    if (best === 0) return 0;
    score += best;
  }
  const phrase = tokens.join(' ');
  if (phrase === '' || !label.includes(phrase)) return score;
  return score + (label.startsWith(phrase) ? 20 : 8);
}
