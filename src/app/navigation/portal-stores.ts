import { Injectable, signal } from '@angular/core';
import type { StalkerStore } from '~/stalker/catalog/stalker.store';
import type { XtreamStore } from '~/xtream/store/xtream.store';

/**
 * The stores of open portals, for the frame around their pages. Each is there from when the first source of its kind is
 * opened: the program starts without it.
 */
@Injectable({ providedIn: 'root' })
export class PortalStores {
  readonly xtream = signal<XtreamStore | null>(null);
  readonly stalker = signal<StalkerStore | null>(null);
}
