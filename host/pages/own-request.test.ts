/*
 * Runs `isOwnRequest` through a table of headers under three sets of rules, then checks the HTTP
 * version by itself. The rules differ in whether a page is let in and whether only this machine
 * can reach the host.
 */
import { expect, it } from 'vitest';
import { isOwnRequest } from './own-request.ts';

const HOME = { origins: ['https://tv.test'], loopbackOnly: true };
const OPEN = { ...HOME, loopbackOnly: false };
/**
 * Without listed origins no proxy is expected, so the signs of one are enough to refuse a call.
 */
const ALONE = { ...HOME, origins: [] };
const host = '127.0.0.1:8484';

it.each([
  ['its own page', HOME, { host, origin: `http://${host}` }, true],
  ['its own page by reading', HOME, { host, 'sec-fetch-site': 'same-origin' }, true],
  ['a program', HOME, { host }, true],
  ['a page that is let in', HOME, { host, origin: 'https://tv.test', 'sec-fetch-site': 'cross-site' }, true],
  ['a proxy in front', HOME, { host: 'tv.test', origin: 'https://tv.test' }, true],
  ['a proxy that nobody announced', ALONE, { host, 'x-forwarded-for': '8.8.8.8' }, false],
  ['another page', HOME, { host, origin: 'https://evil.test' }, false],
  ['another port of this machine', HOME, { host, origin: 'http://127.0.0.1:3000' }, false],
  ['a page without a name', HOME, { host, origin: 'null' }, false],
  ['an image of another page', HOME, { host, 'sec-fetch-site': 'cross-site' }, false],
  ['a name that was led here', HOME, { host: 'evil.test:8484', origin: 'http://evil.test:8484' }, false],
  ['the name of an open host', OPEN, { host: 'nas.lan:8484', origin: 'http://nas.lan:8484' }, true],
])('judges a call by %s', (_, rules, headers, expected) => {
  expect(isOwnRequest({ headers, httpVersion: '1.1' }, rules)).toBe(expected);
});

it('notices a proxy that only speaks like one', () => {
  // No forwarding header here: version 1.0 alone gives the proxy away. `HOME` lets it pass because
  // it lists an origin.
  const request = { headers: { host }, httpVersion: '1.0' };
  expect(isOwnRequest(request, ALONE)).toBe(false);
  expect(isOwnRequest(request, HOME)).toBe(true);
});
