import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';

// The zone of a portal is an IANA name, "UTC", or "UTC+hh:mm" and "UTC-hh:mm" where it gives only its clock.

const MINUTE_MS = 60_000;

/** The zone that the server names, or the one its clock shows where the two differ: its guide follows the clock. */
export function portalTimeZone(server: XtreamAccountInfo['server_info'] | null): string | undefined {
  const named = toTrimmedString(server?.timezone);
  const wallClock = parseWallClock(toTrimmedString(server?.time_now));
  const now = Number(toTrimmedString(server?.timestamp_now)) * 1000;
  const hasClock = wallClock !== null && now > 0;
  const minutes = hasClock ? Math.round((wallClock - now) / MINUTE_MS / 15) * 15 : NaN;
  const isClockUsable = Math.abs(minutes) <= 840;
  const namedOffset = zoneOffsetMs(named, hasClock ? now : 0);
  if (namedOffset !== undefined && !(isClockUsable && namedOffset !== minutes * MINUTE_MS)) return named;
  if (!isClockUsable) return undefined;
  if (minutes === 0) return 'UTC';
  const hours = Math.floor(Math.abs(minutes) / 60);
  return `UTC${minutes < 0 ? '-' : '+'}${twoDigits(hours)}:${twoDigits(Math.abs(minutes) % 60)}`;
}

/** Reads "YYYY-MM-DD hh:mm[:ss]" in the portal's zone; null when that is not possible. */
export function portalLocalTimeToEpochSeconds(text: string, zone: string | undefined): number | null {
  const wallClock = parseWallClock(text.trim());
  if (wallClock === null) return null;
  const roughOffset = zoneOffsetMs(zone, wallClock);
  if (roughOffset === undefined) return null;
  // Near a change of the clocks the offset at the rough instant is the right one.
  const offset = zoneOffsetMs(zone, wallClock - roughOffset) ?? roughOffset;
  return Math.floor((wallClock - offset) / 1000);
}

/** "YYYY-MM-DD:hh-mm", as addresses of earlier programmes want it; in the device's time without a known zone. */
export function formatPortalDateTime(epochSeconds: number, zone: string | undefined): string {
  const instant = epochSeconds * 1000;
  const offset = zoneOffsetMs(zone, instant) ?? -new Date(instant).getTimezoneOffset() * MINUTE_MS;
  const [date, time] = new Date(instant + offset).toISOString().split('T');
  return `${date}:${time.slice(0, 5).replace(':', '-')}`;
}

/** The clock time as if it were UTC; null for another form or a date that doesn't exist. */
function parseWallClock(text: string): number | null {
  const match = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d)(?::(\d\d))?$/.exec(text);
  if (!match) return null;
  const iso = `${match[1]}T${match[2]}:${match[3] ?? '00'}.000Z`;
  const instant = Date.parse(iso);
  return Number.isNaN(instant) || new Date(instant).toISOString() !== iso ? null : instant;
}

// Making a formatter takes long, and a guide has thousands of times in one zone.
const formatters = new Map<string, Intl.DateTimeFormat | null>();

/** How far the zone's clocks are ahead of UTC at that instant; undefined for an unknown zone. */
function zoneOffsetMs(zone: string | undefined, instant: number): number | undefined {
  const fixed = /^UTC(?:([+-])(\d\d):([0-5]\d))?$/.exec(zone ?? '');
  if (fixed) {
    const [, sign, hours = 0, minutes = 0] = fixed;
    return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * MINUTE_MS;
  }
  const formatter = zone ? formatterFor(zone) : null;
  if (!formatter) return undefined;
  const parts = Object.fromEntries(formatter.formatToParts(instant).map(({ type, value }) => [type, value]));
  const { year, month, day, hour, minute, second } = parts;
  const wallClock = Date.UTC(+year, +month - 1, +day, +hour, +minute, +second);
  return wallClock - Math.floor(instant / 1000) * 1000;
}

function formatterFor(zone: string): Intl.DateTimeFormat | null {
  let formatter = formatters.get(zone);
  if (formatter === undefined) {
    try {
      formatter = new Intl.DateTimeFormat('en-US', {
        timeZone: zone,
        hourCycle: 'h23',
        year: 'numeric',
        month: 'numeric',
        day: 'numeric',
        hour: 'numeric',
        minute: 'numeric',
        second: 'numeric',
      });
    } catch {
      formatter = null;
    }
    formatters.set(zone, formatter);
  }
  return formatter;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
