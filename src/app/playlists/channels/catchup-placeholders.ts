import { formatPortalDateTime } from '~/core/portals/portal-time';

/** In epoch seconds. */
interface ArchiveTimes {
  start: number;
  /** Null while nobody knows it. */
  end: number | null;
  now: number;
  /** That of the server, where it is known: dates are written in it. */
  timeZone?: string;
}

/** `{utc}`, `${start}`, `{utc:Y-m-d}`, `{duration:60}`. */
const PLACEHOLDER = /\$?\{([^{}:]+)(?::([^{}]+))?\}/g;

/** What lists call the times. */
const TIMES: Partial<Record<string, 'start' | 'end' | 'now'>> = {
  utc: 'start',
  start: 'start',
  utcend: 'end',
  end: 'end',
  lutc: 'now',
  now: 'now',
  timestamp: 'now',
};

export function hasPlaceholders(address: string): boolean {
  return address.search(PLACEHOLDER) >= 0;
}

/** Null when one of the placeholders is unknown: a server would take it for a wrong time, or play the live picture. */
export function fillPlaceholders(address: string, times: ArchiveTimes): string | null {
  let isComplete = true;
  const filled = address.replace(PLACEHOLDER, (_text, name: string, format?: string) => {
    const value = valueOf(name, format, times);
    isComplete &&= value !== null;
    return String(value);
  });
  return isComplete ? filled : null;
}

function valueOf(name: string, format: string | undefined, times: ArchiveTimes): string | number | null {
  const { start, end, now, timeZone } = times;
  const moment = TIMES[name];
  if (moment) {
    const seconds = times[moment];
    return seconds !== null && format ? formatDate(seconds, format, timeZone) : seconds;
  }
  if (name === 'duration') return end === null ? null : inUnits(end - start, format);
  if (name === 'offset') return inUnits(now - start, format);
  return /^[YmdHMS]$/.test(name) ? formatDate(start, name, timeZone) : null;
}

/** The format says how many seconds a unit has. */
function inUnits(seconds: number, format = '1'): number | null {
  const unit = Number(format);
  return unit > 0 ? Math.floor(seconds / unit) : null;
}

/** In the local time unless that of the server is known. */
function formatDate(seconds: number, format: string, timeZone?: string): string {
  const [Y, m, d, H, M] = formatPortalDateTime(seconds, timeZone).split(/[:-]/);
  const S = String(Math.floor(seconds) % 60).padStart(2, '0');
  const parts: Partial<Record<string, string>> = { Y, m, d, H, M, S };
  return format.replace(/[YmdHMS]/g, (letter) => parts[letter] ?? letter);
}
