import { computed, inject, type Signal } from '@angular/core';
import { clampEpgOffsetMinutes } from '~common/settings/settings-rules';
import { SettingsStore } from '../settings/settings.store';
import { clockSignal } from '../timing/clock-signal';

const MINUTE_MS = 60_000;
const MOST_ENTRIES = 50;

/** From a programme's own time to the time at which it is shown. */
export function addEpgOffset(timeMs: number, offsetMinutes: unknown): number {
  return timeMs + clampEpgOffsetMinutes(offsetMinutes) * MINUTE_MS;
}

/** From the real time to the guide's clock, with which unshifted programme times are compared. */
export function subtractEpgOffset(timeMs: number, offsetMinutes: unknown): number {
  return timeMs - clampEpgOffsetMinutes(offsetMinutes) * MINUTE_MS;
}

/** The time now on the guide's clock, renewed while the surrounding view or service lives. */
export function guideClockSignal(): Signal<number> {
  const [clock, offset] = [clockSignal(), inject(SettingsStore).resolvedEpgOffsetMinutes];
  return computed(() => subtractEpgOffset(clock(), offset()));
}

/**
 * How many entries to ask of a portal, which counts from its own "now": a guide shown earlier skips some of them.
 * One more for each quarter of an hour.
 */
export function epgFetchCountForOffset(offsetMinutes: unknown, count: number): number {
  const offset = clampEpgOffsetMinutes(offsetMinutes);
  return offset < 0 ? Math.min(MOST_ENTRIES, count + Math.ceil(-offset / 15)) : count;
}
