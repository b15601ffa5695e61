/*
 * Checks how a full Stalker portal is told from its address, which addresses may share a login,
 * and which answers count as a refused login. The answers come in several shapes, and a failure is
 * recognized separately from the text that is returned for it.
 */
import { expect, it } from 'vitest';
import { connectivityGuardSkipMessage } from '~common/portals/portal-requests';
import {
  isFullStalkerPortal,
  isSameHostUrl,
  isStalkerAuthFailure,
  isStalkerAuthFailureText,
  stalkerAuthFailureBody,
} from './stalker-portal';

// An explicit `isFullStalkerPortal: false` outweighs an address that looks like a full portal.
it.each([
  [{ portalUrl: 'http://a.example/stalker_portal/c/' }, true],
  [{ url: 'http://a.example/server/load.php' }, true],
  [{ portalUrl: 'http://a.example/portal.php' }, false],
  [{ portalUrl: 'http://a.example/stalker_portal/c/', isFullStalkerPortal: false }, false],
  [{}, false],
])('takes %j for a full portal: %s', (source, expected) =>
  expect(isFullStalkerPortal(source)).toBe(expected),
);

// Letter case, a trailing dot and the port make no difference to the host. A step up from http to
// https is accepted, the way back is not, as it would send the login unencrypted.
it.each([
  ['http://tv.example.com/c', 'http://TV.example.com.:8080/x.ts', true],
  ['http://tv.example.com', 'https://tv.example.com', true],
  ['https://tv.example.com', 'http://tv.example.com', false],
  ['http://tv.example.com', 'http://tv.example.com.evil.example', false],
  ['http://tv.example.com', 'rtsp://tv.example.com', false],
  ['http://tv.example.com', '/x.ts', false],
  ['', 'http://tv.example.com', false],
])('%s may share its login with %s: %s', (base, other, expected) => {
  expect(isSameHostUrl(base, other)).toBe(expected);
});

it.each([
  ['Authorization failed. 7', 'Authorization failed.', true],
  [{ js: 'ACCESS DENIED!' }, 'Access denied.', true],
  [{ stalkerAuthFailure: 'Unauthorized request.' }, 'Unauthorized request.', true],
  [{ js: { msg: 'Invalid token, please log in' } }, undefined, true],
  [{ js: { msg: `Authorization ${'x'.repeat(200)}` } }, undefined, false],
  [{ js: { data: [] } }, undefined, false],
  [null, undefined, false],
])('reads the answer %j', (answer, body, isFailure) => {
  // The two can differ: the invalid token has no body of its own but still is a failure.
  expect(stalkerAuthFailureBody(answer)).toBe(body);
  expect(isStalkerAuthFailure(answer)).toBe(isFailure);
});

it('does not take a skipped request to an unlucky host for a refusal', () => {
  expect(isStalkerAuthFailureText('401 Unauthorized')).toBe(true);
  // The word authorization is part of the host's name here, not a portal's reply.
  expect(isStalkerAuthFailureText(connectivityGuardSkipMessage('authorization.example.com'))).toBe(false);
});
