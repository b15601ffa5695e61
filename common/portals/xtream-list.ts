import type { HostText } from '../text/host-texts.ts';
import { firstText } from '../text/loose-values.ts';
import { xtreamAccountStatus } from './xtream-account-status.ts';

type Row = Record<string, unknown>;

const REFUSALS = {
  'xtream-expired': 'The account has expired',
  'xtream-inactive': 'The server does not accept the account',
  'xtream-no-list': 'The server did not send a list',
} as const satisfies Record<string, HostText>;
export type XtreamRefusalCode = keyof typeof REFUSALS;

/** The server answered, but with a reason in place of the list. The `code` survives the way between threads. */
export class XtreamRefusal extends Error {
  override readonly name = 'XtreamRefusal';
  readonly code: XtreamRefusalCode;

  constructor(code: XtreamRefusalCode, message = '') {
    super(message || REFUSALS[code]);
    this.code = code;
  }
}

export function xtreamRefusalCode(error: unknown): XtreamRefusalCode | undefined {
  const code = (error as { code?: unknown } | null | undefined)?.code;
  return typeof code === 'string' && code in REFUSALS ? (code as XtreamRefusalCode) : undefined;
}

/** The rows of a server's answer to a request for a list. Throws when it is a refusal: that is no empty list. */
export function readXtreamList(answer: unknown): Row[] {
  if (Array.isArray(answer)) return answer.filter(isRow);
  if (!isRow(answer)) throw new XtreamRefusal('xtream-no-list');
  // As soon as a row was filtered out, many servers number the others.
  const entries = Object.entries(answer);
  if (entries.every(([key]) => /^\d+$/.test(key))) return entries.map(([, row]) => row).filter(isRow);

  const reason = firstText(answer['error'], answer['message']);
  if (!('user_info' in answer)) throw new XtreamRefusal('xtream-no-list', reason);
  const status = xtreamAccountStatus(answer);
  // So many servers answer what they don't have, such as series.
  if (status === 'active') return [];
  throw new XtreamRefusal(status === 'expired' ? 'xtream-expired' : 'xtream-inactive', reason);
}

/** Titles are wanted also where the list of their categories fails, unless the server refuses the account itself. */
export function requireAccount(error: unknown): void {
  const code = xtreamRefusalCode(error);
  if (code && code !== 'xtream-no-list') throw error;
}

function isRow(value: unknown): value is Row {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
