import { type Signal, signal } from '@angular/core';
import type { PlayerStatus } from '../controller/player-controller';

/** After each of these the element may report something else. */
export const PLAYER_MEDIA_EVENTS = [
  ...['loadstart', 'emptied', 'progress', 'stalled', 'seeking', 'seeked', 'play', 'pause', 'timeupdate'],
  ...['durationchange', 'volumechange', 'ratechange', 'loadedmetadata', 'loadeddata', 'canplay', 'ended'],
  ...['waiting', 'playing', 'error', 'enterpictureinpicture', 'leavepictureinpicture'],
] as const;

export function mediaElementStatus(element: HTMLMediaElement): PlayerStatus {
  if (element.error) return 'error';
  if (element.ended) return 'ended';
  if (element.networkState === HTMLMediaElement.NETWORK_EMPTY) return 'idle';
  if (element.paused) return 'paused';
  return isWaitingForData(element) ? 'loading' : 'playing';
}

export function isWaitingForData(element: HTMLMediaElement): boolean {
  return !element.paused && !element.ended && element.readyState < HTMLMediaElement.HAVE_FUTURE_DATA;
}

/** The browser may want a click of the user first. Then the element stays paused. */
export function playMediaElement(element: HTMLMediaElement): void {
  element.play().catch(() => undefined);
}

/** Goes to a place within the duration, as far as that is known. */
export function seekMediaElement(element: HTMLMediaElement, seconds: number, duration: number): void {
  if (!Number.isFinite(seconds)) return;
  const end = Number.isFinite(duration) ? duration : seconds;
  element.currentTime = Math.max(0, Math.min(end, seconds));
}

/** From 0, which mutes, to 1. */
export function setMediaElementVolume(element: HTMLMediaElement, volume: number): void {
  if (!Number.isFinite(volume)) return;
  element.volume = Math.min(1, Math.max(0, volume));
  element.muted = volume <= 0;
}

let volumeAnswer: Signal<boolean> | undefined;

/** False on telephones and tablets that leave the volume to their own buttons. They can only be muted. */
export function canSetMediaVolume(): boolean {
  volumeAnswer ??= askForVolume();
  return volumeAnswer();
}

function askForVolume(): Signal<boolean> {
  const element = document.createElement('audio');
  element.volume = 0.5;
  const answer = signal(element.volume === 0.5);
  // Some take the value at first, and go back to their own.
  setTimeout(() => answer.set(element.volume === 0.5));
  return answer.asReadonly();
}

/** Else the browser may go on loading, and the provider counts one viewer more than there are. */
export function emptyMediaElement(element: HTMLMediaElement): void {
  element.removeAttribute('src');
  element.load();
}

/** As heard: 0 while muted. */
export function mediaElementVolume({ muted, volume }: HTMLMediaElement): number {
  return muted ? 0 : volume;
}
