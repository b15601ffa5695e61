/*
 * Checks which failures justify a change from HLS to MPEG-TS, and how long LiveFormatFallback
 * remembers that it has made one. The table varies one channel and one refusal that together
 * qualify, so each false row shows a condition that is enough to prevent the change. The last test
 * runs through one fallback in order, and its later steps depend on the earlier ones.
 */
import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import { buildDiagnosticMetadata, createPlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import { isMpegTsWorthTrying, LiveFormatFallback } from './live-format-fallback';

const hls = 'http://tv.example/live/1.m3u8';
const mpegTs = 'http://tv.example/live/1.ts';
const channel: ResolvedPlayback = { streamUrl: hls, title: 'One', isLive: true, liveAutoTsUrl: mpegTs };
const refused = createPlaybackDiagnostic({
  code: 'network-error',
  source: 'vhs',
  metadata: buildDiagnosticMetadata({ url: hls }),
  httpStatus: 404,
});
const atStage = (stage: 'manifest' | 'key') =>
  ({
    hls: { stage, engineType: '', engineDetails: '', disposition: 'fatal', failure: 'http' },
  }) as const;

// The two objects in a row are spread over `channel` and `refused`. An explicit undefined
// therefore removes a value: without httpStatus, the 404 is gone and the default of 0 stays below
// 400.
it.each([
  [true, 'a refused channel', {}, {}],
  [true, 'a refused manifest', {}, atStage('manifest')],
  [true, 'a browser that tells no reason', {}, { source: 'native', code: 'unknown-playback-error' } as const],
  [false, 'a refused key', {}, atStage('key')],
  [false, 'a server that does not answer', {}, { httpStatus: undefined }],
  [false, 'another failure', {}, { code: 'media-decode-error' as const }],
  [false, 'a channel without the other form', { liveAutoTsUrl: undefined }, {}],
  [false, 'what may not be live', { isLive: undefined }, {}],
  [false, 'a channel that is MPEG-TS already', { streamUrl: mpegTs }, {}],
])('is %s for %s', (expected, _, playback, diagnostic) => {
  expect(isMpegTsWorthTrying({ ...channel, ...playback }, { ...refused, ...diagnostic })).toBe(expected);
});

it('changes over once for each channel, and not after it has played', () => {
  const key = signal('one');
  const requested = signal(channel);
  const fallback = new LiveFormatFallback(key, requested);
  expect(fallback.playback()).toBe(channel);
  expect(fallback.takeOver(refused)).toBe(true);
  expect(fallback.playback().streamUrl).toBe(mpegTs);
  expect(fallback.takeOver(refused)).toBe(false);

  // A new title leaves the source the same, so MPEG-TS stays in use.
  requested.set({ ...channel, title: 'The same, built anew' });
  expect(fallback.playback().streamUrl).toBe(mpegTs);
  // Another user agent makes it a different source, which returns to HLS. The one change belongs
  // to the session key, though, and remains used up.
  requested.set({ ...channel, userAgent: 'Other' });
  expect(fallback.playback().streamUrl).toBe(hls);
  expect(fallback.takeOver(refused)).toBe(false);

  key.set('two');
  // The new key would allow a change again, but giving up uses it before any failure comes.
  fallback.giveUp();
  expect(fallback.takeOver(refused)).toBe(false);
  key.set('three');
  expect(fallback.takeOver(refused)).toBe(true);
});
