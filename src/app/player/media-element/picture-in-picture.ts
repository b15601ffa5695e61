import { signal } from '@angular/core';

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

/** For a video whose player goes. A request that is still on its way must not leave an empty window behind. */
export function releasePictureInPicture(video: HTMLVideoElement): void {
  leavePictureInPicture(video);
  video.addEventListener('enterpictureinpicture', () => leavePictureInPicture(video), { once: true });
}

function leavePictureInPicture(video: PresentedVideo): void {
  if (document.pictureInPictureElement === video) document.exitPictureInPicture().catch(() => undefined);
  else if (video.webkitPresentationMode === 'picture-in-picture') video.webkitSetPresentationMode?.('inline');
}
