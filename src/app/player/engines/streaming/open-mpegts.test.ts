import mpegts from 'mpegts.js';
import { afterEach, expect, it, vi } from 'vitest';
import type { PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import { openMpegTs } from './open-mpegts';

afterEach(() => vi.restoreAllMocks());

it.each([
  ['a channel', true, ['network-error']],
  ['a film', false, []],
])('the end of %s is a failure: %s', async (_, isLive, expected) => {
  const library = { on: vi.fn(), attachMediaElement: vi.fn(), load: vi.fn(), destroy: vi.fn() };
  vi.spyOn(mpegts, 'getFeatureList').mockReturnValue({ ...mpegts.getFeatureList(), mseLivePlayback: true });
  vi.spyOn(mpegts, 'createPlayer').mockReturnValue(library as unknown as mpegts.Player);
  const issues: PlaybackDiagnostic[] = [];
  const video = document.createElement('video');
  const engine = new AbortController();
  await openMpegTs({
    ...{ video, url: 'http://tv.example/1.ts', isLive, startTime: 0, player: 'html5', signal: engine.signal },
    onIssue: (issue) => issues.push(issue),
    onTracksChange: () => undefined,
  });
  video.dispatchEvent(new Event('ended'));
  expect(issues.map(({ code }) => code)).toEqual(expected);
  engine.abort();
});
