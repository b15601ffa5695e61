/*
 * Shows the title that is selected in the `StalkerStore` and hands a click on back to the history
 * entry. It also ties the open title to the parental lock, so a title that becomes locked is
 * dropped from the entry.
 */
import { Component, inject, input } from '@angular/core';
import { stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { HistoryEntry } from '~/navigation/history-entry';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerInlineDetailComponent } from './stalker-inline-detail.component';

/** The page of a film or series in place of its category. */
@Component({
  selector: 'app-stalker-catalog-detail',
  template: `<app-stalker-inline-detail
    [providerOnly]="providerOnly()"
    (backClicked)="entry.closeTitle()"
  />`,
  host: { style: 'display: block; width: 100%; height: 100%; min-height: 0' },
  imports: [StalkerInlineDetailComponent],
})
export class StalkerCatalogDetailComponent {
  readonly providerOnly = input(false);

  private readonly store = inject(StalkerStore);
  protected readonly entry = inject(HistoryEntry);

  constructor() {
    // The first function names the place of the open title for the lock, the second reacts to it
    // being locked. Without a selected title the first gives undefined, so there is no place to
    // look up.
    whenLocked(
      () => {
        const item = this.store.selectedItem();
        return item && stalkerItemPlace(this.store.playlistId() ?? '', item);
      },
      () => this.entry.forgetTitle(),
    );
  }
}
