/*
 * Checks how the environment sets the address, the access to private addresses and the errors for
 * senseless settings.
 */
import { expect, it } from 'vitest';
import { readHostOptions } from './host-options.ts';

// The last name only begins like a loopback address, so it must not count as one.
it.each([
  [undefined, '127.0.0.1', true],
  ['localhost', '127.0.0.1', true],
  ['::1', '::1', true],
  ['0.0.0.0', '0.0.0.0', false],
  ['::', '::', false],
  ['192.168.1.5', '192.168.1.5', false],
  ['127.0.0.1.test', '127.0.0.1.test', false],
])('knows whether others can reach a host on %s', (TIVOX_HOST, host, loopbackOnly) => {
  expect(readHostOptions([], { TIVOX_HOST })).toMatchObject({ host, loopbackOnly, port: 8484 });
});

// One foreign origin is enough to close the private network, even while the host listens on
// loopback.
it.each([
  [{}, true],
  [{ TIVOX_HOST: '0.0.0.0' }, false],
  [{ TIVOX_ORIGINS: 'https://tv.test' }, false],
])('opens the private network only to this machine’s user: %o', (environment, privateAddresses) => {
  expect(readHostOptions([], environment)).toMatchObject({ privateAddresses });
});

// "http" fails as a number, while 99999 is one and fails only at the port limit of 65535.
// "tv.test" has no scheme, so it does not parse as a URL.
it.each([
  [{ TIVOX_PORT: 'http' }, 'TIVOX_PORT is no number: http'],
  [{ TIVOX_PORT: '99999' }, 'TIVOX_PORT is no port: 99999'],
  [{ TIVOX_XTREAM_TEST_SECONDS: '-1' }, 'TIVOX_XTREAM_TEST_SECONDS is no number: -1'],
  [{ TIVOX_ORIGINS: 'tv.test' }, 'TIVOX_ORIGINS holds no origin: tv.test'],
])('refuses %o', (environment, message) => {
  expect(() => readHostOptions([], environment)).toThrow(message);
});
