/*
 * Picks the page for a title by its source type: "stalker" gets the Stalker page, and whatever
 * else gets the Xtream one. Each page sits in a deferred block of its own, so the code of one kind
 * is not fetched for the other. Until it arrives, a loading shell stands in, whose back button
 * already asks to close.
 */
import { Component, input, output } from '@angular/core';
import type { CollectionDetailState } from '~/library/links/collection-links';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { StalkerCollectionDetailComponent } from './stalker-collection-detail.component';
import { XtreamCollectionDetailComponent } from './xtream-collection-detail.component';

/** A film or series that is open over a collection. Its page is loaded when a source of its kind needs it. */
@Component({
  selector: 'app-global-collection-detail-host',
  template: `
    @let title = detail();
    @if (title.item.sourceType === 'stalker') {
      @defer (on immediate) {
        <app-stalker-collection-detail
          [item]="title.item"
          [resume]="title.resume"
          (closeRequested)="closeRequested.emit()"
        />
      } @placeholder {
        <app-portal-detail-shell [isLoading]="true" (backClicked)="closeRequested.emit()" />
      }
    } @else {
      @defer (on immediate) {
        <app-xtream-collection-detail
          [item]="title.item"
          [resume]="title.resume"
          (closeRequested)="closeRequested.emit()"
        />
      } @placeholder {
        <app-portal-detail-shell [isLoading]="true" (backClicked)="closeRequested.emit()" />
      }
    }
  `,
  imports: [PortalDetailShellComponent, StalkerCollectionDetailComponent, XtreamCollectionDetailComponent],
})
export class GlobalCollectionDetailHostComponent {
  /**
   * Another title of the same kind goes into the page that is already there, as new inputs; a
   * title of the other kind replaces the page.
   */
  readonly detail = input.required<CollectionDetailState>();
  readonly closeRequested = output();
}
