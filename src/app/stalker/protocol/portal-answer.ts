import { membersOf } from '~common/portals/fields';

/** What a portal answers, without the envelope around it. */
export function answerData(answer: unknown): ReturnType<typeof membersOf> {
  return membersOf(membersOf(answer)['js']);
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
