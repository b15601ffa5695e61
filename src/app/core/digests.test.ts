/*
 * Runs the same inputs through the browser's digests and the library's and expects equal bytes.
 * The functions look for `crypto.subtle` on each call, so a stub set after the import still sends
 * them to the library.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { pbkdf2Sha256, sha1Digest } from './digests';

/**
 * Without the padding, a byte of 10 would give `a` in place of `0a`.
 */
const hex = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

describe.each([
  ['the browser', () => undefined],
  ['the library, without crypto.subtle', () => vi.stubGlobal('crypto', { subtle: undefined })],
])('digests by %s', (_name, prepare) => {
  afterEach(() => vi.unstubAllGlobals());

  it('match the published vectors', async () => {
    prepare();
    expect(hex(await sha1Digest('abc'))).toBe('a9993e364706816aba3e25717850c26c9cd0d89d');
    expect(hex(await pbkdf2Sha256('password', new TextEncoder().encode('salt'), 4096))).toBe(
      'c5e478d59288c841aa530db6845c4c8d962893a001ce4e11a4963873aa98134a',
    );
  });
});
