/*
 * Turns the three values that the MPEG-TS library hands its error listeners into a
 * PlaybackDiagnostic, in two steps. The first looks the details up in a table and yields an object
 * made of fixed names and at most an HTTP status. The second derives the issue code from that
 * object and attaches the object itself as `mpegTs`. The library's free text is not carried along.
 */
import { fieldsOf, integerWithin } from './event-fields';
import {
  createPlaybackDiagnostic,
  type DiagnosticMetadata,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from './playback-diagnostic';

type MpegTsFailure =
  'http' | 'timeout' | 'network' | 'truncated-stream' | 'format' | 'codec' | 'media-source' | 'unknown';

export interface MpegTsDiagnosticDetail {
  /** One of the library's own names, or `unknown`; as the next field. */
  engineType: string;
  engineDetails: string;
  disposition: 'terminal';
  stage: 'loader' | 'demux' | 'media-source' | 'unknown';
  failure: MpegTsFailure;
  httpStatus?: number;
}

export const MPEGTS_ERROR_TYPES: ReadonlySet<unknown> = new Set(['NetworkError', 'MediaError', 'OtherError']);

/** The library's error details, each with the type it belongs to. */
export const MPEGTS_ERROR_DETAILS: ReadonlyMap<
  unknown,
  Pick<MpegTsDiagnosticDetail, 'engineType' | 'stage' | 'failure'>
> = new Map([
  ['HttpStatusCodeInvalid', { engineType: 'NetworkError', stage: 'loader', failure: 'http' }],
  ['ConnectingTimeout', { engineType: 'NetworkError', stage: 'loader', failure: 'timeout' }],
  ['Exception', { engineType: 'NetworkError', stage: 'loader', failure: 'network' }],
  ['UnrecoverableEarlyEof', { engineType: 'NetworkError', stage: 'loader', failure: 'truncated-stream' }],
  ['FormatError', { engineType: 'MediaError', stage: 'demux', failure: 'format' }],
  ['FormatUnsupported', { engineType: 'MediaError', stage: 'demux', failure: 'format' }],
  ['CodecUnsupported', { engineType: 'MediaError', stage: 'demux', failure: 'codec' }],
  ['MediaMSEError', { engineType: 'MediaError', stage: 'media-source', failure: 'media-source' }],
]);

/**
 * As a Record over the whole union, it stops compiling when a failure is added without a code.
 */
const CODES: Record<MpegTsFailure, PlaybackIssueCode> = {
  http: 'network-error',
  timeout: 'network-error',
  network: 'network-error',
  'truncated-stream': 'network-error',
  format: 'media-decode-error',
  codec: 'unsupported-codec',
  'media-source': 'media-decode-error',
  unknown: 'unknown-playback-error',
};

/** Takes what the library gives its error listeners. */
export function classifyMpegTsError(type: unknown, details: unknown, info: unknown): MpegTsDiagnosticDetail {
  const known = MPEGTS_ERROR_DETAILS.get(details);
  // An entry counts only when its type agrees: ConnectingTimeout under MediaError gives stage and
  // failure `unknown`, while both names are still reported below, each checked on its own.
  const { stage, failure } =
    known?.engineType === type && known ? known : ({ stage: 'unknown', failure: 'unknown' } as const);
  // Only a matching HttpStatusCodeInvalid has the failure `http`, so a code in the info of another
  // error is not taken for a status.
  const httpStatus = failure === 'http' ? integerWithin(fieldsOf(info)['code'], 400, 599) : undefined;
  return {
    engineType: MPEGTS_ERROR_TYPES.has(type) ? String(type) : 'unknown',
    engineDetails: known ? String(details) : 'unknown',
    disposition: 'terminal',
    stage,
    failure,
    ...(httpStatus && { httpStatus }),
  };
}

function mpegTsDiagnosticCode({ failure, engineDetails }: MpegTsDiagnosticDetail): PlaybackIssueCode {
  // Both format errors share one failure, so the details tell them apart: FormatError becomes
  // media-decode-error. The failure is tested too, because FormatUnsupported under a wrong type
  // keeps its name but must end as unknown-playback-error.
  return engineDetails === 'FormatUnsupported' && failure === 'format'
    ? 'unsupported-container'
    : CODES[failure];
}

export function createMpegTsDiagnostic(
  detail: MpegTsDiagnosticDetail,
  metadata: DiagnosticMetadata,
): PlaybackDiagnostic {
  return createPlaybackDiagnostic({
    code: mpegTsDiagnosticCode(detail),
    source: 'mpegts',
    metadata,
    httpStatus: detail.httpStatus,
    mpegTs: detail,
  });
}
