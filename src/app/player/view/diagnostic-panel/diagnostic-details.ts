/*
 * Turns a diagnostic into the rows of technical facts that the panel shows. Each fact is collected
 * under a name that also forms the key of its label, then turned to text, redacted, and dropped if
 * nothing is left. What the player library reported is first joined into a single line, which
 * passes through the same redaction.
 */
import { redactForLog } from '~common/text/redaction';
import type { PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import type { DrmSystem } from '../../diagnostics/stream-facts';
import { failureStage } from './diagnostic-texts';
import { ISSUE_SOURCE_NAMES, PLAYER_NAMES } from './player-names';

/** A technical fact. Its value is a text, or the key of one. */
export interface DiagnosticDetailRow {
  labelKey: string;
  value: string;
  /**
   * Set for the stage alone. The value stays filled beside it, as a row with an empty value is
   * filtered out.
   */
  valueKey?: string;
}

const DRM_NAMES: Readonly<Record<DrmSystem, string>> = {
  widevine: 'Widevine',
  playready: 'PlayReady',
  clearkey: 'ClearKey',
  fairplay: 'FairPlay',
};

/**
 * Typed by what failureStage() returns, so a stage without a text doesn't compile. Some share one:
 * level with playlist, media-source with media.
 */
const STAGE_KEYS: Readonly<Record<NonNullable<ReturnType<typeof failureStage>>, string>> = {
  manifest: 'MANIFEST',
  playlist: 'PLAYLIST',
  level: 'PLAYLIST',
  segment: 'SEGMENT',
  key: 'KEY',
  license: 'LICENSE',
  media: 'MEDIA',
  'media-source': 'MEDIA',
  loader: 'LOADER',
  demux: 'DEMUX',
};

/** All that is known of a failure and can be shown: messages of players may quote a login. */
export function diagnosticDetailRows(diagnostic: PlaybackDiagnostic): DiagnosticDetailRow[] {
  const { player, source, drmSystems = [], videoCodecs, audioCodecs } = diagnostic;
  const stage = failureStage(diagnostic);
  // The order here is the order of the rows, and a name such as MIME_TYPE becomes the label key
  // PLAYBACK_DIAGNOSTICS.DETAIL_MIME_TYPE. Renaming one needs a new text.
  const values: Record<string, string | number | undefined> = {
    CODE: diagnostic.code,
    PLAYER: player && PLAYER_NAMES[player],
    SOURCE: ISSUE_SOURCE_NAMES[source],
    STAGE: stage,
    DRM_SYSTEMS: drmSystems.map((system) => DRM_NAMES[system]).join(', '),
    CONTAINER: diagnostic.container,
    MIME_TYPE: diagnostic.mimeType,
    VIDEO_CODECS: videoCodecs.join(', '),
    AUDIO_CODECS: audioCodecs.join(', '),
    NATIVE_ERROR_CODE: diagnostic.nativeErrorCode,
    NATIVE_ERROR_MESSAGE: diagnostic.nativeErrorMessage,
    ERROR_DETAILS: diagnosticEngineDetailsText(diagnostic),
  };
  // Redaction runs over every value, not just the messages, so a new row can't bypass it.
  // Undefined and empty lists end as '' and vanish, whereas an error code of 0 stays, as ??
  // replaces only null and undefined.
  return Object.entries(values)
    .map(([name, value]) => ({
      labelKey: `PLAYBACK_DIAGNOSTICS.DETAIL_${name}`,
      value: redactForLog(String(value ?? '')).trim(),
      ...(name === 'STAGE' && stage && { valueKey: `PLAYBACK_DIAGNOSTICS.STAGE_${STAGE_KEYS[stage]}` }),
    }))
    .filter(({ value }) => value !== '');
}

/** In the order in which they are written, with the names that they get there. */
const ENGINE_FIELDS = {
  stage: 'stage',
  failure: 'failure',
  severity: 'severity',
  category: 'category',
  engineType: 'type',
  engineDetails: 'details',
  engineCode: 'code',
  mediaErrorCode: 'code',
  disposition: 'disposition',
};

/** What the player library said, in one line. */
function diagnosticEngineDetailsText(diagnostic: PlaybackDiagnostic): string {
  const { mpegTs, shaka, vhs, hls, httpStatus, nativeErrorType, details } = diagnostic;
  // The first one present wins. Without any, the line is made of the HTTP status, the native error
  // type and the details.
  const detail: object | undefined = mpegTs ?? shaka ?? vhs ?? hls;
  const status = httpStatus && `HTTP ${httpStatus}`;
  const fields = new Map<string, unknown>(Object.entries(detail ?? {}));
  // Going through ENGINE_FIELDS and not through the detail fixes the order and leaves out fields
  // that aren't listed. A field that the detail lacks yields false.
  const parts = detail
    ? [
        ...Object.entries(ENGINE_FIELDS).map(
          ([field, name]) => fields.has(field) && `${name}=${String(fields.get(field))}`,
        ),
        status,
      ]
    : [status, nativeErrorType, details];
  // Drops the false and undefined parts, so { stage: 'manifest', failure: 'http' } with status 404
  // gives "stage=manifest · failure=http · HTTP 404".
  return parts.filter(Boolean).join(' · ');
}
