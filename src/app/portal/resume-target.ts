import { InjectionToken, type Signal, signal } from '@angular/core';
import type { ResumeTarget } from '~/library/collections/collection-item';

/** What the page of a title plays at once. Provided by pages that open a title to go on with it. */
export const RESUME_TARGET = new InjectionToken<Signal<ResumeTarget | undefined>>('RESUME_TARGET', {
  factory: () => signal(undefined),
});
