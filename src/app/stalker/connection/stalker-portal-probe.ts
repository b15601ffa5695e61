import { membersOf } from '~common/portals/fields';
import { isStalkerAuthFailure } from '~/core/portals/stalker-portal';
import { answerData, isEmptyAnswer } from '../protocol/portal-answer';

export type StalkerProbeVerdict =
  | 'data'
  /** A portal that gives nothing, or not to a box without a login. */
  | 'auth-required'
  /** A list without entries, which portals also give to boxes that they don't know. */
  | 'nothing'
  | 'not-a-portal';

/** Reads the answer to a request for a list without a login. */
export function classifyStalkerProbe(answer: unknown): StalkerProbeVerdict {
  if (typeof answer === 'string' && /^\s*</.test(answer)) return 'not-a-portal';
  if (isStalkerAuthFailure(answer) || isEmptyAnswer(answer)) return 'auth-required';
  const { js } = membersOf(answer);
  const { data, error } = answerData(answer);
  const rows = Array.isArray(js) ? js : error === undefined && Array.isArray(data) ? data : undefined;
  if (!rows) return 'not-a-portal';
  return rows.length > 0 ? 'data' : 'nothing';
}

/** A group of channels to ask for: some portals refuse the one that stands for all. */
export function firstGenreId(answer: unknown): string {
  const { js } = membersOf(answer);
  const ids = (Array.isArray(js) ? js : []).map((genre) => String(membersOf(genre)['id'] ?? ''));
  return ids.find((id) => id !== '' && id !== '*') ?? '*';
}
