/** Larger numbers are milliseconds, smaller ones seconds: it lies in the year 2286 or in April 1970. */
const FIRST_MILLISECONDS = 10_000_000_000;
const DAY_MS = 86_400_000;

const isDigits = (value: unknown): value is string => typeof value === 'string' && /^\s*\d+\s*$/.test(value);

/** A provider's time as ISO text: seconds, milliseconds or a date text. Empty when it can't be read. */
export function toIsoDate(value: unknown): string {
  const time = new Date(isDigits(value) ? timeOfNumber(Number(value)) : timeOf(value));
  return Number.isNaN(time.getTime()) ? '' : time.toISOString();
}

function timeOf(value: unknown): number {
  if (typeof value === 'number') return timeOfNumber(value);
  if (typeof value !== 'string') return NaN;
  // Databases of portals write UTC without saying so.
  const utc = /^\s*(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d(?:\.\d+)?)\s*$/.exec(value);
  return Date.parse(utc ? `${utc[1]}T${utc[2]}Z` : value);
}

function timeOfNumber(value: number): number {
  return value > FIRST_MILLISECONDS ? value : value * 1000;
}

/** When a title was added, in milliseconds; 0 when unknown, or more than a day ahead and so made up. */
export function normalizeTimestampMs(value: unknown, now = Date.now()): number {
  if (typeof value !== 'number' && !isDigits(value)) return 0;
  const number = Number(value);
  const time = number >= FIRST_MILLISECONDS ? number : number * 1000;
  return time > 0 && time <= now + DAY_MS ? time : 0;
}
