/*
 * Turns the loosely typed user_info of an Xtream account into values fit for display. Numbers may
 * come as text, dates in several forms and fields not at all, so each goes through a reader that
 * has an answer for bad input.
 */
import { readFlag } from '~common/portals/fields';
import { xtreamAccountStatus, xtreamDateSeconds } from '~common/portals/xtream-account-status';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { formatMoment } from '~/core/locale/formats';
import { readAllowedFormats } from '~/playlists/xtream/stream-addresses';

/** What an Xtream server says of an account, ready to be shown. What it leaves out is a dash. */
export interface XtreamAccountFacts {
  isActive: boolean;
  isTrial: boolean;
  /** Such as "2/5". */
  connections: string;
  /** In percent. */
  connectionUsage: number;
  created: string;
  expires: string;
  formats: readonly string[];
}

const NONE = '-';

export const textOrDash = (value: unknown): string => toTrimmedString(value) || NONE;

export function xtreamAccountFacts(account: XtreamAccountInfo): XtreamAccountFacts {
  const { is_trial, active_cons, max_connections, created_at, exp_date, allowed_output_formats } =
    account.user_info ?? {};
  // A negative limit becomes 0, which below also avoids a division by zero.
  const [active, most] = [wholeNumber(active_cons), Math.max(0, wholeNumber(max_connections))];
  const dateOf = (value: unknown): string => {
    const seconds = xtreamDateSeconds(value);
    // The helper gives seconds, while formatMoment is passed milliseconds.
    return seconds !== null ? formatMoment(seconds * 1000, 'date') : NONE;
  };
  // Usage is capped: 2 of 5 gives 40, and 7 of 5 would be 140 but gives 100.
  return {
    isActive: xtreamAccountStatus(account) === 'active',
    isTrial: readFlag(is_trial),
    connections: `${active}/${most}`,
    connectionUsage: most > 0 ? Math.min(100, Math.round((active / most) * 100)) : 0,
    created: dateOf(created_at),
    expires: dateOf(exp_date),
    formats: readAllowedFormats(allowed_output_formats),
  };
}

function wholeNumber(value: unknown): number {
  // Text that doesn't start with a number gives NaN, which becomes 0.
  return Number.parseInt(toTrimmedString(value), 10) || 0;
}
