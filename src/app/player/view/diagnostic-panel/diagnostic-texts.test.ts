/*
 * Checks which text explains a failure, given the diagnostic and the ways out of the page. The
 * table covers the order of precedence, a separate test covers pages without a secure context, and
 * the last one looks up the keys in the English texts, so that a missing text fails here and not
 * in front of a user.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import en from '../../../../../public/assets/i18n/en.json';
import { createDashDiagnostic } from '../../diagnostics/dash-error';
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackDiagnostic,
  type PlaybackIssueCode,
} from '../../diagnostics/playback-diagnostic';
import { diagnosticDescriptionKey, diagnosticTitleKey } from './diagnostic-texts';

const metadata = buildDiagnosticMetadata({ url: 'http://tv.example/1.mpd' });
/**
 * A failure with nothing but its code, so no special description applies and the general rules
 * decide.
 */
const failure = (code: PlaybackIssueCode) => createPlaybackDiagnostic({ code, source: 'native', metadata });
/** By category and code, as the library reports it. */
const dash = (category: number, code: number, data: unknown[] = []) =>
  createDashDiagnostic({ severity: 2, category, code, data }, metadata, 'terminal') ??
  failure('network-error');

/**
 * The kind of request, fifth in the data of the error. Together with a status of 403 it leads to
 * SEGMENT_ACCESS_DENIED, while 404 keeps the general text.
 */
const SEGMENT = 1;
/**
 * Has both sentInstead and withoutAddress, to show that the key of the latter wins over
 * SENT_REFUSAL.
 */
const unaddressed: PlaybackDiagnostic = {
  ...failure('network-error'),
  sentInstead: 'refusal',
  withoutAddress: { key: 'PORTALS.STREAM_LIMIT' },
};
/**
 * The stream can be handed over and there are players to take it, so neither restriction changes
 * the text.
 */
const everywhere = { isTransferable: true, hasExternalPlayers: true };

it.each([
  ['NETWORK_ERROR.DESCRIPTION', failure('network-error'), everywhere],
  ['SEGMENT_ACCESS_DENIED', dash(1, 1001, ['', 403, '', {}, SEGMENT]), everywhere],
  ['NETWORK_ERROR.DESCRIPTION', dash(1, 1001, ['', 404, '', {}, SEGMENT]), everywhere],
  ['LICENSE_SERVER_MISSING', dash(6, 6012), everywhere],
  ['PORTALS.STREAM_LIMIT', unaddressed, everywhere],
  ['UNTRANSFERABLE_DESCRIPTION', failure('unsupported-codec'), { ...everywhere, isTransferable: false }],
  ['NETWORK_ERROR.DESCRIPTION', failure('network-error'), { ...everywhere, isTransferable: false }],
  [
    'BROWSER_ACCESS_ERROR.PWA_DESCRIPTION',
    failure('browser-access-error'),
    { ...everywhere, hasExternalPlayers: false },
  ],
])('explains with %s', (key, diagnostic, waysOut) => {
  expect(diagnosticDescriptionKey(diagnostic, waysOut).replace('PLAYBACK_DIAGNOSTICS.', '')).toBe(key);
});

it('tells pages over http that protected channels need https', () => {
  // Registered before the stub is set, so the global is restored even if an expectation fails, and
  // later tests don't see an insecure page.
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.stubGlobal('isSecureContext', false);
  const protectedStream = { ...everywhere, isTransferable: false };
  expect(diagnosticDescriptionKey(failure('network-error'), protectedStream)).toMatch('DRM_NEEDS_HTTPS');
  expect(diagnosticDescriptionKey(dash(6, 6001), everywhere)).toMatch('DRM_NEEDS_HTTPS');
  // The same failure on a stream that can be handed over: an insecure page alone is no reason to
  // speak of DRM.
  expect(diagnosticDescriptionKey(failure('network-error'), everywhere)).not.toMatch('DRM');
});

it('has a text for every kind of failure', () => {
  // The type checks that each entry is a code, not that the list is complete. A new code is tested
  // once it is added here.
  const codes: PlaybackIssueCode[] = [
    'unsupported-container',
    'unsupported-codec',
    'media-decode-error',
    'network-error',
    'browser-access-error',
    'drm-or-encryption',
    'unknown-playback-error',
    'part-missing',
  ];
  const keys = codes.flatMap((code) => [
    diagnosticTitleKey(code),
    diagnosticDescriptionKey(failure(code), everywhere),
  ]);
  // Object(undefined) is an empty object, so a path that breaks off halfway gives undefined
  // instead of throwing.
  const textOf = (key: string): unknown =>
    key.split('.').reduce((texts: unknown, part) => Object(texts)[part] as unknown, en);
  // Compares the keys themselves and not their number, so that a failing run names the missing
  // texts.
  expect(keys.filter((key) => typeof textOf(key) !== 'string')).toEqual([]);
});
