/*
 * Checks which restore routes lead to a page below the program's folder, and that a last watched
 * channel is read back only when its stored form is complete.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { readLastWatchedChannel, saveLastWatchedChannel } from './last-watched-channel';
import { resolveRestoreRoute } from './restore-route';

describe('resolveRestoreRoute', () => {
  // The base file index.html lies in /app/, so routes resolve against that folder. The folder
  // itself, as './' gives it, is no page to restore. '/application' fails because the compared
  // path ends with a slash, and '%2e%2e' because URL parsing treats it like '..'. Refused routes
  // lose only their parameter; `lang` stays.
  it.each([
    ['workspace/sources?q=a%20b', 'http://tv/app/workspace/sources?q=a%20b'],
    ['/app/workspace', 'http://tv/app/workspace'],
    ['./', 'http://tv/app/?lang=de'],
    ['/application', 'http://tv/app/?lang=de'],
    ['../admin', 'http://tv/app/?lang=de'],
    ['%2e%2e/admin', 'http://tv/app/?lang=de'],
    ['//evil.example/app/workspace', 'http://tv/app/?lang=de'],
    ['http://name@tv/app/workspace', 'http://tv/app/?lang=de'],
    ['javascript:alert(1)', 'http://tv/app/?lang=de'],
    ['http://[', 'http://tv/app/?lang=de'],
    ['', 'http://tv/app/?lang=de'],
  ])('makes of %s %s', (route, expected) => {
    // Encoding keeps a route's own '?' and '%20' inside the one parameter; reading the parameter
    // decodes them once.
    const address = `http://tv/app/?lang=de&restoreRoute=${encodeURIComponent(route)}`;
    expect(resolveRestoreRoute(address, 'http://tv/app/index.html')).toBe(expected);
  });

  // Null has three causes here: no parameter, an address that can't be parsed, and a base that
  // can't be parsed.
  it.each([
    ['http://tv/?lang=de', 'http://tv/'],
    ['no address', 'http://tv/'],
    ['http://tv/?restoreRoute=workspace', 'no address'],
  ])('leaves %s alone', (address, base) => {
    expect(resolveRestoreRoute(address, base)).toBeNull();
  });
});

describe('the last watched channel', () => {
  afterEach(() => localStorage.clear());

  it('is read as it was saved', () => {
    const channel = { provider: 'stalker', sourceId: 'a', contentId: 7 } as const;
    saveLastWatchedChannel(channel);
    expect(readLastWatchedChannel()).toEqual(channel);
  });

  // In turn: an unknown provider, an empty source, a missing content id, JSON that is no object,
  // and text that is no JSON.
  it.each([
    '{"provider":"radio","sourceId":"a","contentId":7}',
    '{"provider":"stalker","sourceId":"","contentId":7}',
    '{"provider":"stalker","sourceId":"a","contentId":null}',
    '"stalker"',
    '{',
  ])('is none when %s is stored', (stored) => {
    localStorage.setItem('tivox-last-watched-channel-v1', stored);
    expect(readLastWatchedChannel()).toBeNull();
  });
});
