import { toTrimmedString } from '../text/loose-values.ts';
import { readFlag } from './fields.ts';
import type { XtreamPortalStatus } from './xtream-answers.ts';

/** Servers have words of their own beside these; then `auth` tells whether the account is let in. */
const INACTIVE = ['disabled', 'banned', 'inactive'];

/** When the account ends, in epoch seconds; null when it is endless. */
export function xtreamExpirySeconds(answer: unknown): number | null {
  return xtreamDateSeconds(userInfoOf(answer)?.['exp_date']);
}

/** A date of an account, which servers write as epoch seconds or as text; null when there is none. */
export function xtreamDateSeconds(value: unknown): number | null {
  const text = toTrimmedString(value);
  const date = /^(\d{4}-\d\d-\d\d)(?:[ T](\d\d:\d\d:\d\d))?/.exec(text);
  const seconds = date ? Date.parse(`${date[1]}T${date[2] ?? '23:59:59'}Z`) / 1000 : Number(text);
  return Number.isFinite(seconds) && seconds > 0 ? seconds : null;
}

/** The state of an account as its server answers it; unavailable when the answer is none about an account. */
export function xtreamAccountStatus(answer: unknown, now = Date.now()): XtreamPortalStatus {
  const user = userInfoOf(answer);
  if (!user) return 'unavailable';
  const isAccepted = readFlag(user['auth']);
  if (!isAccepted && toTrimmedString(user['auth']) !== '') return 'inactive';

  const status = toTrimmedString(user['status']).toLowerCase();
  if (status === 'expired') return 'expired';
  if (INACTIVE.includes(status)) return 'inactive';
  if (status !== 'active' && !isAccepted) return status === '' ? 'unavailable' : 'inactive';

  const expiry = xtreamExpirySeconds(answer);
  return expiry !== null && expiry * 1000 < now ? 'expired' : 'active';
}

function userInfoOf(answer: unknown): Record<string, unknown> | undefined {
  const user = (answer as { user_info?: unknown } | null | undefined)?.user_info;
  return typeof user === 'object' && user !== null ? (user as Record<string, unknown>) : undefined;
}
