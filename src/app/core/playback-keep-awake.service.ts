import { DOCUMENT, inject, Injectable } from '@angular/core';
import { desktopBridge } from '~/core/bridge/bridge-access';

/** Each of these ends the playing of a media element. */
const PLAYBACK_STOP_EVENTS = ['pause', 'ended', 'emptied', 'error'] as const;

const PICTURE_IN_PICTURE_EVENTS = ['enterpictureinpicture', 'leavepictureinpicture'] as const;

/**
 * Keeps the machine awake while a video plays and can be seen, or something is recorded. It notices every video element
 * of the page by itself; other players tell it.
 */
@Injectable({ providedIn: 'root' })
export class PlaybackKeepAwakeService {
  private readonly document = inject(DOCUMENT);
  /** Ends the listening of this service, and that to each playing video. */
  private listening?: AbortController;
  private readonly playing = new Map<EventTarget, AbortController>();
  /** Players without a video element. */
  private readonly others = new Set<object>();
  private isRecording = false;

  /** What the desktop host was told last; undefined makes the next evaluation tell it again. */
  private sentToHost?: boolean;
  private wakeLock?: WakeLockSentinel;
  private isRequesting = false;
  private isRetryQueued = false;

  hasPlayingVideo(): boolean {
    return this.playing.size > 0 || this.others.size > 0;
  }

  /** For players that draw their picture themselves. */
  setPlaying(player: object, isPlaying: boolean): void {
    if (isPlaying === this.others.has(player)) return;
    if (isPlaying) this.others.add(player);
    else this.others.delete(player);
    this.update();
  }

  /** Also of what nobody watches. */
  setRecording(isRecording: boolean): void {
    this.isRecording = isRecording;
    this.update();
  }

  start(): void {
    if (this.listening) return;
    this.listening = new AbortController();
    const { signal } = this.listening;
    const update = (): void => this.update();
    // Media events don't bubble, but they pass the document on their way down.
    this.document.addEventListener('playing', (event) => this.track(event.target), { capture: true, signal });
    for (const name of PICTURE_IN_PICTURE_EVENTS) {
      this.document.addEventListener(name, update, { capture: true, signal });
    }
    this.document.addEventListener('visibilitychange', update, { signal });
  }

  stop(): void {
    this.listening?.abort();
    this.listening = undefined;
    for (const video of [...this.playing.keys()]) this.untrack(video);
  }

  private track(target: EventTarget | null): void {
    if (!(target instanceof HTMLVideoElement) || this.playing.has(target)) return;
    const listening = new AbortController();
    this.playing.set(target, listening);
    for (const name of PLAYBACK_STOP_EVENTS) {
      target.addEventListener(name, () => this.untrack(target), { signal: listening.signal });
    }
    this.update();
  }

  private untrack(video: EventTarget): void {
    this.playing.get(video)?.abort();
    if (this.playing.delete(video)) this.update();
  }

  private shouldHold(): boolean {
    const { pictureInPictureElement, visibilityState } = this.document;
    if (!this.hasPlayingVideo() && !this.isRecording) return false;
    return (
      visibilityState === 'visible' ||
      (!!pictureInPictureElement && this.playing.has(pictureInPictureElement))
    );
  }

  private update(): void {
    const hold = this.shouldHold();
    const bridge = desktopBridge();
    if (bridge?.setPlaybackKeepAwake) {
      if (hold === this.sentToHost) return;
      this.sentToHost = hold;
      bridge.setPlaybackKeepAwake(hold).catch(() => (this.sentToHost = undefined));
    } else if (hold) {
      void this.acquireWakeLock();
    } else {
      this.releaseWakeLock();
    }
  }

  private async acquireWakeLock(): Promise<void> {
    if (this.wakeLock) return;
    if (this.isRequesting) {
      this.isRetryQueued = true;
      return;
    }
    // Missing in older browsers and on pages served over plain http.
    const browser: { wakeLock?: WakeLock } | undefined = this.document.defaultView?.navigator;
    if (!browser?.wakeLock) return;

    this.isRequesting = true;
    let lock: WakeLockSentinel | undefined;
    try {
      lock = await browser.wakeLock.request('screen');
    } catch {
      // Refused, for example while the window is hidden or the battery is low.
    }
    this.isRequesting = false;
    const isRetryQueued = this.isRetryQueued;
    this.isRetryQueued = false;

    if (lock) {
      this.wakeLock = lock;
      // The browser takes it back by itself when the window is hidden.
      lock.addEventListener('release', () => {
        if (this.wakeLock === lock) this.wakeLock = undefined;
      });
      if (!this.shouldHold()) this.releaseWakeLock();
    } else if (isRetryQueued) {
      this.update();
    }
  }

  private releaseWakeLock(): void {
    const lock = this.wakeLock;
    this.wakeLock = undefined;
    lock?.release().catch(() => undefined);
  }
}
