import { expect, it } from 'vitest';
import { createDeclaredCodecDiagnostic, createNativeMediaDiagnostic } from './media-element-error';
import { buildDiagnosticMetadata } from './playback-diagnostic';

it.each([
  [{ code: 2, message: 'Mixed Content: refused' }, 'film.mp4', 'browser-access-error'],
  [{ code: 2, message: 'Connection lost' }, 'film.mp4', 'network-error'],
  [{ code: 3 }, 'film.mp4', 'media-decode-error'],
  [{ code: 4, message: '' }, 'film.mkv', 'unsupported-container'],
  [{ code: 4 }, 'film.mp4', 'unknown-playback-error'],
  [{ code: 4, status: 404 }, 'film.mkv', 'network-error'],
  [undefined, 'film.mp4', 'unknown-playback-error'],
])('explains %j of %s', (error, url, code) => {
  const diagnostic = createNativeMediaDiagnostic(error, buildDiagnosticMetadata({ url }));
  expect(diagnostic).toMatchObject({ code, source: 'native' });
});

it('keeps only short names as the type of an error', () => {
  const typeOf = (errorType: unknown): unknown =>
    createNativeMediaDiagnostic({ metadata: { errorType } }, buildDiagnosticMetadata({ url: '' }))
      .nativeErrorType;
  expect(['media.aborted', 'http://u:p@tv.example', 7].map(typeOf)).toEqual([
    'media.aborted',
    undefined,
    undefined,
  ]);
});

it('names the codecs that the browser refuses beforehand, and only then', () => {
  const metadata = buildDiagnosticMetadata({
    url: 'http://tv.example/1.m3u8',
    audioCodecs: ['ec-3', ' ec-3 ', ''],
    videoCodecs: ['hvc1.1.6.L93.90'],
  });
  expect(createDeclaredCodecDiagnostic(metadata, () => false)).toMatchObject({
    code: 'unsupported-codec',
    source: 'source',
    details: 'video/mp4; codecs="hvc1.1.6.L93.90,ec-3"',
  });
  expect(createDeclaredCodecDiagnostic(metadata, () => undefined)).toBeNull();
  expect(createDeclaredCodecDiagnostic(buildDiagnosticMetadata({ url: '' }), () => false)).toBeNull();
});
