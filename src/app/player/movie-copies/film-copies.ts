import type { Signal } from '@angular/core';
import type { VodMatchKind, VodSourceEntry } from './vod-source';

/** The copies of the film on a page, and what the user can do with each by its id. */
export interface FilmCopies {
  /** With the one that plays. */
  readonly sources: Signal<readonly VodSourceEntry[]>;
  readonly matchKind: Signal<VodMatchKind>;
  /** Whether another copy goes on after a failure. */
  readonly autoFailoverEnabled: Signal<boolean>;
  readonly autoFailoverSupported: Signal<boolean>;
  /** Whether a picture runs, here or in an external player. */
  readonly playbackLive: Signal<boolean>;
  play(id: string): unknown;
  togglePin(id: string): unknown;
  check(id: string): unknown;
  setAutoFailover(isOn: boolean): unknown;
}
