/*
 * Checks that the backend address set at run time is trimmed and used, and that a missing, blank
 * or non-text one gives way to `/api`.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { getBackendUrl } from './environment';

const runtime = globalThis as { __TIVOX_CONFIG__?: unknown };

describe('getBackendUrl', () => {
  afterEach(() => delete runtime.__TIVOX_CONFIG__);

  it.each([
    [undefined, '/api'],
    [{}, '/api'],
    [{ BACKEND_URL: '   ' }, '/api'],
    [{ BACKEND_URL: 7 }, '/api'],
    [{ BACKEND_URL: ' https://tv.example.org/api ' }, 'https://tv.example.org/api'],
  ])('reads %j', (config, expected) => {
    runtime.__TIVOX_CONFIG__ = config;
    expect(getBackendUrl()).toBe(expected);
  });
});
