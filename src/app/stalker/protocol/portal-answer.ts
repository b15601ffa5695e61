type Members = Partial<Record<string, unknown>>;

/** The members of an object; nothing else has any. */
export function membersOf(value: unknown): Members {
  return typeof value === 'object' && value !== null ? (value as Members) : {};
}

/** What a portal answers, without the envelope around it. */
export function answerData(answer: unknown): Members {
  return membersOf(membersOf(answer)['js']);
}

/** Portals write numbers as such or as text. */
export function readPortalNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/**
 * Whether an answer tells nothing: no text, no JSON, or JSON without content. Some portals refuse so; to others it
 * means "no guide" or "no more pages". An empty list is content.
 */
export function isEmptyAnswer(answer: unknown): boolean {
  const { js } = membersOf(answer);
  if (typeof js !== 'object') return js === undefined || js === false || js === '';
  return js === null || (!Array.isArray(js) && Object.keys(js).length === 0);
}
