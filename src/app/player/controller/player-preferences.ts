import { signal } from '@angular/core';
import type { SubtitleStyle } from '~common/players/player-records';
import {
  readLocalJson,
  readLocalText,
  removeLocal,
  writeLocalJson,
  writeLocalText,
} from '~/core/storage/local-storage';
import { isDefaultSubtitleStyle, normalizeSubtitleStyle } from './subtitle-style';

// What all players share, whichever engine plays.

const VOLUME = 'volume';
const SUBTITLE_STYLE = 'subtitleStyle';

/** From 0 to 1; full when nothing usable is stored. */
export function readStoredVolume(): number {
  const text = readLocalText(VOLUME)?.trim();
  const volume = text ? Number(text) : NaN;
  return Number.isNaN(volume) ? 1 : Math.min(1, Math.max(0, volume));
}

/** Whether the user ever set one. */
export function hasStoredVolume(): boolean {
  return readLocalText(VOLUME) !== null;
}

export function storeVolume(volume: number): void {
  writeLocalText(VOLUME, String(volume));
  volumeHere.set(volume);
}

const volumeHere = signal(readStoredVolume());
/** Follows what the user does to any player of this window. */
export const heardVolume = volumeHere.asReadonly();

export function loadSubtitleStyle(): SubtitleStyle {
  return normalizeSubtitleStyle(readLocalJson(SUBTITLE_STYLE));
}

export function saveSubtitleStyle(style: SubtitleStyle): void {
  const valid = normalizeSubtitleStyle(style);
  if (isDefaultSubtitleStyle(valid)) removeLocal(SUBTITLE_STYLE);
  else writeLocalJson(SUBTITLE_STYLE, valid);
}
