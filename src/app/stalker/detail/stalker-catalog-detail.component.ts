import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { clearStalkerReturnState, resolveStalkerDetailBack } from '~/library/links/stalker-detail-return';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerInlineDetailComponent } from './stalker-inline-detail.component';

/** The page of a film or series in place of its category. */
@Component({
  selector: 'app-stalker-catalog-detail',
  template: `<app-stalker-inline-detail [providerOnly]="providerOnly()" (backClicked)="goBack()" />`,
  host: { style: 'display: block; width: 100%; height: 100%; min-height: 0' },
  imports: [StalkerInlineDetailComponent],
})
export class StalkerCatalogDetailComponent {
  readonly providerOnly = input(false);

  private readonly store = inject(StalkerStore);
  private readonly router = inject(Router);

  constructor() {
    whenLocked(
      () => {
        const item = this.store.selectedItem();
        return item && stalkerItemPlace(this.store.playlistId() ?? '', item);
      },
      () => this.store.clearSelectedItem(),
    );
  }

  protected goBack(): void {
    const back = resolveStalkerDetailBack(history.state, this.store.selectedItem());
    if (back.kind === 'history-back') {
      // The grid, or the page from which the title was opened, follows the browser's history.
      history.back();
      return;
    }
    clearStalkerReturnState();
    this.store.clearSelectedItem();
    if (back.kind === 'navigate') void this.router.navigateByUrl(back.url);
  }
}
