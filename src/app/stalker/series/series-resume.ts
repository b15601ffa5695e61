import { InjectionToken, type Signal, signal } from '@angular/core';
import type { SeriesResumeTarget } from '~/library/collections/collection-item';

/** The episode with which the page of a series begins. Provided by pages that open a series to go on with it. */
export const STALKER_SERIES_RESUME_TARGET = new InjectionToken<Signal<SeriesResumeTarget | null>>(
  'STALKER_SERIES_RESUME_TARGET',
  { factory: () => signal(null) },
);
