import { membersOf, readNumber } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';

export interface StalkerAccountInfo {
  login?: string;
  /** Epoch seconds. */
  expireDate?: number;
  tariffPlanName?: string;
  /** 1 is active, 0 is not; portals have others of their own. */
  status?: number;
  /** These two only fresh from the portal. */
  mac?: string;
  phone?: string;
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

/** When an account ends, wherever the portal wrote it. Several write it in the place of the phone number. */
export function stalkerExpiry(account: Record<string, unknown>): number | undefined {
  const phone = toTrimmedString(account['phone']);
  const dates = [account['expire_date'], account['end_date'], account['expire_billing_date']];
  if (isDateText(phone)) dates.push(phone);
  return dates.map(parseStalkerExpireDate).find((date) => date !== undefined);
}

/** Reads the account that a portal describes; null when nothing of it is known. */
export function readStalkerAccount(account: Record<string, unknown>): StalkerAccountInfo | null {
  const text = (...names: string[]): string | undefined =>
    names.map((name) => toTrimmedString(account[name])).find((value) => value !== '');
  const phone = text('phone');
  return unlessEmpty({
    login: text('login', 'fname'),
    expireDate: stalkerExpiry(account),
    tariffPlanName: text('tariff_plan_name', 'tariff_plan'),
    status: readNumber(account['status']),
    mac: text('mac'),
    phone: phone && isDateText(phone) ? undefined : phone,
  });
}

/** Reads the account that is stored with a source; null when nothing of it is known. */
export function normalizeStalkerAccountInfo(stored: unknown): StalkerAccountInfo | null {
  const { login, expireDate, tariffPlanName, status } = membersOf(stored);
  return unlessEmpty({
    login: toTrimmedString(login) || undefined,
    expireDate: parseStalkerExpireDate(expireDate),
    tariffPlanName: toTrimmedString(tariffPlanName) || undefined,
    status: readNumber(status),
  });
}

function unlessEmpty(account: StalkerAccountInfo): StalkerAccountInfo | null {
  return Object.values(account).some((value) => value !== undefined) ? account : null;
}

/** A phone number has no month in words and no four digits of a year between points or dashes. */
function isDateText(text: string): boolean {
  return /^(?:[a-z]{3,9}\.? \d{1,2}, \d{4}\b|\d{4}-\d\d-\d\d\b|\d\d\.\d\d\.\d{4}\b)/i.test(text);
}

/** A day without a time begins where the user is; days that don't exist are none. */
function parseDate(text: string): number {
  const [, isoYear, isoMonth, isoDay] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) ?? [];
  const [, day = isoDay, month = isoMonth, year = isoYear] = /^(\d\d)\.(\d\d)\.(\d{4})\b/.exec(text) ?? [];
  if (!year) return Date.parse(text);
  const date = new Date(Number(year), Number(month) - 1, Number(day));
  return date.getMonth() === Number(month) - 1 && date.getDate() === Number(day) ? date.getTime() : NaN;
}
