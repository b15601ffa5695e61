/*
 * Checks that the many forms of an expiry date lead to the same epoch seconds, and that a stored
 * account is reduced to its usable fields.
 */
import { expect, it } from 'vitest';
import { normalizeStalkerAccountInfo, parseStalkerExpireDate } from './stalker-account-record';

/**
 * Midnight in the local zone, as dates without a zone are read; the entry ending in Z is fixed to
 * UTC instead.
 */
const NEW_YEAR = new Date(2030, 0, 1).getTime() / 1000;

it.each([
  [1_893_456_000, 1_893_456_000],
  ['1893456000000', 1_893_456_000],
  ['2030-01-01', NEW_YEAR],
  ['01.01.2030', NEW_YEAR],
  ['January 1, 2030, 12:00 am', NEW_YEAR],
  ['2030-01-01T00:00:00Z', 1_893_456_000],
  ...[
    null,
    '',
    0,
    '-5',
    NaN,
    '2030-02-30',
    '0000-00-00',
    '0000-00-00 00:00:00',
    'Unlimited',
    '31.02.2030',
    true,
  ].map((none): [unknown, undefined] => [none, undefined]),
])('reads the expiry %j', (value, seconds) => expect(parseStalkerExpireDate(value)).toBe(seconds));

// An empty name and a status in words are dropped; if no field is left, the account is null.
it.each([
  [
    { login: 'me', expireDate: '2030-01-01', tariffPlanName: '', status: '0' },
    { login: 'me', expireDate: NEW_YEAR, status: 0 },
  ],
  [{ login: '', expireDate: 0, status: 'gold' }, null],
  ['me', null],
  [undefined, null],
])('reads the stored account %j', (stored, account) => {
  expect(normalizeStalkerAccountInfo(stored)).toEqual(account);
});
