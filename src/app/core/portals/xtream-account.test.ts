import { describe, expect, it } from 'vitest';
import { normalizeXtreamServerUrl, xtreamAccountStatus, xtreamHttpFallbackUrl } from './xtream-account';

describe('server address', () => {
  it.each([
    [' HTTP://TV.Example.com:80/ ', 'http://tv.example.com'],
    ['http://tv.example.com:8080/get.php?username=u&password=p#x', 'http://tv.example.com:8080'],
    ['https://example.com/iptv//Player_API.php/', 'https://example.com/iptv'],
  ])('normalises %s', (url, expected) => expect(normalizeXtreamServerUrl(url)).toBe(expected));

  it.each([
    ['  ', 'Xtream URL is required'],
    ['ftp://example.com', 'Only http and https Xtream URLs are supported'],
    ['http://u:p@example.com', 'URL credentials are not supported'],
    ['tv.example.com', /URL/],
  ])('refuses "%s"', (url, message) => expect(() => normalizeXtreamServerUrl(url)).toThrow(message));

  it.each([
    ['https://example.com:8443/tv/', 'http://example.com:8443/tv'],
    ['http://example.com', null],
  ])('falls back from %s to %s', (url, expected) => expect(xtreamHttpFallbackUrl(url)).toBe(expected));
});

describe('xtreamAccountStatus', () => {
  const now = 1_800_000_000_000;

  it.each([
    [{ user_info: { auth: 1, status: 'Active', exp_date: '1900000000' } }, 'active'],
    [{ user_info: { auth: 1, status: 'Active', exp_date: null } }, 'active'],
    [{ user_info: { auth: '1', status: '' } }, 'active'],
    [{ user_info: { auth: 1, status: 'Active', exp_date: '1700000000' } }, 'expired'],
    [{ user_info: { auth: 1, status: 'Expired' } }, 'expired'],
    [{ user_info: { auth: '0', status: 'Active' } }, 'inactive'],
    [{ user_info: { auth: 1, status: 'Banned' } }, 'inactive'],
    [{ user_info: {} }, 'unavailable'],
    [{ user_info: [] }, 'unavailable'],
    ['<html>', 'unavailable'],
    [null, 'unavailable'],
  ])('%j is %s', (answer, expected) => expect(xtreamAccountStatus(answer, now)).toBe(expected));
});
