import { expect, it } from 'vitest';
import {
  buildStalkerBoxHeaders,
  buildStalkerCookieValue,
  MAG250_USER_AGENT,
  normalizeStalkerIdentity,
} from './stalker-box.ts';

const portal = { portalUrl: 'http://Portal.TV:80/c/', macAddress: '00:1A:79:AA:BB:CC' };

it('shows a box with all it has', () => {
  const headers = buildStalkerBoxHeaders({
    ...portal,
    serialNumber: ' 0A1-B2X ',
    userAgent: ' Own ',
    token: 'T',
  });
  expect(Object.entries(headers)).toEqual([
    [
      'Cookie',
      'mac=00:1A:79:AA:BB:CC; stb_lang=en_US@rg=dezzzz; timezone=Europe/Berlin; ' +
        `__cfduid=${buildStalkerCookieValue('0A1-B2X')}`,
    ],
    ['User-Agent', 'Own'],
    ['X-User-Agent', MAG250_USER_AGENT],
    ['SN', '0A1-B2X'],
    ['Authorization', 'Bearer T'],
    ['Origin', 'http://portal.tv'],
    ['Referer', 'http://portal.tv'],
  ]);
});

it('leaves out what a box lacks, also a serial number that is only a placeholder', () => {
  const headers = buildStalkerBoxHeaders({
    ...portal,
    portalUrl: 'portal.tv:80',
    serialNumber: '7c2e90f13a5b8',
    token: ' ',
  });
  expect(headers).toEqual({
    Cookie: 'mac=00:1A:79:AA:BB:CC; stb_lang=en_US@rg=dezzzz; timezone=Europe/Berlin',
    'User-Agent': MAG250_USER_AGENT,
    'X-User-Agent': MAG250_USER_AGENT,
  });
  expect(
    normalizeStalkerIdentity({ serialNumber: '7C2E90F13A5B8', deviceId1: ' ID ', signature1: ' ' }),
  ).toEqual({
    deviceId1: 'ID',
  });
});

it.each(['', 'XYZ', '0123456789ABC', 'f'.repeat(50)])(
  'makes a cookie of 32 digits from the serial %j',
  (serial) => {
    expect(buildStalkerCookieValue(serial)).toMatch(/^[\da-f]{32}$/);
  },
);
