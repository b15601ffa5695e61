/** What keys do to a player, and what they can do now. */
export interface PlayerKeyHandlers {
  isAvailable(): boolean;
  /** Takes no keys while something covers it. */
  hostElement?(): Element | null;
  canTogglePaused(): boolean;
  canSeek(): boolean;
  canAdjustVolume(): boolean;
  togglePaused(): void;
  seekBy(seconds: number): void;
  /** From -1 to 1. */
  adjustVolume(delta: number): void;
}

export type PlaybackKey = 'play' | 'left' | 'right' | 'up' | 'down';

const SEEK_SECONDS = 5;
const VOLUME_STEP = 0.05;

/** What a key of a keyboard or a remote control does; null when the player can't now, so that others may act on it. */
export function playbackKeyAction(key: PlaybackKey, player: PlayerKeyHandlers): (() => void) | null {
  const sign = key === 'left' || key === 'down' ? -1 : 1;
  switch (key) {
    case 'play':
      return player.canTogglePaused() ? () => player.togglePaused() : null;
    case 'left':
    case 'right':
      return player.canSeek() ? () => player.seekBy(sign * SEEK_SECONDS) : null;
    case 'up':
    case 'down':
      return player.canAdjustVolume() ? () => player.adjustVolume(sign * VOLUME_STEP) : null;
  }
}
