/*
 * Builds two failures with the real factories, one from hls.js and one from the media element, and
 * passes them to the report and to the rows of the panel. The report must hold nothing of the
 * address, while the rows may quote it once the account is blanked out.
 */
import { expect, it } from 'vitest';
import { classifyHlsError, createHlsDiagnostic } from '../../diagnostics/hls-error';
import { createNativeMediaDiagnostic } from '../../diagnostics/media-element-error';
import { buildDiagnosticMetadata } from '../../diagnostics/playback-diagnostic';
import { diagnosticDetailRows } from './diagnostic-details';
import { buildPlaybackDiagnosticReport } from './playback-diagnostic-report';

/**
 * The two path segments after live stand for a login, which no output may contain.
 */
const url = 'http://tv.example/live/anna/secret/1.m3u8';
const runtime = {
  appVersion: '1.2.3-beta.4',
  userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/140',
  isDesktop: true,
};
/**
 * One of the codecs is a piece of the address, to show that the report drops what isn't a codec.
 */
const notFound = createHlsDiagnostic(
  classifyHlsError({
    type: 'networkError',
    details: 'manifestLoadError',
    fatal: true,
    response: { code: 404, url },
  }),
  buildDiagnosticMetadata({ url, player: 'html5', videoCodecs: ['avc1.64001f', 'anna/secret'] }),
);
/**
 * A code that isn't an integer and a message that quotes the address: neither may get into the
 * report.
 */
const refused = createNativeMediaDiagnostic(
  { code: 2.5, message: `Could not open ${url}` },
  buildDiagnosticMetadata({ url: 'http://tv.example/film.mkv' }),
);

it('reports what failed, but not which stream of whom', () => {
  const report = JSON.parse(buildPlaybackDiagnosticReport(notFound!, runtime)) as object;
  // JSON leaves out undefined fields, so runtimeSupport, engineCode and nativeErrorCode are
  // missing here instead of being null.
  expect(report).toEqual({
    schemaVersion: 1,
    app: 'Tivox',
    appVersion: '1.2.3-beta.4',
    os: 'Android',
    runtime: 'desktop',
    code: 'network-error',
    engine: 'hls',
    player: 'html5',
    stage: 'manifest',
    httpStatus: 404,
    container: 'm3u8',
    audioCodecs: [],
    videoCodecs: ['avc1.64001f'],
    drmSystems: [],
  });
});

// The first lacks a third number, the second has a suffix that isn't on the list, and the third
// has no number after rc.
it.each(['1.2', '1.2.3-dev', '1.2.3-rc'])('does not know what version %s is', (appVersion) => {
  expect(buildPlaybackDiagnosticReport(notFound!, { ...runtime, appVersion })).toContain(
    '"appVersion": "unknown"',
  );
});

it('reports nothing that may be something else', () => {
  const report = buildPlaybackDiagnosticReport(refused, runtime);
  expect(report).not.toMatch(/tv\.example|secret|mkv|2\.5/);
});

it('shows the facts without the account', () => {
  const rows = diagnosticDetailRows(refused).map(
    ({ labelKey, value }) => `${labelKey.split('.')[1]}: ${value}`,
  );
  // The rows name this container, though the report leaves it out because it isn't on its list.
  expect(rows).toContain('DETAIL_CONTAINER: mkv');
  expect(rows).toContain(
    'DETAIL_NATIVE_ERROR_MESSAGE: Could not open http://tv.example/live/[Redacted]/[Redacted]/1.m3u8',
  );
  expect(diagnosticDetailRows(notFound!)).toContainEqual({
    labelKey: 'PLAYBACK_DIAGNOSTICS.DETAIL_ERROR_DETAILS',
    value:
      'stage=manifest · failure=http · type=networkError · details=manifestLoadError · disposition=fatal · HTTP 404',
  });
});
