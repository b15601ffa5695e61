/** In epoch seconds. */
interface ArchiveTimes {
  start: number;
  /** Null while nobody knows it. */
  end: number | null;
  now: number;
}

/** `{utc}`, `${start}`, `{utc:Y-m-d}`, `{duration:60}`. */
const PLACEHOLDER = /\$?\{([^{}:]+)(?::([^{}]+))?\}/g;

/** What lists call the times. */
const TIMES: Partial<Record<string, keyof ArchiveTimes>> = {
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
  const { start, end, now } = times;
  const moment = TIMES[name];
  if (moment) {
    const seconds = times[moment];
    return seconds !== null && format ? formatDate(seconds, format) : seconds;
  }
  if (name === 'duration') return end === null ? null : inUnits(end - start, format);
  if (name === 'offset') return inUnits(now - start, format);
  return /^[YmdHMS]$/.test(name) ? formatDate(start, name) : null;
}

/** The format says how many seconds a unit has. */
function inUnits(seconds: number, format = '1'): number | null {
  const unit = Number(format);
  return unit > 0 ? Math.floor(seconds / unit) : null;
}

/** In the local time, as providers expect it. */
function formatDate(seconds: number, format: string): string {
  const date = new Date(seconds * 1000);
  const parts: Partial<Record<string, number>> = {
    Y: date.getFullYear(),
    m: date.getMonth() + 1,
    d: date.getDate(),
    H: date.getHours(),
    M: date.getMinutes(),
    S: date.getSeconds(),
  };
  return format.replace(/[YmdHMS]/g, (letter) => String(parts[letter]).padStart(2, '0'));
}
