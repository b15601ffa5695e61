/*
 * Shows the shared collection page for Xtream, below the notice about cached data. Unlike the
 * route for all sources, it fixes the portal type and passes neither a playlist id nor the global
 * flag.
 */
import { Component, input } from '@angular/core';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';
import { XtreamCachedOfflineNoticeComponent } from '~/xtream/opening/xtream-cached-offline-notice.component';
import { UnifiedCollectionPageComponent } from '../page/unified-collection-page.component';

/** The favourites or the history of one Xtream source. */
@Component({
  selector: 'app-xtream-collection-route',
  template: `
    <app-xtream-cached-offline-notice />
    <app-unified-collection-page portalType="xtream" [mode]="mode()" />
  `,
  host: { style: 'display: flex; flex-direction: column; height: 100%' },
  imports: [UnifiedCollectionPageComponent, XtreamCachedOfflineNoticeComponent],
})
export class XtreamCollectionRouteComponent {
  /**
   * Required, so reading it before the router or parent has set it throws.
   */
  readonly mode = input.required<CollectionLoadRequest['mode']>();
}
