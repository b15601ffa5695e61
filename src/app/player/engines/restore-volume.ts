import { hasStoredVolume, readStoredVolume } from '../controller/player-preferences';
import { setMediaElementVolume } from '../media-element/media-element';

/** Behind a muted player, so that its own mute button brings the sound back. */
const VOLUME_AFTER_MUTE = 0.5;

/** Makes a player as loud as the user left the last one; the other volume is for users who never set any. */
export function restoreVolume(element: HTMLMediaElement, otherwise: number): void {
  setMediaElementVolume(element, hasStoredVolume() ? readStoredVolume() : otherwise);
  if (element.muted) element.volume = VOLUME_AFTER_MUTE;
}
