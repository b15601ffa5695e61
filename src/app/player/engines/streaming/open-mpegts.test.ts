import mpegts from 'mpegts.js';
import { afterEach, expect, it, vi } from 'vitest';
import { openMpegTs } from './open-mpegts';
import type { StreamAnswer } from './stream-answer';

afterEach(() => {
  // Fake time would otherwise leak into whatever test runs next.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('does not wait forever for a server that falls silent', async () => {
  vi.useFakeTimers();
  const library = { on: vi.fn(), attachMediaElement: vi.fn(), load: vi.fn(), destroy: vi.fn() };
  // Without this feature openMpegTs gives up with null before a player is made.
  vi.spyOn(mpegts, 'getFeatureList').mockReturnValue({ ...mpegts.getFeatureList(), mseLivePlayback: true });
  vi.spyOn(mpegts, 'createPlayer').mockReturnValue(library as unknown as mpegts.Player);
  const media = document.createElement('video');
  const become = (readyState: number): void => {
    // Both are getters on the prototype, so the element gets properties of its own; being
    // configurable, they can be set again later.
    Object.defineProperties(media, {
      readyState: { value: readyState, configurable: true },
      paused: { value: false, configurable: true },
    });
  };
  const engine = new AbortController();
  const issues: string[] = [];
  await openMpegTs(
    {
      ...{ media, url: 'http://tv.example/1.ts', isLive: true, startTime: 0 },
      ...{ player: 'html5', signal: engine.signal, onTracksChange: () => undefined },
      onIssue: ({ code, mpegTs }) => issues.push(`${code} ${mpegTs?.failure}`),
    },
    {} as StreamAnswer,
  );
  become(HTMLMediaElement.HAVE_ENOUGH_DATA);
  vi.advanceTimersByTime(60_000);
  media.dispatchEvent(new Event('waiting'));
  vi.advanceTimersByTime(60_000);
  expect(issues).toEqual([]);
  become(HTMLMediaElement.HAVE_CURRENT_DATA);
  media.dispatchEvent(new Event('waiting'));
  vi.advanceTimersByTime(60_000);
  expect(issues).toEqual(['network-error timeout']);
  engine.abort();
});
