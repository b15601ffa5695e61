/*
 * Checks how errors of shaka-player become a stage, a failure, an issue code and an HTTP status.
 * Error numbers and request types are taken from the installed library's own enums, so a
 * renumbering there fails here first. The table sends plain objects through classifyDashError and
 * then dashDiagnosticCode. The cases after it cover recognising the library's errors, silence
 * about recoverable ones and diagnostics for protection that is not supported.
 */
import shaka from 'shaka-player/dist/shaka-player.dash';
import { expect, it } from 'vitest';
import {
  asDashErrorLike,
  classifyDashError,
  createDashDiagnostic,
  createUnsupportedDrmDiagnostic,
  dashDiagnosticCode,
  isDashLoadInterrupted,
} from './dash-error';
import { DASH_ERROR_CODES } from './dash-error-codes';
import { buildDiagnosticMetadata } from './playback-diagnostic';

const { Category, Code, Severity } = shaka.util.Error;
const metadata = buildDiagnosticMetadata({ url: 'http://tv.example/film.mpd' });

it('knows the errors of the installed library', () => {
  // The library may know more codes than the list does; what must hold is that each listed name
  // has the same number in both.
  expect(Code).toMatchObject(DASH_ERROR_CODES);
});

const { NETWORK, MANIFEST, MEDIA, DRM, STREAMING } = Category;
/**
 * Both enums have a MANIFEST, so the request type takes another name here.
 */
const { MANIFEST: MANIFEST_REQUEST, SEGMENT, LICENSE } = shaka.net.NetworkingEngine.RequestType;
/**
 * The classifier reads two places of this data: the status at 1 and the request type at 4. The
 * rest only keeps them in position.
 */
const refused = (status: number, request: number): object => ({
  category: NETWORK,
  code: Code.BAD_HTTP_STATUS,
  data: ['http://tv.example/1', status, '', {}, request],
});

// A row holds the error, then the expected stage, failure, issue code and status. In the licence
// row the refused request is wrapped in the outer error's data, so its 403 has to be found one
// level down.
it.each([
  [refused(404, SEGMENT), 'segment', 'network', 'network-error', 404],
  [refused(410, MANIFEST_REQUEST), 'manifest', 'network', 'network-error', 410],
  [
    { category: NETWORK, code: Code.HTTP_ERROR, data: ['', {}, LICENSE] },
    'license',
    'network',
    'network-error',
    undefined,
  ],
  [
    { category: NETWORK, code: Code.TIMEOUT, data: ['', SEGMENT] },
    'segment',
    'network',
    'network-error',
    undefined,
  ],
  [{ category: NETWORK, code: Code.SEGMENT_MISSING }, 'segment', 'network', 'network-error', undefined],
  [
    { category: DRM, code: Code.LICENSE_REQUEST_FAILED, data: [refused(403, LICENSE)] },
    'license',
    'drm',
    'drm-or-encryption',
    403,
  ],
  [{ category: DRM, code: Code.MISSING_EME_SUPPORT }, 'unknown', 'drm', 'drm-or-encryption', undefined],
  [
    { category: MANIFEST, code: Code.DASH_NO_COMMON_KEY_SYSTEM },
    'manifest',
    'drm',
    'drm-or-encryption',
    undefined,
  ],
  [
    { category: MANIFEST, code: Code.DASH_UNSUPPORTED_CONTAINER },
    'manifest',
    'media',
    'unsupported-container',
    undefined,
  ],
  [
    { category: MANIFEST, code: Code.DASH_INVALID_XML },
    'manifest',
    'manifest',
    'unknown-playback-error',
    undefined,
  ],
  [
    { category: MANIFEST, code: Code.RESTRICTIONS_CANNOT_BE_MET },
    'manifest',
    'unknown',
    'unknown-playback-error',
    undefined,
  ],
  [{ category: MEDIA, code: Code.VIDEO_ERROR }, 'media', 'media', 'media-decode-error', undefined],
  [{ category: MEDIA, code: Code.EBML_OVERFLOW }, 'segment', 'media', 'unknown-playback-error', undefined],
  [{ category: STREAMING, code: 1 }, 'unknown', 'unknown', 'unknown-playback-error', undefined],
  [null, 'unknown', 'unknown', 'unknown-playback-error', undefined],
])('explains %j', (error, stage, failure, code, httpStatus) => {
  const detail = classifyDashError(error, 'terminal');
  expect(detail).toMatchObject({ stage, failure });
  // The status key is left out when there is none; reading it gives undefined, which the rows can
  // state.
  expect([dashDiagnosticCode(detail), detail.httpStatus]).toEqual([code, httpStatus]);
});

it('tells its errors from others, and those that end playback from the rest', () => {
  const interrupted = new shaka.util.Error(Severity.CRITICAL, Category.PLAYER, Code.LOAD_INTERRUPTED);
  expect(isDashLoadInterrupted(interrupted)).toBe(true);
  expect(asDashErrorLike(interrupted)).toBe(interrupted);
  expect(asDashErrorLike(new Error('No'))).toBeNull();
  // The error is critical, yet the result is null: the disposition passed in decides, not the
  // severity.
  expect(createDashDiagnostic(interrupted, metadata, 'recoverable')).toBeNull();
});

it('names the protection that cannot be had here', () => {
  expect(createUnsupportedDrmDiagnostic('com.widevine.alpha', metadata)).toMatchObject({
    code: 'drm-or-encryption',
    drmSystems: ['widevine'],
  });
  expect(createUnsupportedDrmDiagnostic('secret', metadata)).not.toHaveProperty('drmSystems');
});
