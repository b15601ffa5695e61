/*
 * Runs healthFromAccountStatus over a table of accounts and matches just the fields that a row
 * names.
 */
import { expect, it } from 'vitest';
import { healthFromAccountStatus } from './source-health';

/**
 * In seconds, not milliseconds: this one lies in 2001 and the next in 2255, so the rows hold
 * without a fixed clock.
 */
const past = 1_000_000_000;
const future = 9_000_000_000;

it.each([
  [' Active ', future, false, { state: 'active', reason: 'available', expiresAtSeconds: future }],
  ['active', past, false, { state: 'expired', confirmedInactive: true, expiresAtSeconds: past }],
  ['Expired', 0, false, { state: 'expired', reason: 'expired' }],
  ['Banned', null, true, { state: 'inactive', reason: 'disabled', confirmedInactive: true }],
  ['', undefined, true, { state: 'active', confirmedInactive: false }],
  ['trial', future, false, { state: 'unavailable', reason: 'unknown', confirmedInactive: false }],
])('judges "%s" until %s (assumed active: %s)', (status, expiry, assumeActive, expected) => {
  expect(healthFromAccountStatus(status, expiry, assumeActive)).toMatchObject(expected);
});
