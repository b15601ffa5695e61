/*
 * Pins how an Xtream address is brought to its one form, which addresses are refused, and when
 * there is a plain http fallback.
 */
import { describe, expect, it } from 'vitest';
import { normalizeXtreamServerUrl, xtreamHttpFallbackUrl } from './xtream-account';

describe('server address', () => {
  // The URL parser lowercases scheme and host and drops port 80, the default of http, while 8080
  // stays.
  it.each([
    [' HTTP://TV.Example.com:80/ ', 'http://tv.example.com'],
    ['http://tv.example.com:8080/get.php?username=u&password=p#x', 'http://tv.example.com:8080'],
    ['https://example.com/iptv//Player_API.php/', 'https://example.com/iptv'],
  ])('normalises %s', (url, expected) => expect(normalizeXtreamServerUrl(url)).toBe(expected));

  // The last row matches loosely because that error comes from the URL constructor, which words it
  // itself.
  it.each([
    ['  ', 'Xtream URL is required'],
    ['ftp://example.com', 'Only http and https Xtream URLs are supported'],
    ['http://u:p@example.com', 'URL credentials are not supported'],
    ['tv.example.com', /URL/],
  ])('refuses "%s"', (url, message) => expect(() => normalizeXtreamServerUrl(url)).toThrow(message));

  // An explicit port such as 8443 survives the change of scheme.
  it.each([
    ['https://example.com:8443/tv/', 'http://example.com:8443/tv'],
    ['http://example.com', null],
  ])('falls back from %s to %s', (url, expected) => expect(xtreamHttpFallbackUrl(url)).toBe(expected));
});
