import { membersOf, readText } from '~common/portals/fields';

/** What a portal answers, without the envelope around it. */
export function answerData(answer: unknown): ReturnType<typeof membersOf> {
  return membersOf(membersOf(answer)['js']);
}

const LONGEST_REASON = 256;

/** The portal has answered, but with a reason in place of a list. */
export class PortalReason extends Error {
  override readonly name = 'PortalReason';
}

/** Why an answer is no list. */
export function noListError(answer: unknown): Error {
  const isReason = typeof answer === 'string' && answer.length <= LONGEST_REASON && !/^\s*</.test(answer);
  const reason = isReason ? readText(answer) : '';
  return reason === '' ? new Error('The portal sent no list') : new PortalReason(reason);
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
