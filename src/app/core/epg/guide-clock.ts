import { computed, inject, type Signal } from '@angular/core';
import { SettingsStore } from '../settings/settings.store';
import { clockSignal } from '../timing/clock-signal';
import { subtractEpgOffset } from './epg-clock';

/** The time on the guide's clock, with which programmes are compared. Renewed while the surrounding view or service lives. */
export function guideClockSignal(): Signal<number> {
  const [clock, offset] = [clockSignal(), inject(SettingsStore).resolvedEpgOffsetMinutes];
  return computed(() => subtractEpgOffset(clock(), offset()));
}
