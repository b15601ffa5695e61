/*
 * Turns unknown values into a subtitle style or delay that is within range, falling back to the
 * default instead of throwing.
 */
import type { SubtitleStyle } from '~common/players/player-records';

export const DEFAULT_SUBTITLE_STYLE: Readonly<SubtitleStyle> = { sizePercent: 100, color: null };

/** A valid style of whatever was stored or chosen. */
export function normalizeSubtitleStyle(value: unknown): SubtitleStyle {
  // Object() makes an empty object of null and undefined, so taking the fields apart can't throw.
  const { sizePercent, color } = Object(value) as Record<string, unknown>;
  return {
    sizePercent: Number.isFinite(sizePercent)
      ? clamp(Math.round(sizePercent as number), 25, 400)
      : DEFAULT_SUBTITLE_STYLE.sizePercent,
    color: typeof color === 'string' && /^#[\da-f]{6}$/i.test(color) ? color.toLowerCase() : null,
  };
}

export function isDefaultSubtitleStyle({ sizePercent, color }: SubtitleStyle): boolean {
  return sizePercent === DEFAULT_SUBTITLE_STYLE.sizePercent && color === null;
}

/** At most a minute either way, in whole milliseconds. */
export function normalizeSubtitleDelay(seconds: number): number {
  // Rounding -0.0004 gives -0, which the inner "|| 0" turns into plain 0.
  return Number.isFinite(seconds) ? Math.round(clamp(seconds, -60, 60) * 1000) / 1000 || 0 : 0;
}

function clamp(value: number, lowest: number, highest: number): number {
  return Math.min(highest, Math.max(lowest, value));
}
