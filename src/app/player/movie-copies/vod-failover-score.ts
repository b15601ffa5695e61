import type { SourceTag, VodSourceCandidate, VodSourceEntry } from './vod-source';

/** The value of a fact that comes from the provider. What a title suggests is not enough to decide by. */
export function providedValue(tag: SourceTag | undefined): string | undefined {
  return tag?.provenance === 'api' ? tag.value : undefined;
}

/** The copy with the highest score is tried first: the preferred one, then those that answered, then the best known. */
export function vodFailoverScore(copy: VodSourceEntry): number {
  const { status } = copy.probe;
  const facts = [copy.quality, copy.codec, copy.container, copy.audio].filter(providedValue);
  return (
    (copy.isPinned ? 1000 : 0) +
    (status === 'ok' ? 100 : 0) -
    (status === 'fail' ? 100 : 0) +
    (copy.matchConfidence === 'exact' ? 10 : 0) +
    facts.length
  );
}

/** False also when the language of either is not known for certain. */
export function audioLanguagesDiffer(
  a: VodSourceCandidate | null | undefined,
  b: VodSourceCandidate | null | undefined,
): boolean {
  const languages = [a, b].map((copy) => providedValue(copy?.audioLanguage));
  return languages.every(Boolean) && languages[0] !== languages[1];
}
