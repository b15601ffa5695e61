import { describe, expect, it, vi } from 'vitest';
import { redactForLog } from './redaction.ts';

describe('redactForLog with texts', () => {
  it.each([
    ['https://bob:p@ss:word@host.tv:8080/a', 'https://[Redacted]@host.tv:8080/a'],
    [
      'GET http://h:80/live/bob/secret/1.m3u8 failed',
      'GET http://h:80/live/[Redacted]/[Redacted]/1.m3u8 failed',
    ],
    ['http://h/bob/secret/123.ts', 'http://h/[Redacted]/[Redacted]/123.ts'],
    [
      'http://h/get.php?username=bob&password=secret&type=m3u_plus',
      'http://h/get.php?username=[Redacted]&password=[Redacted]&type=m3u_plus',
    ],
    [
      '/x?url=http%3A%2F%2Fh%2Fget.php%3Fusername%3Dbob%26password%3Dsecret%26type%3Dm3u&page=2',
      '/x?url=http%3A%2F%2Fh%2Fget.php%3Fusername%3D[Redacted]%26password%3D[Redacted]%26type%3Dm3u&page=2',
    ],
    [
      '/x?url=http%3A%2F%2Fbob%3Asecret%40h%2Fmovie%2Fbob%2Fsecret%2F1.ts',
      '/x?url=http%3A%2F%2F[Redacted]%40h%2Fmovie%2F[Redacted]%2F[Redacted]%2F1.ts',
    ],
    [
      String.raw`{"user_info":{"password":"se\"cret","username":1234,"status":"Active"}}`,
      '{"user_info":{"password":"[Redacted]","username":"[Redacted]","status":"Active"}}',
    ],
    [
      String.raw`{"body":"{\"stalkerDeviceId1\":\"secret\"}","url":"http:\/\/h\/series\/bob\/secret\/1.mkv"}`,
      String.raw`{"body":"{\"stalkerDeviceId1\":\"[Redacted]\"}","url":"http:\/\/h\/series\/[Redacted]\/[Redacted]\/1.mkv"}`,
    ],
    ["{ password: 'secret', page: 1 }", "{ password: '[Redacted]', page: 1 }"],
    ['Cookie: mac=1; stb_lang=en\r\nAccept: */*', 'Cookie: [Redacted]\r\nAccept: */*'],
    ['sent Bearer 0123456789abcdef to it', 'sent Bearer [Redacted] to it'],
    ['play_token=abc;x', 'play_token=[Redacted];x'],
    ['is eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxIn0.abc-_x', 'is [Redacted]'],
    ['box 00:1A:79:AA:BB:CC or 00-1a-79-aa-bb-cc', 'box [Redacted] or [Redacted]'],
  ])('masks %s', (text, expected) => {
    expect(redactForLog(text)).toBe(expected);
    expect(redactForLog(expected)).toBe(expected);
  });

  it.each([
    'Invalid token in line 3: unexpected end',
    'See https://example.com, or write to y@example.org',
    'https://api.themoviedb.org/3/tv/550?language=de',
    'GET http://host/images/a.png: 404 (Not Found)',
    'compass=3, 12:30:45, Basic plan',
    '/workspace/xtreams/4f2c/live/12/345',
  ])('leaves %s', (text) => {
    expect(redactForLog(text)).toBe(text);
  });

  it('shows no half of a login where it cuts a long text', () => {
    const login = 'http://host/live/bob/secret/1.ts ';
    for (let shift = 0; shift < login.length; shift++) {
      const shown = redactForLog('.'.repeat(shift) + ' ' + login.repeat(1000));
      expect(shown).not.toMatch(/bob|secret/);
      expect(shown.length).toBeLessThan(20_000);
    }
  });
});

describe('redactForLog with other values', () => {
  it('masks members with telling names and leaves the original alone', () => {
    const playlist = {
      title: 'Home',
      password: 'secret',
      username: '',
      auth: true,
      stalkerSignature2: 'secret',
      headers: new Map([['X-Api-Key', 'secret']]),
      favorites: [{ cmd: 'http://h/live/bob/secret/1.ts' }],
      'http://bob:secret@h/': 1,
      url: new URL('http://bob:secret@h/'),
    };
    const before = structuredClone({ ...playlist, url: undefined });
    expect(redactForLog(playlist)).toEqual({
      title: 'Home',
      password: '[Redacted]',
      username: '',
      auth: true,
      stalkerSignature2: '[Redacted]',
      headers: new Map([['X-Api-Key', '[Redacted]']]),
      favorites: [{ cmd: 'http://h/live/[Redacted]/[Redacted]/1.ts' }],
      'http://[Redacted]@h/': 1,
      url: 'http://[Redacted]@h/',
    });
    expect({ ...playlist, url: undefined }).toEqual(before);
  });

  it('keeps errors as errors, with their causes', () => {
    const cause = new TypeError('password=secret');
    const copy = redactForLog(
      Object.assign(new Error('at http://bob:secret@h/', { cause }), { status: 403 }),
    );
    expect(copy).toBeInstanceOf(Error);
    expect(copy).toMatchObject({
      message: 'at http://[Redacted]@h/',
      status: 403,
      cause: { name: 'TypeError', message: 'password=[Redacted]' },
    });
    expect((copy as Error).stack).not.toContain('secret');
  });

  it('survives cycles, getters that throw and revoked proxies', () => {
    const { proxy, revoke } = Proxy.revocable({}, {});
    revoke();
    const value: Record<string, unknown> = {
      proxy,
      get broken() {
        throw new Error('no');
      },
    };
    value['self'] = { again: value };
    expect(redactForLog(value)).toEqual({
      proxy: '[Unreadable]',
      broken: '[Unreadable]',
      self: { again: '[Circular]' },
    });
  });

  it('reads only the beginning of whole catalogues', () => {
    const url = vi.fn(() => 'http://h/live/a/b/1.ts');
    const channel = Object.defineProperty({}, 'url', { get: url, enumerable: true });
    const catalogue = Array.from({ length: 100_000 }, () => channel);
    expect(redactForLog(catalogue)).toHaveLength(101);
    expect(url).toHaveBeenCalledTimes(100);
    redactForLog(Array.from({ length: 100 }, () => catalogue));
    expect(url.mock.calls.length).toBeLessThan(5000);
  });
});
