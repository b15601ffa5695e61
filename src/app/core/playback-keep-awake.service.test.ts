/*
 * Plays, pauses and hides two video elements through synthetic events and checks what the service
 * asks of the desktop host or of the browser's wake lock. The service must be started before the
 * events, as it learns of a video from its `playing` event. Calls to the host happen within the
 * event itself, so most checks follow directly; failures and wake locks arrive through promises
 * and need `settle` first.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PlaybackKeepAwakeService } from './playback-keep-awake.service';
import { standInHost } from '../../testing/desktop-host';

/**
 * A timer runs after the promise callbacks that are already due, so rejected calls and granted
 * locks have been dealt with by then.
 */
const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

describe('PlaybackKeepAwakeService', () => {
  let service: PlaybackKeepAwakeService;
  let films: HTMLVideoElement[];
  const playing = (video: HTMLVideoElement): boolean => video.dispatchEvent(new Event('playing'));
  const show = (visibility: DocumentVisibilityState): void => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(visibility);
    document.dispatchEvent(new Event('visibilitychange'));
  };

  beforeEach(() => {
    document.body.innerHTML = '<video></video><video></video>';
    films = Array.from(document.querySelectorAll('video'));
    show('visible');
    service = TestBed.inject(PlaybackKeepAwakeService);
    service.start();
  });
  afterEach(() => {
    service.stop();
    // The picture-in-picture test defines this property on the shared document; left there, it
    // would reach the tests after it.
    Reflect.deleteProperty(document, 'pictureInPictureElement');
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });

  describe('with the desktop host', () => {
    const setPlaybackKeepAwake = vi.fn<(hold: boolean) => Promise<void>>();
    const sent = (): boolean[] => setPlaybackKeepAwake.mock.calls.map(([hold]) => hold);
    beforeEach(() => {
      setPlaybackKeepAwake.mockReset().mockResolvedValue();
      standInHost({ setPlaybackKeepAwake });
    });

    it('holds until the last video has stopped', () => {
      // A second start returns at once and must not double the listeners.
      service.start();
      films.forEach(playing);
      // The other video still plays, so the wanted state stays true and nothing is sent.
      films[0].dispatchEvent(new Event('pause'));
      expect(sent()).toEqual([true]);
      films[1].dispatchEvent(new Event('ended'));
      expect(sent()).toEqual([true, false]);
      expect(service.hasPlayingVideo()).toBe(false);
    });

    it('lets a hidden window sleep, unless the video plays in a picture of its own', () => {
      playing(films[0]);
      show('hidden');
      expect(sent()).toEqual([true, false]);
      Object.defineProperty(document, 'pictureInPictureElement', { value: films[0], configurable: true });
      // The property alone triggers nothing; this event makes the service evaluate again, and the
      // element counts because it is among the playing ones.
      films[0].dispatchEvent(new Event('enterpictureinpicture', { bubbles: true }));
      expect(sent()).toEqual([true, false, true]);
    });

    it('tells the host again after a failed call', async () => {
      setPlaybackKeepAwake.mockRejectedValueOnce(new Error('busy'));
      playing(films[0]);
      // The rejection has to clear what was sent last, or the second video would find true already
      // told and send nothing.
      await settle();
      playing(films[1]);
      expect(sent()).toEqual([true, true]);
    });
  });

  it('gives a wake lock back that the browser grants too late', async () => {
    const release = vi.fn(() => Promise.resolve());
    const request = vi.fn(() => Promise.resolve({ addEventListener: vi.fn(), release }));
    vi.spyOn(window, 'navigator', 'get').mockReturnValue({ wakeLock: { request } } as unknown as Navigator);
    playing(films[0]);
    // The request is still on its way, so there is no lock to release yet; the service checks
    // again once it is granted.
    films[0].dispatchEvent(new Event('pause'));
    await settle();
    expect(release).toHaveBeenCalledOnce();

    playing(films[0]);
    await settle();
    // A lock is held by now, so another video asks for none.
    playing(films[1]);
    expect(request).toHaveBeenCalledTimes(2);
    expect(release).toHaveBeenCalledOnce();
  });
});
