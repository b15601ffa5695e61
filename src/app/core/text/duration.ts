import { firstTold, readSeconds } from '~common/portals/fields';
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

/** A provider's duration in our own words, or in its own where they can't be read. */
export function describeDuration(given: unknown, seconds?: unknown): string {
  const text = firstTold(given);
  // A bare number may be anything.
  const written = /[:hm]/.test(text) ? readSeconds(text) : 0;
  return formatDuration(written || Number(seconds)) || text;
}
