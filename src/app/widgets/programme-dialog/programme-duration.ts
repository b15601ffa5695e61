const MINUTE_MS = 60_000;

/** "45 min", "1h 35m" or "2h"; null when one of the times is not known, or wrong. */
export function programmeDuration(startMs: number, stopMs: number): string | null {
  const minutes = Math.round((stopMs - startMs) / MINUTE_MS);
  if (!(minutes >= 0)) return null;
  if (minutes < 60) return `${minutes} min`;
  const rest = minutes % 60;
  return rest === 0 ? `${minutes / 60}h` : `${Math.floor(minutes / 60)}h ${rest}m`;
}
