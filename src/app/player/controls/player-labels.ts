/*
 * Turns numbers of the player into short texts and icon names. The functions are pure, and odd
 * input ends in a fallback text or null instead of "NaN".
 */
import { formatNumber } from '~/core/locale/formats';

/** As 5:07, from one hour on as 1:05:07. */
export function formatPlaybackTime(seconds: number | null | undefined): string {
  // The last "|| 0" catches NaN, which passes through Math.max. 43389 s give 12 hours, 3 minutes
  // and 9 seconds.
  const whole = Math.max(0, Math.floor(seconds ?? 0)) || 0;
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  const parts = hours > 0 ? [hours, twoDigits(minutes)] : [minutes];
  return [...parts, twoDigits(whole % 60)].join(':');
}

/** Rounded up, so that it adds up to the length together with the time played. Null when the length is not known. */
export function formatRemainingTime(
  positionSeconds: number,
  durationSeconds: number | null | undefined,
): string | null {
  if (!durationSeconds || !Number.isFinite(durationSeconds) || durationSeconds < 0) return null;
  // 10.2 of 100 s played reads 0:10, and 1:30 is left, together 1:40.
  return `−${formatPlaybackTime(Math.ceil(durationSeconds - Math.max(0, positionSeconds)))}`;
}

export function formatPlaybackSpeed(speed: number): string {
  return `${formatNumber(Math.round(speed * 100) / 100)}×`;
}

export function formatSubtitleDelay(seconds: number): string {
  // Rounds without the sign, so -0.04 becomes 0 and shows no minus.
  const tenths = Math.round(Math.abs(seconds) * 10);
  if (!Number.isFinite(tenths) || tenths === 0) return '0 s';
  return `${seconds < 0 ? '−' : '+'}${formatNumber(tenths / 10, 1)} s`;
}

export function formatVolume(volume: number): string {
  return `${Math.round(volume * 100)}%`;
}

export function volumeIconFor(volume: number): string {
  if (volume <= 0) return 'volume_off';
  return volume < 0.5 ? 'volume_down' : 'volume_up';
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
