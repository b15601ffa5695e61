/*
 * Checks how the error events of hls.js are classified and which issue code they lead to. Types
 * and details come from the installed library, and each row runs classifyHlsError and
 * createHlsDiagnostic one after the other. The last case covers recoverable errors and events of
 * unexpected shape.
 */
import Hls, { type ErrorData } from 'hls.js';
import { expect, it } from 'vitest';
import { classifyHlsError, createHlsDiagnostic, HLS_ERROR_DETAILS, HLS_ERROR_TYPES } from './hls-error';
import { buildDiagnosticMetadata } from './playback-diagnostic';

it('knows the errors of the installed library', () => {
  // Compared in full, apart from order: a name that the library adds or removes fails here and
  // calls for an update of the sets.
  expect([...HLS_ERROR_TYPES].sort()).toEqual(Object.values(Hls.ErrorTypes).sort());
  expect([...HLS_ERROR_DETAILS].sort()).toEqual(Object.values(Hls.ErrorDetails).sort());
});

const { ErrorTypes: Types, ErrorDetails: Details } = Hls;

// The columns are type, detail, answer, stage, failure and issue code. The subtitle row shows that
// an answer of 200 is no 'http' failure, and the row for incompatible manifest codecs that the
// codec outranks the network type.
it.each([
  [Types.NETWORK_ERROR, Details.MANIFEST_LOAD_ERROR, 404, 'manifest', 'http', 'network-error'],
  [Types.NETWORK_ERROR, Details.LEVEL_LOAD_TIMEOUT, 0, 'level', 'timeout', 'network-error'],
  [Types.NETWORK_ERROR, Details.SUBTITLE_LOAD_ERROR, 200, 'level', 'network', 'network-error'],
  [Types.NETWORK_ERROR, Details.KEY_LOAD_ERROR, 403, 'key', 'http', 'network-error'],
  [Types.NETWORK_ERROR, Details.ASSET_LIST_LOAD_TIMEOUT, 0, 'unknown', 'timeout', 'network-error'],
  [Types.MEDIA_ERROR, Details.FRAG_DECRYPT_ERROR, 0, 'segment', 'unknown', 'drm-or-encryption'],
  [Types.MEDIA_ERROR, Details.FRAG_PARSING_ERROR, 0, 'segment', 'unknown', 'media-decode-error'],
  [Types.MEDIA_ERROR, Details.BUFFER_INCOMPATIBLE_CODECS_ERROR, 0, 'media', 'unknown', 'unsupported-codec'],
  [
    Types.NETWORK_ERROR,
    Details.MANIFEST_INCOMPATIBLE_CODECS_ERROR,
    0,
    'manifest',
    'network',
    'unsupported-codec',
  ],
  [Types.KEY_SYSTEM_ERROR, Details.KEY_SYSTEM_NO_ACCESS, 0, 'key', 'unknown', 'drm-or-encryption'],
  [Types.MUX_ERROR, Details.REMUX_ALLOC_ERROR, 0, 'media', 'unknown', 'media-decode-error'],
  [Types.OTHER_ERROR, Details.INTERNAL_EXCEPTION, 0, 'unknown', 'unknown', 'unknown-playback-error'],
])('explains %s, %s with answer %d', (type, details, code, stage, failure, issue) => {
  const event = { type, details, fatal: true, response: { url: '', code } } as ErrorData;
  const diagnostic = createHlsDiagnostic(
    classifyHlsError(event),
    buildDiagnosticMetadata({ url: 'http://tv.example/1.m3u8' }),
  );
  expect(diagnostic).toMatchObject({ code: issue, source: 'hls', hls: { stage, failure } });
  // An answer of 0 means that none came. It lies below 100, so the classifier drops it and
  // undefined is expected.
  expect(diagnostic?.httpStatus).toBe(code || undefined);
});

it('says nothing about what the library gets over, and takes anything for an event', () => {
  const metadata = buildDiagnosticMetadata({ url: '' });
  const event = { type: Types.NETWORK_ERROR, details: Details.FRAG_LOAD_ERROR, fatal: false };
  expect(createHlsDiagnostic(classifyHlsError(event), metadata)).toBeNull();
  // Only a literal true is fatal, so 'yes' counts as recoverable, and 600 lies just above the
  // statuses that are kept.
  for (const odd of [null, 'fatal', { type: {}, details: [], fatal: 'yes', response: { code: 600 } }]) {
    expect(classifyHlsError(odd)).toEqual({
      engineType: 'unknown',
      engineDetails: 'unknown',
      disposition: 'recoverable',
      stage: 'unknown',
      failure: 'unknown',
    });
  }
});
