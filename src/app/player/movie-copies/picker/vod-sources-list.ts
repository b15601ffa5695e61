import { Directive, input, output } from '@angular/core';
import type { VodMatchKind, VodSourceEntry } from '../vod-source';

/** What the list of a film's copies shows and asks for, with and without its button. */
@Directive()
export abstract class VodSourcesList {
  readonly sources = input.required<readonly VodSourceEntry[]>();
  /** Of the film. */
  readonly title = input('');
  readonly matchKind = input<VodMatchKind>('title-year');
  readonly autoFailoverEnabled = input(false);
  /** Without it the list has no switch. */
  readonly autoFailoverSupported = input(true);
  /** Where a copy would go on, in place of how the copies were found. */
  readonly resumeLabel = input<string | null>(null);
  readonly showPin = input(true);
  readonly playbackLive = input(false);

  /** The first three with the id of a copy. */
  readonly playRequested = output<string>();
  readonly pinRequested = output<string>();
  readonly checkRequested = output<string>();
  readonly autoFailoverToggled = output<boolean>();
}
