/*
 * Feeds errors of many shapes to `playbackFailure` and checks the text key, and for host-related
 * failures also the placeholder values. The cases pin the order of precedence: an error's own
 * `messageKey`, then moved and private hosts, then known refusals, then an unreachable provider,
 * and last the general text.
 */
import { expect, it } from 'vitest';
import { connectivityGuardSkipMessage } from '~common/portals/portal-requests';
import { StalkerPortalError } from '~/stalker/protocol/stalker-errors';
import { playbackFailure } from './playback-failure';
import { UNREACHABLE_KEY } from './provider-reach';

// The protected case has status 503, which alone would count as unreachable; its code is found
// among the refusals first. LIMIT matches because words are lowercased before the lookup.
it.each([
  [{ message: 'LIMIT' }, 'PORTALS.STREAM_LIMIT'],
  [{ message: 'Refused', messageKey: 'HOME.STALKER_PORTAL.IN_USE' }, 'HOME.STALKER_PORTAL.IN_USE'],
  [{ message: 'No connection to tv.example', code: 'ECONNREFUSED' }, UNREACHABLE_KEY],
  [{ message: 'The host tv.example was not found', code: 'ENOTFOUND' }, UNREACHABLE_KEY],
  [{ message: 'The portal request timed out', code: 'ETIMEDOUT' }, UNREACHABLE_KEY],
  [{ message: 'HTTP Error 502: Bad Gateway', status: 502 }, UNREACHABLE_KEY],
  [{ message: connectivityGuardSkipMessage('tv.example') }, UNREACHABLE_KEY],
  [{ message: 'Protected', status: 503, code: 'provider-protection' }, 'HOME.STALKER_PORTAL.PROTECTED'],
  [{ message: 'Forbidden', status: 403 }, 'HOME.STALKER_PORTAL.PORTAL_REFUSED'],
  [{ message: 'Something else' }, 'PORTALS.PLAYBACK_ERROR'],
  [undefined, 'PORTALS.PLAYBACK_ERROR'],
])('says why a stream did not start: %j', (error, key) => {
  expect(playbackFailure(error).key).toBe(key);
});

// The whole result is compared, since these texts need the host as a placeholder value.
it.each([
  [{ status: 301, code: 'portal-moved', host: 'new.example' }, 'HOME.STALKER_PORTAL.MOVED'],
  [{ status: 400, code: 'private-host', host: 'new.example' }, 'HOST.NOT_ALLOWED'],
  [new StalkerPortalError('moved', 'new.example'), 'HOME.STALKER_PORTAL.MOVED'],
])('names the host that the text is about: %j', (error, key) => {
  expect(playbackFailure(error)).toEqual({ key, params: { host: 'new.example' } });
});
