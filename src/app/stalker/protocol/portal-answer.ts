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
