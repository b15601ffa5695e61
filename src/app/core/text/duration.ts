import { formatUnit } from '../locale/formats';

/** Such as "48 min" or "1 h 52 min"; empty for less than half a minute. */
export function formatDuration(seconds: number | null | undefined): string {
  const minutes = Math.round((seconds ?? 0) / 60);
  if (!(minutes > 0)) return '';
  const hours = Math.floor(minutes / 60);
  return [hours && formatUnit(hours, 'hour'), minutes % 60 && formatUnit(minutes % 60, 'minute')]
    .filter(Boolean)
    .join(' ');
}

/** Seconds from what a provider gives as a duration: seconds, "1h 30min", "01:30:15" or "42:10". 0 when unreadable. */
export function parseDurationSeconds(value: number | string | null | undefined): number {
  if (typeof value !== 'string') return value || 0;
  const words = /(?:(\d+)\s*h[a-zA-Z]*)?\s*(\d+)\s*m/.exec(value);
  if (words) return Number(words[1] ?? 0) * 3600 + Number(words[2]) * 60;
  const parts = value.split(':').map(Number);
  return parts.length > 3 ? 0 : parts.reduce((seconds, part) => seconds * 60 + part, 0) || 0;
}

/** A provider's duration in our own words, or in its own where they can't be read. */
export function describeDuration(text: string, seconds?: unknown): string {
  // A bare number may be anything.
  const written = /[:hm]/.test(text) ? parseDurationSeconds(text) : 0;
  return formatDuration(written || Number(seconds)) || text;
}
