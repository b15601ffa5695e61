import { signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';

/** The vendor's interface that some browsers had first. */
interface PresentedVideo extends HTMLVideoElement {
  webkitPresentationMode?: string;
  webkitSetPresentationMode?(mode: 'inline'): void;
}

export interface PictureInPictureState {
  isActive: boolean;
  isSupported: boolean;
  /** Whether it could be entered or left at this moment. */
  canToggle: boolean;
}

/** Takes one video into picture-in-picture and back, one request at a time. */
export class PictureInPicture {
  private readonly isPending = signal(false);

  stateOf(video: HTMLVideoElement): PictureInPictureState {
    const isActive = document.pictureInPictureElement === video;
    const isSupported = isActive || (document.pictureInPictureEnabled && !video.disablePictureInPicture);
    const isReady = isActive || video.readyState >= HTMLMediaElement.HAVE_METADATA;
    return { isActive, isSupported, canToggle: isSupported && isReady && !this.isPending() };
  }

  async toggle(video: HTMLVideoElement): Promise<void> {
    const { isActive, canToggle } = this.stateOf(video);
    if (!canToggle) return;
    this.isPending.set(true);
    try {
      await (isActive ? document.exitPictureInPicture() : video.requestPictureInPicture());
    } catch {
      // Refused: it stays where it is.
    }
    this.isPending.set(false);
  }
}

/** So long the window waits for the next player, or for the next word of it. */
const HAND_OVER_MS = 10_000;
const handOver = new RestartableTimer();
const released = new WeakSet<Element>();

/**
 * For a video whose player goes. Its window stays for a while if `place` does: then another episode or channel may
 * follow there. A request that is still on its way must not leave an empty window behind.
 */
export function releasePictureInPicture(video: HTMLVideoElement, place: Element): void {
  const leave = (): void => leavePictureInPicture(video);
  video.addEventListener('enterpictureinpicture', leave, { once: true });
  if (document.pictureInPictureElement !== video) {
    leave();
    return;
  }
  released.add(video);
  setTimeout(() => place.isConnected || leave());
  handOver.start(HAND_OVER_MS, leave);
}

/** For a stream that will be tried again after this time. */
export function keepPictureInPicture(pauseMs: number): void {
  const { pictureInPictureElement: video } = document;
  if (!video || !released.has(video)) return;
  handOver.start(pauseMs + HAND_OVER_MS, () => leavePictureInPicture(video as HTMLVideoElement));
}

/** Goes on in the window of the player before this one. Only an open window can be had without a click of the user. */
export function inheritPictureInPicture(video: HTMLVideoElement): void {
  const { pictureInPictureElement: before } = document;
  if (before && released.has(before)) video.requestPictureInPicture().catch(() => undefined);
}

function leavePictureInPicture(video: PresentedVideo): void {
  if (document.pictureInPictureElement === video) document.exitPictureInPicture().catch(() => undefined);
  else if (video.webkitPresentationMode === 'picture-in-picture') video.webkitSetPresentationMode?.('inline');
}
