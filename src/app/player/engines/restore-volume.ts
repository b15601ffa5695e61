import { readStoredVolume } from '../controller/player-preferences';
import { setMediaElementVolume } from '../media-element/media-element';

/** Behind a muted player, so that its own mute button brings the sound back. */
const VOLUME_AFTER_MUTE = 0.5;

/** Makes a player as loud as the user left the last one. */
export function restoreVolume(element: HTMLMediaElement): void {
  setMediaElementVolume(element, readStoredVolume());
  if (element.muted) element.volume = VOLUME_AFTER_MUTE;
}
