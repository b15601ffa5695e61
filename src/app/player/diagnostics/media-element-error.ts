/*
 * Explains errors of a media element as playback diagnostics with the source 'native'. An HTTP
 * status from 400 to 599 settles the issue code at once; otherwise codeOf chooses it from the
 * error's code, its message and the stream's container.
 */
import { fieldsOf, integerWithin } from './event-fields';
import {
  createPlaybackDiagnostic,
  type DiagnosticMetadata,
  hasUnsupportedContainer,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from './playback-diagnostic';

/**
 * The phrases are in lower case and the pattern heeds case, so a message must be lowered before
 * the test.
 */
const ACCESS_BLOCK = new RegExp(
  [
    'cors',
    'cross[- ]origin',
    'access[- ]control',
    'content security policy',
    'mixed content',
    'private network access',
    'blocked by content security',
    'not allowed to load local resource',
    'err_blocked',
    'err_cleartext',
  ].join('|'),
);

/** Whether the browser refused the request, not the server. Takes the message in lower case. */
function isBrowserAccessBlockMessage(message: string): boolean {
  return ACCESS_BLOCK.test(message);
}

/** Takes the error of a media element, or of a player that words its errors in the same way. */
export function createNativeMediaDiagnostic(
  error: unknown,
  metadata: DiagnosticMetadata,
): PlaybackDiagnostic {
  const { code, message, status, metadata: errorMetadata } = fieldsOf(error);
  const { errorType } = fieldsOf(errorMetadata);
  // A message that is no string counts as empty, so that lowering it in codeOf cannot throw.
  const text = typeof message === 'string' ? message : '';
  const httpStatus = integerWithin(status, 400, 599);
  return createPlaybackDiagnostic({
    code: httpStatus ? 'network-error' : codeOf(code, text, metadata),
    source: 'native',
    metadata,
    nativeErrorCode: typeof code === 'number' ? code : undefined,
    nativeErrorMessage: text || undefined,
    httpStatus,
    nativeErrorType:
      typeof errorType === 'string' && /^[\w.:-]{1,128}$/.test(errorType) ? errorType : undefined,
  });
}

function codeOf(code: unknown, message: string, metadata: DiagnosticMetadata): PlaybackIssueCode {
  switch (code) {
    case 2:
      // Code 2 covers both a lost connection and a request the browser refused; only the wording
      // tells them apart.
      return isBrowserAccessBlockMessage(message.toLowerCase()) ? 'browser-access-error' : 'network-error';
    case 3:
      return 'media-decode-error';
    case 4:
      // Code 4 alone does not say why the source was refused, so the container is blamed only when
      // the metadata shows it to be unsupported.
      return hasUnsupportedContainer(metadata) ? 'unsupported-container' : 'unknown-playback-error';
    default:
      return 'unknown-playback-error';
  }
}
