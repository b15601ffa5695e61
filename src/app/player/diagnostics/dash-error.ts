/*
 * Sorts errors of shaka-player into a stage, a failure and an issue code, and builds playback
 * diagnostics from them. classifyDashError reads the error through fieldsOf and integerWithin, so
 * malformed or absent values end as 'unknown' instead of throwing. Stage and failure depend on
 * category and code together, because a code counts only within the category it belongs to.
 * dashDiagnosticCode then reduces that detail to an issue code, and createDashDiagnostic hands
 * both on, unless the error is recoverable.
 */
import { DASH_ERROR_CODES as CODES } from './dash-error-codes';
import { fieldsOf, integerWithin } from './event-fields';
import {
  createPlaybackDiagnostic,
  type DiagnosticMetadata,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from './playback-diagnostic';
import { drmSystemOfKeySystem } from './stream-facts';

/** The library itself gets over a recoverable error. */
export type DashDiagnosticDisposition = 'recoverable' | 'terminal';

/** At the places where the library numbers them. */
const SEVERITIES = ['unknown', 'recoverable', 'critical'] as const;
/**
 * The index is the library's category number, so the order must not change: 6 gives 'drm' and 7
 * gives 'player'.
 */
const CATEGORIES = [
  'unknown',
  'network',
  'text',
  'media',
  'manifest',
  'streaming',
  'drm',
  'player',
  'cast',
  'storage',
  'ads',
] as const;
/**
 * Indexed by the library's request type, from 0 to 2. Higher types have no stage here.
 */
const REQUEST_STAGES = ['manifest', 'segment', 'license'] as const;

export interface DashDiagnosticDetail {
  severity: (typeof SEVERITIES)[number];
  category: (typeof CATEGORIES)[number];
  /**
   * Any whole number from 1000 to 99999 is kept, even one that none of the code sets below
   * contain.
   */
  engineCode: number | 'unknown';
  disposition: DashDiagnosticDisposition;
  /**
   * Comes from the request type where a network error tells it, otherwise from category and code.
   */
  stage: (typeof REQUEST_STAGES)[number] | 'media' | 'unknown';
  failure: 'network' | 'drm' | 'media' | 'manifest' | 'unknown';
  /**
   * Left out when no answer of a server was found, so it is never present as 0.
   */
  httpStatus?: number;
}

/** An error of the library, as far as it is one. */
export interface DashErrorLike {
  severity?: unknown;
  category?: unknown;
  code?: unknown;
  data?: unknown;
}

/**
 * Members are typed unknown so that membership can be asked of a raw value, or of 'unknown',
 * without a cast.
 */
type CodeSet = ReadonlySet<unknown>;

/**
 * A network error with a code outside this set keeps the failure 'unknown'.
 */
const NETWORK_CODES: CodeSet = new Set([
  CODES.UNSUPPORTED_SCHEME,
  CODES.BAD_HTTP_STATUS,
  CODES.HTTP_ERROR,
  CODES.TIMEOUT,
  CODES.MALFORMED_DATA_URI,
  CODES.REQUEST_FILTER_ERROR,
  CODES.RESPONSE_FILTER_ERROR,
  CODES.SEGMENT_MISSING,
]);
/**
 * The media errors that are reported as 'media-decode-error'.
 */
const DECODE_CODES: CodeSet = new Set([
  CODES.MEDIA_SOURCE_OPERATION_FAILED,
  CODES.MEDIA_SOURCE_OPERATION_THREW,
  CODES.VIDEO_ERROR,
]);
/**
 * Contains the decode codes and more. All of them give the stage and failure 'media', but those
 * outside DECODE_CODES still end as 'unknown-playback-error'.
 */
const PIPELINE_CODES: CodeSet = new Set([
  ...DECODE_CODES,
  CODES.QUOTA_EXCEEDED_ERROR,
  CODES.TRANSMUXING_FAILED,
  CODES.CONTENT_TRANSFORMATION_FAILED,
  CODES.TRANSMUXING_NO_VIDEO_DATA,
  CODES.STREAMING_NOT_ALLOWED,
  CODES.BUFFER_WRITE_OUT_OF_BOUNDS,
]);
/**
 * The library files these under the manifest, yet the cause is encryption, so their stage is
 * 'manifest' and their failure 'drm'.
 */
const MANIFEST_DRM_CODES: CodeSet = new Set([
  CODES.DASH_PSSH_BAD_ENCODING,
  CODES.DASH_NO_COMMON_KEY_SYSTEM,
  CODES.DASH_MULTIPLE_KEY_IDS_NOT_SUPPORTED,
  CODES.DASH_CONFLICTING_KEY_IDS,
  CODES.INCONSISTENT_DRM_ACROSS_PERIODS,
  CODES.NO_WEB_CRYPTO_API,
  CODES.AES_128_INVALID_IV_LENGTH,
  CODES.AES_128_INVALID_KEY_LENGTH,
  CODES.DASH_CONFLICTING_AES_128,
  CODES.DASH_UNSUPPORTED_AES_128,
  CODES.DASH_MSE_ENCRYPTED_LEGACY_APPLE_MEDIA_KEYS_NOT_SUPPORTED,
]);
/**
 * Both give the failure 'media'; only the container one has an issue code of its own.
 */
const MANIFEST_MEDIA_CODES: CodeSet = new Set([
  CODES.DASH_UNSUPPORTED_CONTAINER,
  CODES.CONTENT_UNSUPPORTED_BY_BROWSER,
]);
/** Requests to a licence server that carry the server's answer in their error. */
const LICENSE_REQUEST_CODES: CodeSet = new Set([
  CODES.LICENSE_REQUEST_FAILED,
  CODES.SERVER_CERTIFICATE_REQUEST_FAILED,
]);
/**
 * Decides the stage alone. A DRM error outside this set, such as MISSING_EME_SUPPORT, has the
 * stage 'unknown' but still the failure 'drm'.
 */
const LICENSE_CODES: CodeSet = new Set([
  ...LICENSE_REQUEST_CODES,
  CODES.FAILED_TO_GENERATE_LICENSE_REQUEST,
  CODES.LICENSE_RESPONSE_REJECTED,
  CODES.NO_LICENSE_SERVER_GIVEN,
  CODES.EXPIRED,
]);

/**
 * Tests a range with both ends included, so it relies on the library numbering its parsing errors
 * between these two codes.
 */
const isParsingCode = (code: unknown): boolean =>
  integerWithin(code, CODES.BUFFER_READ_OUT_OF_BOUNDS, CODES.WEBM_CUE_TIME_ELEMENT_MISSING) !== undefined;

export function classifyDashError(
  error: DashErrorLike | null | undefined,
  disposition: DashDiagnosticDisposition,
): DashDiagnosticDetail {
  const { severity, code } = fieldsOf(error);
  // Strings, fractions and numbers out of range become 'unknown': a code of 1 is not kept.
  const engineCode = integerWithin(code, 1000, 99_999) ?? 'unknown';
  const category = categoryOf(error);
  const httpStatus = httpStatusOf(error);
  return {
    severity: SEVERITIES[integerWithin(severity, 1, 2) ?? 0],
    category,
    engineCode,
    disposition,
    stage: requestStageOf(error) ?? stageOf(category, engineCode),
    failure: failureOf(category, engineCode),
    ...(httpStatus && { httpStatus }),
  };
}

/**
 * Place 0 is the fallback. A category of 0, 11 or '1' is no whole number from 1 to 10 and so gives
 * 'unknown'.
 */
function categoryOf(error: unknown): DashDiagnosticDetail['category'] {
  return CATEGORIES[integerWithin(fieldsOf(error)['category'], 1, CATEGORIES.length - 1) ?? 0];
}

/**
 * An empty list stands in for anything else, so callers can read any place and get undefined.
 */
function dataOf(error: unknown): readonly unknown[] {
  const { data } = fieldsOf(error);
  return Array.isArray(data) ? data : [];
}

/**
 * A status exists only for BAD_HTTP_STATUS in the network category, at place 1 of its data, and
 * only from 100 to 599.
 */
function httpStatusOf(error: unknown): number | undefined {
  const { code } = fieldsOf(error);
  const isLicenseRequest = categoryOf(error) === 'drm' && LICENSE_REQUEST_CODES.has(code);
  // A failed licence request holds the network error at place 0 of its data. For a refused
  // licence, the outer DRM error is swapped for that inner one, whose place 1 holds 403.
  const request = isLicenseRequest ? dataOf(error)[0] : error;
  const isAnswer = categoryOf(request) === 'network' && fieldsOf(request)['code'] === CODES.BAD_HTTP_STATUS;
  return isAnswer ? integerWithin(dataOf(request)[1], 100, 599) : undefined;
}

/** What was asked for when a request failed. The library puts it at another place for each code. */
function requestStageOf(error: unknown): DashDiagnosticDetail['stage'] | undefined {
  if (categoryOf(error) !== 'network') return undefined;
  const data = dataOf(error);
  // Object keys are strings, which is why the code is turned into one for the lookup. A code
  // without an entry finds undefined and so no stage.
  const requestTypes: Partial<Record<string, unknown>> = {
    [CODES.BAD_HTTP_STATUS]: data[4],
    [CODES.HTTP_ERROR]: data[2],
    [CODES.TIMEOUT]: data[1],
  };
  const type = integerWithin(requestTypes[String(fieldsOf(error)['code'])], 0, REQUEST_STAGES.length - 1);
  // Compared with undefined because 0 is a valid type, the manifest; a check for truth would lose
  // it.
  return type === undefined ? undefined : REQUEST_STAGES[type];
}

/**
 * The fallback when the error names no request. It takes the checked category and code, so
 * 'unknown' matches none of the branches and comes out as 'unknown'.
 */
function stageOf(
  category: DashDiagnosticDetail['category'],
  code: DashDiagnosticDetail['engineCode'],
): DashDiagnosticDetail['stage'] {
  if (category === 'manifest' && isManifestCode(code)) return 'manifest';
  if (category === 'drm' && LICENSE_CODES.has(code)) return 'license';
  if (category === 'media' && PIPELINE_CODES.has(code)) return 'media';
  if (category === 'media' && isParsingCode(code)) return 'segment';
  // A missing segment is accepted from either category, and a network error for it carries no
  // request type that requestStageOf could use.
  const isMissing = code === CODES.SEGMENT_MISSING && (category === 'network' || category === 'media');
  return isMissing ? 'segment' : 'unknown';
}

function isManifestCode(code: unknown): boolean {
  return integerWithin(code, 4000, 4999) !== undefined;
}

function failureOf(
  category: DashDiagnosticDetail['category'],
  code: DashDiagnosticDetail['engineCode'],
): DashDiagnosticDetail['failure'] {
  if (category === 'network' && NETWORK_CODES.has(code)) return 'network';
  if (category === 'drm' && integerWithin(code, 6000, 6999)) return 'drm';
  if (category === 'media' && (isParsingCode(code) || PIPELINE_CODES.has(code))) return 'media';
  // Past this line only manifest errors with a code from 4000 to 4999 remain, so the sets below
  // need no check of the category.
  if (category !== 'manifest' || !isManifestCode(code)) return 'unknown';
  if (MANIFEST_DRM_CODES.has(code)) return 'drm';
  if (MANIFEST_MEDIA_CODES.has(code)) return 'media';
  // Restrictions that cannot be met do not tell what caused them, so the stage stays 'manifest'
  // while the failure is 'unknown'.
  return code === CODES.RESTRICTIONS_CANNOT_BE_MET ? 'unknown' : 'manifest';
}

/**
 * The failure is asked first, so a manifest error about encryption, such as
 * DASH_NO_COMMON_KEY_SYSTEM, becomes 'drm-or-encryption' before its category matters.
 */
export function dashDiagnosticCode(detail: DashDiagnosticDetail): PlaybackIssueCode {
  const { category, engineCode, failure } = detail;
  if (failure === 'network') return 'network-error';
  if (failure === 'drm') return 'drm-or-encryption';
  if (category === 'manifest' && engineCode === CODES.DASH_UNSUPPORTED_CONTAINER)
    return 'unsupported-container';
  return category === 'media' && DECODE_CODES.has(engineCode)
    ? 'media-decode-error'
    : 'unknown-playback-error';
}

/** Null for errors that the library gets over. Without an error the library itself did not start. */
export function createDashDiagnostic(
  error: DashErrorLike | null | undefined,
  metadata: DiagnosticMetadata,
  disposition: DashDiagnosticDisposition,
): PlaybackDiagnostic | null {
  // The caller's disposition decides here; the error's own severity is only recorded in the
  // detail.
  if (disposition === 'recoverable') return null;
  const detail = classifyDashError(error, disposition);
  return createPlaybackDiagnostic({
    code: dashDiagnosticCode(detail),
    source: 'shaka',
    metadata,
    httpStatus: detail.httpStatus,
    shaka: detail,
  });
}

/** The stream's licence cannot be had here, so it is not even tried. */
export function createUnsupportedDrmDiagnostic(
  licenseType: string,
  metadata: DiagnosticMetadata,
): PlaybackDiagnostic {
  // A name that maps to no known system leaves the metadata as it is. Otherwise a copy gets the
  // system, so the caller's object does not change.
  const system = drmSystemOfKeySystem(licenseType);
  return createPlaybackDiagnostic({
    code: 'drm-or-encryption',
    source: 'shaka',
    metadata: system ? { ...metadata, drmSystems: [system] } : metadata,
    details: 'Unsupported DRM license configuration',
    runtimeSupport: 'drm-configuration-unsupported',
  });
}

/** The library cannot run in this browser. */
export function createDashUnsupportedDiagnostic(metadata: DiagnosticMetadata): PlaybackDiagnostic {
  // There is no error to explain, so null is classified: the detail is 'unknown' throughout, with
  // the disposition 'terminal'.
  return createPlaybackDiagnostic({
    code: 'unknown-playback-error',
    source: 'shaka',
    metadata,
    runtimeSupport: 'dash-browser-unsupported',
    shaka: classifyDashError(null, 'terminal'),
  });
}

/** Null for errors that are not the library's. */
export function asDashErrorLike(value: unknown): DashErrorLike | null {
  // One numeric field of the three is enough. An ordinary Error has none and gives null; a match
  // is returned as the same object, not a copy.
  const { severity, category, code } = fieldsOf(value);
  return [severity, category, code].some((field) => typeof field === 'number') ? fieldsOf(value) : null;
}

/** Undefined: to be ignored. */
export function dashDispositionOfSeverity(severity: unknown): DashDiagnosticDisposition | undefined {
  // The numbers are places in SEVERITIES: 1 is recoverable and 2 is critical.
  if (severity === 1) return 'recoverable';
  return severity === 2 ? 'terminal' : undefined;
}

/** A newer stream took the place of the one that was loading. */
export function isDashLoadInterrupted({ severity, category, code }: DashErrorLike): boolean {
  // Category 7 is 'player' in CATEGORIES. All three fields must match, so the same code at another
  // severity is not taken for an interruption.
  return severity === 2 && category === 7 && code === CODES.LOAD_INTERRUPTED;
}
