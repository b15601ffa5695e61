/*
 * Drives a video element by hand and collects what `followShortcomings` tells of it in one list,
 * `reported`. Changes of state go through `become`, and time passes only by fake timers. The
 * timers must be fake before `followShortcomings` runs, since it begins its first wait at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { followShortcomings } from './stream-shortcomings';
import { CarriedCodecs } from './streaming/carried-codecs';

let video: HTMLVideoElement;
let engine: AbortController;
let carried: CarriedCodecs;
let reported: string[];

/** The element says so when something happens to it. */
function become(state: object, event: string): void {
  // These properties can't be assigned on a media element, so own ones hide them; configurable, or
  // a second `become` could not change `readyState` again.
  for (const [name, value] of Object.entries(state))
    Object.defineProperty(video, name, { value, configurable: true });
  video.dispatchEvent(new Event(event));
}

beforeEach(() => {
  vi.useFakeTimers();
  video = document.createElement('video');
  engine = new AbortController();
  carried = new CarriedCodecs();
  reported = [];
  followShortcomings(
    video,
    {
      ...{
        media: video,
        url: 'http://tv.example/1.ts',
        isLive: true,
        startTime: 0,
        player: 'html5',
        carried,
      },
      ...{ signal: engine.signal, onTracksChange: () => undefined, onRestart: () => undefined },
      onIssue: ({ code }) => reported.push(code),
    },
    {
      onWaiting: (isWaiting) => reported.push(isWaiting ? 'waits' : 'goes on'),
      onHalfMissing: (issue) => reported.push(`without ${issue?.missing}`),
    },
  );
});
afterEach(() => {
  // Takes the listeners off and stops a wait that is still pending.
  engine.abort();
  vi.useRealTimers();
});

it('does not wait forever for a server that falls silent', () => {
  become({ paused: false, readyState: HTMLMediaElement.HAVE_ENOUGH_DATA }, 'playing');
  vi.advanceTimersByTime(60_000);
  become({ readyState: HTMLMediaElement.HAVE_CURRENT_DATA }, 'waiting');
  vi.advanceTimersByTime(20_000);
  video.dispatchEvent(new Event('progress'));
  // Nothing has played and there is no address, so the limit is 30 s. The progress at 20 s starts
  // it anew: at 40 s only 20 s count, at 60 s it has run out.
  vi.advanceTimersByTime(20_000);
  expect(reported).toEqual(['goes on', 'waits']);
  vi.advanceTimersByTime(20_000);
  expect(reported).toEqual(['goes on', 'waits', 'network-error']);
});

it.each([
  ['a stream that does not tell what it has', null, 0, 0, 'without picture'],
  ['a radio station', { videoCodecs: [], audioCodecs: ['aac'] }, 0, 9, undefined],
  ['unplayable sound', { videoCodecs: ['h264'], audioCodecs: ['ac-3'] }, 360, 0, 'without sound'],
  ['a silent film', { videoCodecs: ['h264'], audioCodecs: [] }, 360, 0, undefined],
])('tells which half is missing: %s', (_, codecs, videoWidth, soundBytes, expected) => {
  carried.codecs = codecs;
  const played = { length: 1, start: () => 0, end: () => 3 };
  become({ played, videoWidth, webkitAudioDecodedByteCount: soundBytes }, 'timeupdate');
  // The same event also ends the first wait and adds 'goes on', which is left out here.
  expect(reported.filter((report) => report.startsWith('without'))).toEqual(expected ? [expected] : []);
});
