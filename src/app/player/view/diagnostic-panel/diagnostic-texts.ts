/*
 * Chooses the keys of the texts that explain a failure; translating them is left to the caller.
 * The description goes from the specific to the general: a key that the diagnostic brings along, a
 * missing part, an insecure page, what the library reported, and last the text for the code. The
 * order matters, as the first match ends the search.
 */
import type { PlaybackDiagnostic, PlaybackIssueCode } from '../../diagnostics/playback-diagnostic';
import { DASH_ERROR_CODES } from '../../diagnostics/dash-error-codes';

const FAMILY = 'PLAYBACK_DIAGNOSTICS';

/** What can be done with the stream outside of the page. */
interface WaysOut {
  /** Whether address and headers are all that another player needs. */
  isTransferable: boolean;
  /**
   * If false, a browser-access-error gets PWA_DESCRIPTION in place of DESCRIPTION.
   */
  hasExternalPlayers: boolean;
}

export function diagnosticTitleKey(code: PlaybackIssueCode): string {
  // A missing part has no title of its own in this family and borrows that of network errors. Its
  // description does differ.
  return textKey(code === 'part-missing' ? 'network-error' : code, 'TITLE');
}

export function diagnosticHeadlineKey(recommendsExternalPlayer: boolean, isTransferable: boolean): string {
  // Recommending an external player takes precedence; isTransferable counts only without one.
  if (recommendsExternalPlayer) return `${FAMILY}.NATIVE_FALLBACK_TITLE`;
  return `${FAMILY}.${isTransferable ? 'INLINE' : 'UNTRANSFERABLE'}_FAILURE_TITLE`;
}

export function diagnosticDescriptionKey(
  diagnostic: PlaybackDiagnostic,
  { isTransferable, hasExternalPlayers }: WaysOut,
): string {
  const { code, shaka, withoutAddress } = diagnostic;
  if (withoutAddress) return withoutAddress.key;
  if (code === 'part-missing') return 'STARTUP.PART_MISSING';
  // Pages that were opened over http get no means to decrypt anything, whatever the player says.
  const isProtected = !isTransferable || shaka?.category === 'drm';
  // Compared with false, because an environment that doesn't define isSecureContext has undefined
  // there and must not count as insecure.
  if (isProtected && globalThis.isSecureContext === false) return `${FAMILY}.DRM_NEEDS_HTTPS`;
  // Comes before the check for untransferable streams, so that a known cause such as a missing
  // licence server isn't hidden by the general text.
  const special = specialDescription(diagnostic);
  if (special) return `${FAMILY}.${special}`;
  // Replaces texts that would send the user to a player that can't take this stream. A
  // network-error isn't in the set and keeps its own.
  if (!isTransferable && POINTS_OUTSIDE.has(code)) return `${FAMILY}.UNTRANSFERABLE_DESCRIPTION`;
  const isBlockedHere = code === 'browser-access-error' && !hasExternalPlayers;
  return textKey(code, isBlockedHere ? 'PWA_DESCRIPTION' : 'DESCRIPTION');
}

function textKey(code: PlaybackIssueCode, text: string): string {
  // 'media-decode-error' with 'TITLE' gives PLAYBACK_DIAGNOSTICS.MEDIA_DECODE_ERROR.TITLE.
  // replaceAll is needed, as a code may have several hyphens.
  return `${FAMILY}.${code.toUpperCase().replaceAll('-', '_')}.${text}`;
}

/** Their descriptions send the user to other players. */
const POINTS_OUTSIDE: ReadonlySet<PlaybackIssueCode> = new Set([
  'browser-access-error',
  'unsupported-codec',
  'unsupported-container',
  'media-decode-error',
]);

/**
 * Keys are unknown so that any engineCode can be looked up without a cast; one that isn't listed
 * gives undefined.
 */
const DRM_DESCRIPTIONS: ReadonlyMap<unknown, string> = new Map([
  [DASH_ERROR_CODES.REQUESTED_KEY_SYSTEM_CONFIG_UNAVAILABLE, 'DRM_CONFIGURATION_UNAVAILABLE'],
  [DASH_ERROR_CODES.LICENSE_REQUEST_FAILED, 'LICENSE_REQUEST_FAILED'],
  [DASH_ERROR_CODES.LICENSE_RESPONSE_REJECTED, 'LICENSE_RESPONSE_REJECTED'],
  [DASH_ERROR_CODES.NO_LICENSE_SERVER_GIVEN, 'LICENSE_SERVER_MISSING'],
]);

/** Where more is known than the kind of failure. */
function specialDescription(diagnostic: PlaybackDiagnostic): string | undefined {
  const { code, runtimeSupport, shaka, httpStatus, sentInstead } = diagnostic;
  // 'refusal' gives SENT_REFUSAL. This holds for whatever code the failure has.
  if (sentInstead) return `SENT_${sentInstead.toUpperCase()}`;
  if (code === 'drm-or-encryption' && runtimeSupport === 'drm-configuration-unsupported')
    return 'DRM_CONFIGURATION_UNSUPPORTED';
  // False unless the category is drm, so an equal code from another category isn't looked up.
  const aboutLicence = shaka?.category === 'drm' && DRM_DESCRIPTIONS.get(shaka.engineCode);
  if (aboutLicence) return aboutLicence;
  if (code !== 'network-error') return undefined;
  const stage = failureStage(diagnostic);
  // Being denied a segment is told apart from other network errors; a 404 on a segment falls
  // through to undefined and gets the general text.
  if (stage === 'segment' && (httpStatus === 401 || httpStatus === 403)) return 'SEGMENT_ACCESS_DENIED';
  return stage === 'license' ? 'LICENSE_REQUEST_FAILED' : undefined;
}

/** What the library was at when it failed. */
export function failureStage({ shaka, hls, mpegTs, vhs }: PlaybackDiagnostic) {
  const stage = (shaka ?? hls ?? mpegTs ?? vhs)?.stage;
  // Unknown is treated like no report at all, so callers have one case to handle and no row or
  // text is made for it.
  return stage === 'unknown' ? undefined : stage;
}
