/*
 * Lets the keyboard control a plain video element. Each action reads the current state of the
 * video when it is called and changes it through the shared media element functions, so the only
 * state kept here is the volume to return to after muting.
 */
import { PlayerShortcuts } from '../controls/keys/player-shortcuts';
import {
  mediaElementVolume,
  playMediaElement,
  seekMediaElement,
  setMediaElementVolume,
} from './media-element';

export interface ShortcutPlayer {
  video: HTMLVideoElement;
  /** Takes no keys while something covers it. */
  surface: Element;
  isAvailable(): boolean;
  isLive(): boolean;
  /** In seconds. */
  duration(): number;
  toggleFullscreen(): void;
  /** Tells whether Escape closed something. */
  onEscape?(): boolean;
}

/** The keyboard shortcuts of an engine that draws its own controls. They count until `signal` is aborted. */
export function attachWebPlayerShortcuts(player: ShortcutPlayer, signal: AbortSignal): void {
  const { video } = player;
  const shortcuts = new PlayerShortcuts();
  // Needed when the volume itself is 0, for then the element has no earlier value to offer. Muting
  // by key leaves the element's volume alone, so 0.8 comes back as 0.8.
  let audibleVolume = 0.5;
  shortcuts.attach({
    hostElement: () => player.surface,
    isAvailable: () => player.isAvailable(),
    canTogglePaused: () => true,
    // The duration is NaN until it is known and can be infinite for a stream without an end.
    canSeek: () => !player.isLive() && Number.isFinite(player.duration()) && player.duration() > 0,
    canAdjustVolume: () => true,
    canToggleFullscreen: () => true,
    togglePaused: () => (video.paused ? playMediaElement(video) : video.pause()),
    seekBy: (seconds) => seekMediaElement(video, video.currentTime + seconds, player.duration()),
    // Counts from what is heard: a video muted at 0.8 and raised by 0.1 goes on at 0.1, with
    // sound.
    adjustVolume: (delta) => setMediaElementVolume(video, mediaElementVolume(video) + delta),
    toggleMute: () => {
      if (mediaElementVolume(video) === 0) return setMediaElementVolume(video, video.volume || audibleVolume);
      audibleVolume = video.volume;
      video.muted = true;
    },
    toggleFullscreen: () => player.toggleFullscreen(),
    onEscape: () => player.onEscape?.() ?? false,
  });
  signal.addEventListener('abort', () => shortcuts.detach());
}
