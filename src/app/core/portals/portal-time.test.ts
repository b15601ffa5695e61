/*
 * Checks the way from a portal's server details to its zone, and from its local times to epoch
 * seconds and back to text. Expected instants are written in UTC, so the results don't depend on
 * the device's zone; the one fallback to device time is compared with the local clock.
 */
import { describe, expect, it } from 'vitest';
import { formatPortalDateTime, portalLocalTimeToEpochSeconds, portalTimeZone } from './portal-time';

const epochSeconds = (iso: string): number => Date.parse(iso) / 1000;

describe('portalTimeZone', () => {
  const timestamp_now = epochSeconds('2026-01-05T12:00:00Z');

  // Offsets are rounded to quarter hours, so a clock at 17:29:40 against 12:00 UTC, 329.67 minutes
  // ahead, gives 330 and thus UTC+05:30. A clock two days off exceeds the limit of 840 minutes and
  // is ignored.
  it.each([
    [{ timezone: ' Europe/Berlin ' }, 'Europe/Berlin'],
    [{ timezone: 'Europe/Berlin', time_now: '2026-01-05 13:00:20', timestamp_now }, 'Europe/Berlin'],
    [{ timezone: 'America/New_York', time_now: '2026-01-05 13:00:20', timestamp_now }, 'UTC+01:00'],
    [{ timezone: 'Home', time_now: '2026-01-05 17:29:40', timestamp_now }, 'UTC+05:30'],
    [{ time_now: '2026-01-05 08:00:03', timestamp_now: String(timestamp_now) }, 'UTC-04:00'],
    [{ time_now: '2026-01-05 12:01:00', timestamp_now }, 'UTC'],
    [{ time_now: '2026-01-07 12:00:00', timestamp_now }, undefined],
    [{ time_now: '2026-01-05 12:00:00' }, undefined],
    [undefined, undefined],
  ])('%j is in %s', (server, expected) => expect(portalTimeZone(server)).toBe(expected));
});

describe('portalLocalTimeToEpochSeconds', () => {
  // Berlin's 01:30 in October needs the second look at the offset: at 01:30 UTC it is already one
  // hour, but at the resulting 00:30 UTC still two, which gives 23:30 UTC.
  it.each([
    ['2026-01-05 20:15:00', 'Europe/Berlin', '2026-01-05T19:15:00Z'],
    ['2026-07-05T20:15', 'Europe/Berlin', '2026-07-05T18:15:00Z'],
    ['2026-07-05 20:15', 'UTC-04:30', '2026-07-06T00:45:00Z'],
    // The last half hour of summer time, and the first hour of it.
    ['2026-10-25 01:30', 'Europe/Berlin', '2026-10-24T23:30:00Z'],
    ['2026-03-29 03:30', 'Europe/Berlin', '2026-03-29T01:30:00Z'],
    ['2026-11-01 00:30', 'America/New_York', '2026-11-01T04:30:00Z'],
  ])('reads %s in %s as %s', (text, zone, expected) => {
    expect(portalLocalTimeToEpochSeconds(text, zone)).toBe(epochSeconds(expected));
  });

  // In turn: a date that doesn't exist, a missing time, an unknown zone and no zone.
  it.each([
    ['2026-02-30 12:00', 'UTC'],
    ['2026-01-05', 'UTC'],
    ['2026-01-05 12:00', 'Home/Sofa'],
    ['2026-01-05 12:00', undefined],
  ])('cannot read %s in %s', (text, zone) => expect(portalLocalTimeToEpochSeconds(text, zone)).toBeNull());
});

it('writes an instant in the zone of the portal, else of the device', () => {
  const instant = epochSeconds('2026-01-05T23:05:00Z');
  // 23:05 UTC is 00:05 in Berlin, so the date moves on too.
  expect(formatPortalDateTime(instant, 'Europe/Berlin')).toBe('2026-01-06:00-05');
  const local = new Date(instant * 1000);
  const hour = String(local.getHours()).padStart(2, '0');
  expect(formatPortalDateTime(instant, 'Home/Sofa')).toMatch(new RegExp(`:${hour}-\\d\\d$`));
});
