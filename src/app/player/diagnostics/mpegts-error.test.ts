/*
 * Checks how errors of mpegts.js lead to an issue code and an HTTP status. The library reports a
 * type, a detail and an info value separately, and each row passes all three through
 * classifyMpegTsError and createMpegTsDiagnostic.
 */
import mpegts from 'mpegts.js';
import { expect, it } from 'vitest';
import {
  classifyMpegTsError,
  createMpegTsDiagnostic,
  MPEGTS_ERROR_DETAILS,
  MPEGTS_ERROR_TYPES,
} from './mpegts-error';
import { buildDiagnosticMetadata } from './playback-diagnostic';

it('knows the errors of the installed library', () => {
  expect([...MPEGTS_ERROR_TYPES].sort()).toEqual(Object.values(mpegts.ErrorTypes).sort());
  // The details are the keys of a map, unlike the types, so the keys are what is compared with the
  // library.
  expect([...MPEGTS_ERROR_DETAILS.keys()].sort()).toEqual(Object.values(mpegts.ErrorDetails).sort());
});

const { ErrorTypes: Types, ErrorDetails: Details } = mpegts;

// A status is expected only for an invalid status code whose info has a code field: the list [503]
// gives none, nor does the same info with a network exception. A network detail under the media
// type stays unexplained.
it.each([
  [Types.NETWORK_ERROR, Details.NETWORK_STATUS_CODE_INVALID, { code: 503 }, 'network-error', 503],
  [Types.NETWORK_ERROR, Details.NETWORK_STATUS_CODE_INVALID, [503], 'network-error', undefined],
  [Types.NETWORK_ERROR, Details.NETWORK_EXCEPTION, { code: 503 }, 'network-error', undefined],
  [Types.NETWORK_ERROR, Details.NETWORK_UNRECOVERABLE_EARLY_EOF, null, 'network-error', undefined],
  [Types.MEDIA_ERROR, Details.MEDIA_FORMAT_UNSUPPORTED, {}, 'unsupported-container', undefined],
  [Types.MEDIA_ERROR, Details.MEDIA_FORMAT_ERROR, {}, 'media-decode-error', undefined],
  [Types.MEDIA_ERROR, Details.MEDIA_CODEC_UNSUPPORTED, {}, 'unsupported-codec', undefined],
  [Types.MEDIA_ERROR, Details.MEDIA_MSE_ERROR, {}, 'media-decode-error', undefined],
  [Types.MEDIA_ERROR, Details.NETWORK_TIMEOUT, {}, 'unknown-playback-error', undefined],
  [Types.OTHER_ERROR, undefined, undefined, 'unknown-playback-error', undefined],
])('explains %s, %s with %j', (type, details, info, code, httpStatus) => {
  const metadata = buildDiagnosticMetadata({ url: 'http://tv.example/1', mimeType: 'video/mp2t' });
  const diagnostic = createMpegTsDiagnostic(classifyMpegTsError(type, details, info), metadata);
  expect(diagnostic).toMatchObject({ code, source: 'mpegts', container: 'mp2t' });
  expect(diagnostic.httpStatus).toBe(httpStatus);
});
