/*
 * Explains errors of the video.js player as playback diagnostics with the source 'vhs'. The raw
 * error is first reduced to a detail of known names and checked numbers, and the issue code is
 * then chosen from that detail together with the stream's metadata. Input of any shape is
 * accepted, and what is not recognised becomes 'unknown'.
 */
import { fieldsOf, integerWithin } from './event-fields';
import {
  createPlaybackDiagnostic,
  type DiagnosticMetadata,
  hasUnsupportedContainer,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from './playback-diagnostic';
import { detectedCodecLabels } from './stream-facts';

export interface FrameworkStreamingDiagnosticDetail {
  /** One of the framework's own names, or `unknown`. */
  engineType: string;
  /** 0 custom, 1 aborted, 2 network, 3 decoding, 4 source not supported, 5 encrypted. */
  mediaErrorCode: number | 'unknown';
  /**
   * Every error that arrives here is treated as the end of playback, so there is no recoverable
   * case and the result is never null.
   */
  disposition: 'terminal';
  stage: 'manifest' | 'playlist' | 'segment' | 'unknown';
  httpStatus?: number;
}

export const FRAMEWORK_ERROR_TYPES: ReadonlySet<unknown> = new Set([
  'networkbadstatus',
  'networkrequestfailed',
  'networkrequestaborted',
  'networkrequesttimeout',
  'networkbodyparserfailed',
  'streaminghlsplaylistparsererror',
  'streamingdashmanifestparsererror',
  'streamingcontentsteeringparsererror',
  'streamingvttparsererror',
  'streamingfailedtoselectnextsegment',
  'streamingfailedtodecryptsegment',
  'streamingfailedtotransmuxsegment',
  'streamingfailedtoappendsegment',
  'streamingcodecschangeerror',
]);

/**
 * The first matching prefix wins. Names that match none, such as 'networkbadstatus' or
 * 'streamingvttparsererror', have the stage 'unknown'.
 */
const STAGES: readonly [RegExp, FrameworkStreamingDiagnosticDetail['stage']][] = [
  [/^streaminghlsplaylist/, 'playlist'],
  [/^streamingdashmanifest/, 'manifest'],
  [/^streamingfailedto/, 'segment'],
];

/** Takes the error of the framework's player. `isSegment` and `sentInstead` are ours: the framework does not tell what was refused. */
function classifyFrameworkStreamingError(error: unknown): FrameworkStreamingDiagnosticDetail {
  const { code, status, metadata } = fieldsOf(error);
  const { errorType, isSegment } = fieldsOf(metadata);
  // Only exact names from the set pass, so the pattern tests and prefix checks that follow work on
  // known text.
  const engineType = FRAMEWORK_ERROR_TYPES.has(errorType) ? String(errorType) : 'unknown';
  // Only refusals count: a status of 200 is dropped and so cannot turn an error into a network
  // one.
  const httpStatus = integerWithin(status, 400, 599);
  return {
    engineType,
    mediaErrorCode: integerWithin(code, 0, 5) ?? 'unknown',
    disposition: 'terminal',
    stage:
      isSegment === true ? 'segment' : (STAGES.find(([name]) => name.test(engineType))?.[1] ?? 'unknown'),
    ...(httpStatus && { httpStatus }),
  };
}

function frameworkStreamingDiagnosticCode(
  detail: FrameworkStreamingDiagnosticDetail,
  metadata: DiagnosticMetadata,
): PlaybackIssueCode {
  const { engineType, mediaErrorCode, httpStatus } = detail;
  // Comes first because a refused request can surface as code 4. With status 403 that is
  // 'network-error', even where the container is unsupported too.
  if (httpStatus || engineType.startsWith('network') || mediaErrorCode === 2) return 'network-error';
  if (engineType === 'streamingfailedtodecryptsegment' || mediaErrorCode === 5) return 'drm-or-encryption';
  if (mediaErrorCode === 4 && hasUnsupportedContainer(metadata)) return 'unsupported-container';
  // Codec labels found in the metadata outrank the media error code, so code 3 means a decoding
  // failure only when there are none.
  if (detectedCodecLabels(metadata).length > 0) return 'unsupported-codec';
  return mediaErrorCode === 3 ? 'media-decode-error' : 'unknown-playback-error';
}

export function createFrameworkStreamingDiagnostic(
  error: unknown,
  metadata: DiagnosticMetadata,
): PlaybackDiagnostic {
  const detail = classifyFrameworkStreamingError(error);
  const { mediaErrorCode, httpStatus } = detail;
  // Read from the raw error again, since the detail does not keep it. Values other than the two
  // accepted below are dropped.
  const { sentInstead } = fieldsOf(fieldsOf(error)['metadata']);
  return createPlaybackDiagnostic({
    code: frameworkStreamingDiagnosticCode(detail, metadata),
    source: 'vhs',
    metadata,
    ...(mediaErrorCode !== 'unknown' && { nativeErrorCode: mediaErrorCode }),
    httpStatus,
    ...((sentInstead === 'text' || sentInstead === 'nothing') && { sentInstead }),
    vhs: detail,
  });
}
