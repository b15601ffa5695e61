const MINUTE_MS = 60_000;

/** "45 min", "1h 35m" or "2h"; null when the times can't be read. */
export function programmeDuration(start?: string | null, stop?: string | null): string | null {
  if (!start || !stop) return null;
  const minutes = Math.round((Date.parse(stop) - Date.parse(start)) / MINUTE_MS);
  if (Number.isNaN(minutes)) return null;
  if (minutes < 60) return `${minutes} min`;
  const rest = minutes % 60;
  return rest === 0 ? `${minutes / 60}h` : `${Math.floor(minutes / 60)}h ${rest}m`;
}
