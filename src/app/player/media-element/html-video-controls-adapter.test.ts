/*
 * Checks the adapter between the shared controls and a video element, using a real element whose
 * properties are overlaid with fixed values. Tests attach such a video, send commands or change
 * the fakes, and then read the adapter's signals. A new adapter is made before each test, while
 * the episodes signal is shared and never changed.
 */
import { signal } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import type { SeriesNavigationState } from '../controller/hosted-player';
import { createDefaultPlayerState, DEFAULT_PLAYER_CAPABILITIES } from '../controller/player-controller';
import { HtmlVideoControlsAdapter } from './html-video-controls-adapter';

/**
 * Stands in for `TimeRanges`; the ranges begin at 0 and differ only in their ends.
 */
const ranges = (...ends: number[]) => ({
  length: ends.length,
  start: () => 0,
  end: (at: number) => ends[at],
});

/**
 * Can be looped over repeatedly and listened to, as a real list of text tracks can.
 */
const trackList = (...tracks: object[]) =>
  Object.assign(new EventTarget(), { [Symbol.iterator]: () => tracks.values() });

/** The test browser plays nothing, so the element says what a test wants. */
function videoWith(values: object): HTMLVideoElement {
  const video = document.createElement('video');
  const usual = { seekable: ranges(100), buffered: ranges(30), textTracks: trackList() };
  for (const [name, value] of Object.entries({ ...usual, ...values })) {
    // An own property hides the getter of the prototype. It is writable so that the adapter can
    // set values such as `currentTime`.
    Object.defineProperty(video, name, { value, writable: true, configurable: true });
  }
  return video;
}

/**
 * There is a next episode, so a test that sees none proves that the adapter withheld it.
 */
const episodes = signal<SeriesNavigationState | null>({
  canPrevious: false,
  canNext: true,
  autoplayEnabled: true,
});
let adapter: HtmlVideoControlsAdapter;
beforeEach(() => (adapter = new HtmlVideoControlsAdapter(episodes)));

it('has nothing to tell without a video', () => {
  const video = videoWith({ duration: 100 });
  adapter.attach(video);
  expect(adapter.state().durationSeconds).toBe(100);
  adapter.detach();
  // Without a video the command is dropped, so the position of the detached one stays 0.
  adapter.commands.seekTo(5);
  expect(adapter.state()).toEqual(createDefaultPlayerState());
  expect(adapter.capabilities()).toEqual(DEFAULT_PLAYER_CAPABILITIES);
  expect(video.currentTime).toBe(0);
});

it('takes a stream without an end for live: no length, no seeking, no episodes', () => {
  adapter.attach(videoWith({ duration: Infinity }));
  expect(adapter.state()).toMatchObject({
    isLive: true,
    durationSeconds: null,
    canSeek: false,
    canNextEpisode: false,
  });
  expect(adapter.capabilities()).toMatchObject({ seek: false, seriesNavigation: false, volume: true });
});

// Targets beyond the video end at its borders, 140 at 100 and -3 at 0; NaN leaves the position at
// 7.
it.each([
  [140, 100],
  [-3, 0],
  [NaN, 7],
])('seeks to %d as %d', (target, place) => {
  const video = videoWith({ duration: 100, currentTime: 7 });
  adapter.attach(video);
  adapter.commands.seekTo(target);
  expect(video.currentTime).toBe(place);
});

it('mutes at volume 0 and only then', async () => {
  const video = videoWith({ duration: 100 });
  adapter.attach(video);
  for (const volume of [0, 0.4]) {
    adapter.commands.setVolume(volume);
    // The state follows only after the command has been awaited, hence the polling.
    await expect.poll(() => adapter.state().volume).toBe(volume);
    expect(video.muted).toBe(volume === 0);
  }
});

it('keeps subtitles above the controls where no style does, also the next ones', () => {
  const [first, placed, next] = [{ line: 'auto' }, { line: 0 }, { line: 'auto' }];
  const track = Object.assign(new EventTarget(), { activeCues: [first, placed] });
  // Said before there is a video: the adapter has to remember it and apply it on attaching.
  adapter.makeRoomForControls(true);
  adapter.attach(videoWith({ clientHeight: 500, textTracks: trackList(track) }));
  // The first cue is no longer active from here on, yet it must get its 'auto' back at the end.
  // The cue with a line of its own is never moved.
  track.activeCues = [next];
  track.dispatchEvent(new Event('cuechange'));
  expect([first.line, placed.line, next.line]).toEqual([-4, 0, -4]);
  adapter.makeRoomForControls(false);
  expect([first.line, placed.line, next.line]).toEqual(['auto', 0, 'auto']);
});

it('outlives hooks that fail', () => {
  const fail = () => {
    throw new Error('The library was ended');
  };
  // The failing getters give way to defaults, the length to the element's own 100. The failing
  // setter must not surface as an unhandled rejection.
  adapter.attach(videoWith({ duration: 100 }), {
    ...{ getAudioTracks: fail, setAudioTrack: fail },
    ...{ getDuration: fail, isAutoQualityEnabled: fail },
  });
  adapter.commands.setAudioTrack(1);
  expect(adapter.state()).toMatchObject({
    audioTracks: [],
    durationSeconds: 100,
    qualityAutoEnabled: true,
  });
});

it('measures the frame rate between two samples that lie far enough apart', () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1000);
  const quality = { totalVideoFrames: 50, droppedVideoFrames: 0 };
  const video = videoWith({
    paused: false,
    readyState: 4,
    currentTime: 20,
    getVideoPlaybackQuality: () => quality,
  });
  adapter.attach(video);
  // Moves the clock on, sets the frame counts and takes a sample.
  const rateAfter = (milliseconds: number, total: number, dropped: number) => {
    clock.mockReturnValue(clock() + milliseconds);
    Object.assign(quality, { totalVideoFrames: total, droppedVideoFrames: dropped });
    return adapter.streamStats.sample()?.fps;
  };
  expect(rateAfter(0, 50, 0)).toBeNull();
  // 52 more frames, of which 2 were dropped, leave 50 shown in 2 seconds: 25 per second.
  expect(rateAfter(2000, 102, 2)).toBe(25);
  // 200 ms after the last sample is too soon for a rate.
  expect(rateAfter(200, 107, 2)).toBeNull();
  adapter.streamStats.reset();
  // After a reset there is nothing to compare with, although a whole second has passed.
  expect(rateAfter(1000, 130, 2)).toBeNull();
  // The buffer ends at 30 and the position is 20, which leaves 10 seconds.
  expect(adapter.streamStats.sample()).toMatchObject({ bufferedAheadSeconds: 10, totalFrames: 130 });
  // Else the clock would stand still for whatever runs next.
  clock.mockRestore();
});
