/*
 * Classifies the error events of hls.js and turns the fatal ones into playback diagnostics.
 * classifyHlsError replaces names it does not know with 'unknown', then derives the stage and
 * failure from the remaining name and the HTTP status. createHlsDiagnostic takes that detail, not
 * the event, so classification has to come first. The choice of issue code relies on the order of
 * its checks, because one error can match several.
 */
import { fieldsOf, integerWithin } from './event-fields';
import {
  createPlaybackDiagnostic,
  type DiagnosticMetadata,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from './playback-diagnostic';

type HlsStage = 'manifest' | 'level' | 'segment' | 'key' | 'media' | 'unknown';

export interface HlsDiagnosticDetail {
  /** One of the library's own names, or `unknown`; as the next field. */
  engineType: string;
  engineDetails: string;
  /** The library itself gets over a recoverable error. */
  disposition: 'fatal' | 'recoverable';
  /**
   * The stage 'level' also covers the playlists of audio and subtitle tracks.
   */
  stage: HlsStage;
  failure: 'timeout' | 'http' | 'network' | 'unknown';
  /**
   * Any answer from 100 to 599 is kept, a successful one too; failureOf decides whether it was a
   * refusal.
   */
  httpStatus?: number;
}

/**
 * Typed unknown so that a raw field of any kind can be looked up without a cast.
 */
export const HLS_ERROR_TYPES: ReadonlySet<unknown> = new Set([
  'networkError',
  'mediaError',
  'keySystemError',
  'muxError',
  'otherError',
]);

export const HLS_ERROR_DETAILS: ReadonlySet<unknown> = new Set([
  'keySystemNoKeys',
  'keySystemNoAccess',
  'keySystemNoSession',
  'keySystemNoConfiguredLicense',
  'keySystemLicenseRequestFailed',
  'keySystemServerCertificateRequestFailed',
  'keySystemServerCertificateUpdateFailed',
  'keySystemSessionUpdateFailed',
  'keySystemStatusOutputRestricted',
  'keySystemStatusInternalError',
  'keySystemDestroyMediaKeysError',
  'keySystemDestroyCloseSessionError',
  'keySystemDestroyRemoveSessionError',
  'manifestLoadError',
  'manifestLoadTimeOut',
  'manifestParsingError',
  'manifestIncompatibleCodecsError',
  'levelEmptyError',
  'playlistUnchangedError',
  'levelLoadError',
  'levelLoadTimeOut',
  'levelParsingError',
  'levelSwitchError',
  'audioTrackLoadError',
  'audioTrackLoadTimeOut',
  'subtitleTrackLoadError',
  'subtitleTrackLoadTimeOut',
  'fragLoadError',
  'fragLoadTimeOut',
  'fragDecryptError',
  'fragParsingError',
  'fragGap',
  'remuxAllocError',
  'keyLoadError',
  'keyLoadTimeOut',
  'bufferAddCodecError',
  'bufferIncompatibleCodecsError',
  'bufferAppendError',
  'bufferAppendingError',
  'bufferAppendNoProgress',
  'bufferStalledError',
  'bufferFullError',
  'bufferSeekOverHole',
  'bufferNudgeOnStall',
  'assetListLoadError',
  'assetListLoadTimeout',
  'assetListParsingError',
  'interstitialAssetItemError',
  'internalException',
  'aborted',
  'attachMediaError',
  'mediaSourceRequiresReset',
  'unknown',
]);

// The library names its errors in a regular way, so that the name tells what the error is about.
const STAGES: readonly [RegExp, HlsStage][] = [
  [/^manifest/, 'manifest'],
  [/^(?:level|audioTrack|subtitleTrack)/, 'level'],
  [/^frag/, 'segment'],
  [/^key/, 'key'],
  [/^(?:remux|buffer|attachMedia)/, 'media'],
];
/**
 * Case is ignored because the library writes both 'levelLoadTimeOut' and 'assetListLoadTimeout'.
 */
const TIMEOUT = /timeout$/i;
const LOAD_ERROR = /LoadError$/;
/**
 * The optional s covers both 'bufferAddCodecError' and 'bufferIncompatibleCodecsError'.
 */
const CODEC_ERROR = /Codecs?Error$/;
/**
 * Leaves out 'keyLoadError' and 'keyLoadTimeOut': there the key's request failed, which is a
 * matter of the network.
 */
const DRM_ERROR = /^(?:keySystem|fragDecrypt)/;

/** Takes the data of the library's error event. */
export function classifyHlsError(event: unknown): HlsDiagnosticDetail {
  const { type, details, fatal, response } = fieldsOf(event);
  const engineType = HLS_ERROR_TYPES.has(type) ? String(type) : 'unknown';
  // The stage and failure are worked out from this checked name, so an unlisted detail gets the
  // stage 'unknown' even if its prefix would fit.
  const engineDetails = HLS_ERROR_DETAILS.has(details) ? String(details) : 'unknown';
  const httpStatus = integerWithin(fieldsOf(response)['code'], 100, 599);
  return {
    engineType,
    engineDetails,
    disposition: fatal === true ? 'fatal' : 'recoverable',
    stage: STAGES.find(([name]) => name.test(engineDetails))?.[1] ?? 'unknown',
    failure: failureOf(engineType, engineDetails, httpStatus),
    ...(httpStatus && { httpStatus }),
  };
}

/**
 * Without a status the default of 0 keeps the comparison below plain and false.
 */
function failureOf(type: string, details: string, httpStatus = 0): HlsDiagnosticDetail['failure'] {
  // A timeout is tested before the status, so it stays one whatever answer the event carries.
  if (TIMEOUT.test(details)) return 'timeout';
  if (httpStatus >= 400) return 'http';
  // A load error counts as a network failure by its name too, even if the event has another type.
  return type === 'networkError' || LOAD_ERROR.test(details) ? 'network' : 'unknown';
}

function hlsDiagnosticCode(detail: HlsDiagnosticDetail): PlaybackIssueCode {
  const { engineType, engineDetails, failure } = detail;
  // Must precede the network check: 'manifestIncompatibleCodecsError' arrives as a network error,
  // with the failure 'network', and would otherwise be reported as 'network-error'.
  if (CODEC_ERROR.test(engineDetails)) return 'unsupported-codec';
  if (engineType === 'keySystemError' || DRM_ERROR.test(engineDetails)) return 'drm-or-encryption';
  // By now encryption is ruled out, so a key request answered with 403 ends here as
  // 'network-error'.
  if (failure !== 'unknown') return 'network-error';
  if (engineType === 'mediaError' || engineType === 'muxError') return 'media-decode-error';
  return 'unknown-playback-error';
}

/** Null for errors that the library gets over. */
export function createHlsDiagnostic(
  detail: HlsDiagnosticDetail,
  metadata: DiagnosticMetadata,
): PlaybackDiagnostic | null {
  if (detail.disposition === 'recoverable') return null;
  return createPlaybackDiagnostic({
    code: hlsDiagnosticCode(detail),
    source: 'hls',
    metadata,
    httpStatus: detail.httpStatus,
    hls: detail,
  });
}
