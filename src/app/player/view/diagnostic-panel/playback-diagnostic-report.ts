import { integerWithin } from '../../diagnostics/event-fields';
import type { PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import { collectStreamCodecs } from '../../diagnostics/stream-facts';
import { failureStage } from './diagnostic-texts';

const VERSION = /^\d{1,4}\.\d{1,4}\.\d{1,4}(?:-(?:alpha|beta|rc)\.?\d{1,5})?$/;

/** More than one may fit; the first counts. */
const SYSTEMS: readonly [RegExp, string][] = [
  [/android/i, 'Android'],
  [/iphone|ipad|ipod/i, 'iOS'],
  [/windows/i, 'Windows'],
  [/macintosh|mac os x/i, 'macOS'],
  [/cros/i, 'ChromeOS'],
  [/linux/i, 'Linux'],
];

/** Anything else may be a piece of the address. */
const CONTAINERS: ReadonlySet<string> = new Set(
  'mpd dash hls m3u8 mp4 webm matroska mpegts mpeg-ts ts avi mov flv ogg mp3 aac'.split(' '),
);
const DRM_SYSTEMS = ['widevine', 'playready', 'clearkey', 'fairplay'] as const;

interface Runtime {
  appVersion: string;
  userAgent: string;
  isDesktop: boolean;
}

/**
 * The facts of a failure for a request for help, as JSON. Whoever reads it learns nothing of the stream's address, the
 * account, or what the player quoted. Absent: not known.
 */
export function buildPlaybackDiagnosticReport(diagnostic: PlaybackDiagnostic, runtime: Runtime): string {
  const { code, source, player, runtimeSupport, shaka, container, drmSystems } = diagnostic;
  const codecs = collectStreamCodecs([
    ...diagnostic.videoCodecs.slice(0, 16).map((videoCodec) => ({ videoCodec })),
    ...diagnostic.audioCodecs.slice(0, 16).map((audioCodec) => ({ audioCodec })),
  ]);
  const report = {
    schemaVersion: 1,
    app: 'Tivox',
    appVersion: VERSION.test(runtime.appVersion) ? runtime.appVersion : 'unknown',
    os: SYSTEMS.find(([pattern]) => pattern.test(runtime.userAgent))?.[1] ?? 'unknown',
    runtime: runtime.isDesktop ? 'desktop' : 'browser',
    code,
    engine: source,
    player,
    runtimeSupport,
    stage: failureStage(diagnostic),
    engineCode: shaka?.engineCode === 'unknown' ? undefined : shaka?.engineCode,
    nativeErrorCode: integerWithin(diagnostic.nativeErrorCode, 0, 99_999),
    httpStatus: integerWithin(diagnostic.httpStatus, 100, 599),
    container: CONTAINERS.has(container) ? container : undefined,
    audioCodecs: codecs.audioCodecs,
    videoCodecs: codecs.videoCodecs,
    drmSystems: DRM_SYSTEMS.filter((system) => drmSystems?.includes(system)),
  };
  return JSON.stringify(report, null, 2);
}
