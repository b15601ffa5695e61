/*
 * Checks that an open picture-in-picture window passes to the next player, and that it closes when
 * none takes it over. The fakes for the document and the videos share one variable, which holds
 * the video in the window, and fake timers let the waiting time pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { inheritPictureInPicture, releasePictureInPicture } from './picture-in-picture';

let floating: HTMLVideoElement | null;
const page = document as unknown as { exitPictureInPicture?: () => Promise<void> };

function createVideo(): HTMLVideoElement {
  const video = document.createElement('video');
  video.requestPictureInPicture = async () => {
    floating = video;
    return {} as PictureInPictureWindow;
  };
  return video;
}

beforeEach(() => {
  vi.useFakeTimers();
  Object.defineProperty(document, 'pictureInPictureElement', { get: () => floating, configurable: true });
  page.exitPictureInPicture = async () => void (floating = null);
});
afterEach(() => {
  vi.useRealTimers();
  Reflect.deleteProperty(document, 'pictureInPictureElement');
  delete page.exitPictureInPicture;
});

it('the next player in the same place goes on in the window of the one before', () => {
  const [before, next] = [createVideo(), createVideo()];
  floating = before;
  inheritPictureInPicture(next);
  // Nothing was released yet, so the new video does not ask for the window.
  expect(floating).toBe(before);
  releasePictureInPicture(before, document.body);
  vi.advanceTimersByTime(3000);
  inheritPictureInPicture(next);
  // The wait begun by the release runs out here, but it closes the window only if the old video is
  // still in it.
  vi.advanceTimersByTime(60_000);
  expect(floating).toBe(next);
});

// The new div was never put into the page, so the check right after the release closes the window.
// The body stays connected, which leaves it open until the 10 seconds are over.
it.each([
  ['at once with the page', document.createElement('div'), [false, false]],
  ['after a while when nothing follows', document.body, [true, false]],
])('the window closes %s', (_, place, expected) => {
  floating = createVideo();
  releasePictureInPicture(floating, place);
  const isOpen = [100, 10_000].map((passed) => {
    vi.advanceTimersByTime(passed);
    return floating !== null;
  });
  expect(isOpen).toEqual(expected);
});
