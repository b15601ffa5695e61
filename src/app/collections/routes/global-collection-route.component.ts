/*
 * Shows the shared collection page for all sources as soon as there is a playlist, and the empty
 * state only when loading has finished without any. Until then it shows nothing, so the empty
 * state does not flash up during the start. The active playlist and its kind are handed to the
 * page along with the mode.
 */
import { Component, computed, inject, input } from '@angular/core';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { CollectionEmptyStateComponent } from '../page/collection-empty-state.component';
import { UnifiedCollectionPageComponent } from '../page/unified-collection-page.component';

/** The favourites or the history of all sources. The page can also show those of the source used last. */
@Component({
  selector: 'app-global-collection-route',
  template: `
    @if (context.playlists().length > 0) {
      <app-unified-collection-page
        [isGlobal]="true"
        [mode]="mode()"
        [playlistId]="source()?._id"
        [portalType]="sourceType()"
      />
    } @else if (context.allPlaylistsLoaded()) {
      <app-collection-empty-state [mode]="mode()" missing="PLAYLISTS" />
    }
  `,
  imports: [CollectionEmptyStateComponent, UnifiedCollectionPageComponent],
})
export class GlobalCollectionRouteComponent {
  readonly mode = input.required<CollectionLoadRequest['mode']>();

  protected readonly context = inject(PlaylistContextService);
  protected readonly source = this.context.activePlaylist;
  /**
   * Follows the active playlist and stays undefined while there is none, so sourceTypeOf is only
   * called with a real playlist.
   */
  protected readonly sourceType = computed(() => {
    const source = this.source();
    return source && sourceTypeOf(source);
  });
}
