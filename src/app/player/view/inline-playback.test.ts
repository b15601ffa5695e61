/*
 * Checks when InlinePlayback starts a new run and what it remembers between runs. The tests write
 * to shared input signals, report failures or ends for a run, and then compare runs by identity,
 * since a new object is what means a new start. A run has to be read before it is passed to fail
 * or end, because reports about an older one are dropped.
 */
import { signal } from '@angular/core';
import { beforeEach, expect, it } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackDiagnostic,
} from '../diagnostics/playback-diagnostic';
import { InlinePlayback, type PlayerRun } from './inline-playback';

const streamUrl = 'http://tv.example/1.m3u8';
const failure: PlaybackDiagnostic = createPlaybackDiagnostic({
  code: 'network-error',
  source: 'hls',
  metadata: buildDiagnosticMetadata({ url: streamUrl }),
  httpStatus: 404,
});

const sessionKey = signal('');
const playback = signal<ResolvedPlayback>({ streamUrl, title: '' });
const player = signal<VideoPlayer>('html5');
const mayChangeFormat = signal(true);
let inline: InlinePlayback;
/**
 * For tests that expect something to play; where null is expected they read inline.run() directly.
 */
const run = (): PlayerRun => inline.run()!;

// The signals outlive each test, and mayChangeFormat is not set back here: a test that depends on
// it sets it itself.
beforeEach(() => {
  sessionKey.set('one');
  playback.set({ streamUrl, title: 'One' });
  player.set('html5');
  inline = new InlinePlayback({ sessionKey, playback, player, mayChangeFormat });
});

it('starts anew for every new record, never for the same one', () => {
  const first = run();
  playback.set(first.playback);
  mayChangeFormat.set(false);
  expect(run()).toBe(first);
  // A copy with the same content is another object, so the signal passes it on and a new run
  // results. Setting the identical record above changed nothing.
  playback.set({ ...first.playback });
  expect(run()).not.toBe(first);
});

it('has nothing to play here for mpv, VLC or an empty address', () => {
  player.set('vlc');
  expect(inline.run()).toBeNull();
  player.set('html5');
  playback.set({ streamUrl: '', title: '' });
  expect(inline.run()).toBeNull();
});

it('retries once, and hears nothing more of the run before', () => {
  const first = run();
  inline.retry();
  // Nothing has failed or ended yet, so the retry is ignored.
  expect(run()).toBe(first);
  expect(inline.fail(first, failure)).toBe(true);
  inline.retry();
  const second = run();
  // The new run has cleared the failure, so this further retry finds no reason to start again.
  inline.retry();
  expect([second === first, run() === second, inline.failure()]).toEqual([false, true, null]);

  expect(inline.fail(first, failure)).toBe(false);
  inline.fail(second, failure);
  // The run has failed already; a later failure with another code must not replace the first.
  expect(inline.fail(second, { ...failure, code: 'unknown-playback-error' })).toBe(false);
  expect(inline.failure()).toBe(failure);
});

it('starts a film again only after its end', () => {
  const first = run();
  inline.retry();
  expect(run()).toBe(first);
  inline.end(first);
  inline.retry();
  expect(run()).not.toBe(first);
});

it('goes over to another player for this content only', () => {
  inline.fail(run(), failure);
  inline.changePlayer('videojs');
  // A new record under the same session key keeps the temporary player and the failed ones; only
  // the new key below clears both.
  playback.set({ streamUrl, title: 'From another address' });
  expect([run().player, [...inline.failedPlayers()]]).toEqual(['videojs', ['html5']]);
  sessionKey.set('two');
  expect([run().player, [...inline.failedPlayers()]]).toEqual(['html5', []]);
});

it('does not speak of a refused format when there is another one', () => {
  mayChangeFormat.set(true);
  playback.set({ streamUrl, title: '', isLive: true, liveAutoTsUrl: 'http://tv.example/1.ts' });
  // The 404 on the HLS address makes the run change to the .ts address without recording a
  // failure. That change is then used up, so the next failure is reported.
  expect(inline.fail(run(), failure)).toBe(false);
  expect([run().playback.streamUrl, inline.failure()]).toEqual(['http://tv.example/1.ts', null]);
  expect(inline.fail(run(), failure)).toBe(true);
});
