/*
 * Checks which issue code an error of a media element leads to, given its code, message and status
 * and the file's extension, and which error types are kept.
 */
import { expect, it } from 'vitest';
import { createNativeMediaDiagnostic } from './media-element-error';
import { buildDiagnosticMetadata } from './playback-diagnostic';

// The first two rows share code 2 and differ only in their message. The row with status 404 shows
// that a refusal outranks the unsupported container.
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
  // The address is dropped for its slashes and its @, the number because it is no string.
  expect(['media.aborted', 'http://u:p@tv.example', 7].map(typeOf)).toEqual([
    'media.aborted',
    undefined,
    undefined,
  ]);
});
