import { Component, computed, inject, input, output } from '@angular/core';
import { isSeriesItem } from '~/core/portals/portal-items';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerSeriesViewComponent } from '../series/stalker-series-view.component';
import { StalkerFilmComponent } from './stalker-film.component';

/** The page of the film or series that is selected in the `StalkerStore`, wherever it was opened. */
@Component({
  selector: 'app-stalker-inline-detail',
  template: `
    @if (isSeries()) {
      <app-stalker-series-view (backClicked)="backClicked.emit()" />
    } @else if (store.selectedItem(); as item) {
      <app-stalker-film [item]="item" [providerOnly]="providerOnly()" (backClicked)="backClicked.emit()" />
    }
  `,
  host: { style: 'display: block; width: 100%; height: 100%; min-height: 0' },
  imports: [StalkerFilmComponent, StalkerSeriesViewComponent],
})
export class StalkerInlineDetailComponent {
  /** Plays what the provider has, whatever was downloaded. */
  readonly providerOnly = input(false);
  readonly backClicked = output();

  protected readonly store = inject(StalkerStore);

  protected readonly isSeries = computed(() => {
    const item = this.store.selectedItem();
    return item !== undefined && (this.store.selectedContentType() === 'series' || isSeriesItem(item));
  });
}
