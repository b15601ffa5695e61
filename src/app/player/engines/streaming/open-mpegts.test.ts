import mpegts from 'mpegts.js';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openMpegTs } from './open-mpegts';

let video: HTMLVideoElement;
let engine: AbortController;
let issues: string[];

beforeEach(() => {
  vi.useFakeTimers();
  const library = { on: vi.fn(), attachMediaElement: vi.fn(), load: vi.fn(), destroy: vi.fn() };
  vi.spyOn(mpegts, 'getFeatureList').mockReturnValue({ ...mpegts.getFeatureList(), mseLivePlayback: true });
  vi.spyOn(mpegts, 'createPlayer').mockReturnValue(library as unknown as mpegts.Player);
  video = document.createElement('video');
  engine = new AbortController();
  issues = [];
});
afterEach(() => {
  engine.abort();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function open(isLive: boolean): Promise<void> {
  await openMpegTs({
    ...{ video, url: 'http://tv.example/1.ts', isLive, startTime: 0, player: 'html5', signal: engine.signal },
    onIssue: ({ code, mpegTs }) => issues.push(`${code} ${mpegTs?.failure}`),
    onTracksChange: () => undefined,
  });
}
const become = (state: { readyState: number; paused: boolean }): void => {
  for (const [name, value] of Object.entries(state))
    Object.defineProperty(video, name, { value, configurable: true });
};

it.each([
  ['a channel', true, ['network-error network']],
  ['a film', false, []],
])('takes the end of %s for a failure: %s', async (_, isLive, expected) => {
  await open(isLive);
  video.dispatchEvent(new Event('ended'));
  expect(issues).toEqual(expected);
});

it('does not wait forever for a server that falls silent', async () => {
  await open(true);
  become({ readyState: HTMLMediaElement.HAVE_ENOUGH_DATA, paused: false });
  vi.advanceTimersByTime(60_000);
  video.dispatchEvent(new Event('waiting'));
  vi.advanceTimersByTime(60_000);
  expect(issues).toEqual([]);
  become({ readyState: HTMLMediaElement.HAVE_CURRENT_DATA, paused: false });
  video.dispatchEvent(new Event('waiting'));
  vi.advanceTimersByTime(60_000);
  expect(issues).toEqual(['network-error timeout']);
});
