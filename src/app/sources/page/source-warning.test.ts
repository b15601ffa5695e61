/*
 * Checks which warning wins when the expiry of a subscription and the state of the source both
 * have something to say.
 */
import { expect, it } from 'vitest';
import type { SourceExpiryFacts } from '~/playlists/health/source-expiry';
import type { SourceHealthSnapshot } from '~/playlists/health/source-health.service';
import { sourceWarning } from './source-warning';

const NOW = Date.parse('2027-01-01');
/**
 * Expiry is in seconds but NOW in milliseconds, hence the division; a day has 86,400 seconds. A
 * negative number lies in the past.
 */
const inDays = (days: number): SourceExpiryFacts => ({
  expiresAtSeconds: NOW / 1000 + days * 86_400,
  reportedExpired: false,
});

// An expired subscription outranks an unavailable source, which outranks an expiry in 5 days.
it.each<[SourceExpiryFacts | undefined, SourceHealthSnapshot['state'], string | undefined]>([
  [undefined, undefined, undefined],
  [inDays(30), 'active', undefined],
  [inDays(5), 'checking', 'WORKSPACE.DASHBOARD.SOURCE_EXPIRES_IN_DAYS'],
  [inDays(5), 'unavailable', 'WORKSPACE.SOURCES.UNAVAILABLE'],
  [inDays(-1), 'unavailable', 'WORKSPACE.DASHBOARD.SOURCE_EXPIRED'],
  [undefined, 'inactive', 'STALKER.ACCOUNT_INFO.INACTIVE'],
])('with the expiry %j and the state %s warns: %s', (expiry, state, key) => {
  expect(sourceWarning(expiry, { state, checkedAt: NOW }, NOW)?.key).toBe(key);
});
