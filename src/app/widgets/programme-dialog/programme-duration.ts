import { formatDuration } from '~/core/text/duration';
import { formatUnit, isInEnglish } from '~/core/locale/formats';

const MINUTE_MS = 60_000;

/** "45 min", "1h 35m" or "2h"; null when one of the times is not known, or wrong. */
export function programmeDuration(startMs: number, stopMs: number): string | null {
  const minutes = Math.round((stopMs - startMs) / MINUTE_MS);
  if (!(minutes >= 0)) return null;
  if (minutes < 60) return formatUnit(minutes, 'minute');
  // Other languages have no shorter way.
  if (!isInEnglish()) return formatDuration(minutes * 60);
  const rest = minutes % 60;
  return rest === 0 ? `${minutes / 60}h` : `${Math.floor(minutes / 60)}h ${rest}m`;
}
