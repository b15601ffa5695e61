/*
 * Checks that errors of the video.js player get the right stage and issue code, with names taken
 * from the installed framework. The address in each row matters too, because its file extension
 * decides whether the container is to blame.
 */
import videojs from 'video.js';
import { expect, it } from 'vitest';
import { createFrameworkStreamingDiagnostic, FRAMEWORK_ERROR_TYPES } from './framework-streaming-error';
import { buildDiagnosticMetadata } from './playback-diagnostic';

const { Error: Errors } = videojs as unknown as { Error: Record<string, string> };

it('knows the errors of the installed framework', () => {
  // Order does not matter, hence the sorting, but a name added or dropped on either side fails.
  expect([...FRAMEWORK_ERROR_TYPES].sort()).toEqual(Object.values(Errors).sort());
});

// The last rows hold odd input: code 9, status 200 and metadata that is a string are each ignored,
// as is a missing error.
it.each([
  [{ code: 4, status: 403 }, 'film.m3u8', 'unknown', 'network-error'],
  [{ code: 2 }, 'film.m3u8', 'unknown', 'network-error'],
  [
    { code: 4, metadata: { errorType: Errors['NetworkRequestTimeout'] } },
    'film.m3u8',
    'unknown',
    'network-error',
  ],
  [
    { code: 3, metadata: { errorType: Errors['StreamingFailedToDecryptSegment'] } },
    'film.m3u8',
    'segment',
    'drm-or-encryption',
  ],
  [{ code: 5 }, 'film.m3u8', 'unknown', 'drm-or-encryption'],
  [{ code: 4 }, 'film.mkv', 'unknown', 'unsupported-container'],
  [
    { code: 4, metadata: { errorType: Errors['StreamingHlsPlaylistParserError'] } },
    'film.m3u8',
    'playlist',
    'unknown-playback-error',
  ],
  [{ code: 9, status: 200, metadata: 'odd' }, 'film.mkv', 'unknown', 'unknown-playback-error'],
  [null, 'film.mkv', 'unknown', 'unknown-playback-error'],
])('explains %j of %s', (error, url, stage, code) => {
  const diagnostic = createFrameworkStreamingDiagnostic(error, buildDiagnosticMetadata({ url }));
  expect(diagnostic).toMatchObject({ code, source: 'vhs', vhs: { stage, disposition: 'terminal' } });
});
