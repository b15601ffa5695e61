import { toTrimmedString } from '~common/text/loose-values';
import { membersOf, readPortalNumber } from '../protocol/portal-answer';

export interface StalkerAccountInfo {
  login?: string;
  /** Epoch seconds. */
  expireDate?: number;
  tariffPlanName?: string;
  /** 1 is active, 0 is not; portals have others of their own. */
  status?: number;
}

/** The first second of the year 3000: what lies beyond is in milliseconds. */
const LAST_SECONDS = 32_503_680_000;

/** The date in epoch seconds; nothing where a portal gives none, also in the form of a zero. */
export function parseStalkerExpireDate(value: unknown): number | undefined {
  const text = toTrimmedString(value);
  let seconds: number;
  if (typeof value === 'number' || /^[+-]?\d+$/.test(text)) {
    const number = Number(text);
    seconds = number > LAST_SECONDS ? number / 1000 : number;
  } else {
    seconds = parseDate(text) / 1000;
  }
  return Number.isFinite(seconds) && seconds > 0 ? Math.round(seconds) : undefined;
}

/** Reads the account that is stored with a source; null when nothing of it is known. */
export function normalizeStalkerAccountInfo(stored: unknown): StalkerAccountInfo | null {
  const { login, expireDate, tariffPlanName, status } = membersOf(stored);
  const account: StalkerAccountInfo = {
    login: toTrimmedString(login) || undefined,
    expireDate: parseStalkerExpireDate(expireDate),
    tariffPlanName: toTrimmedString(tariffPlanName) || undefined,
    status: readPortalNumber(status),
  };
  return Object.values(account).some((value) => value !== undefined) ? account : null;
}

/** A day without a time begins where the user is; days that don't exist are none. */
function parseDate(text: string): number {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) ?? [];
  if (!year) return Date.parse(text);
  const date = new Date(Number(year), Number(month) - 1, Number(day));
  return date.getMonth() === Number(month) - 1 && date.getDate() === Number(day) ? date.getTime() : NaN;
}
