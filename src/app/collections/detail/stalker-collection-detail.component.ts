/*
 * Shows one Stalker title with a store that is provided on the component itself. An effect waits
 * for the playlist, opens it in that store and selects an entry built from the collection's item;
 * the template shows the detail once something is selected, and a shell with a loading state or an
 * error until then. The child components get the way to the portal and the resume target from this
 * component through its providers. When the page goes, the store further out is brought up to
 * date.
 */
import { Component, computed, DestroyRef, effect, inject, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { toStalkerItem } from '~/library/collections/collection-item';
import { getUidItemId, resolveStalkerItemKind } from '~/library/links/collection-item-ids';
import { stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { RESUME_TARGET } from '~/portal/resume-target';
import { StalkerStore } from '~/stalker/catalog/stalker.store';
import { StalkerInlineDetailComponent } from '~/stalker/detail/stalker-inline-detail.component';
import { toStalkerCatalogItem } from '~/stalker/items/stalker-catalog-items';
import { StalkerSession } from '~/stalker/session/stalker-session';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { VIEW_IN_PORTAL_HANDOFF } from '~/widgets/detail/view-in-portal-action.component';
import { CollectionDetail } from './collection-detail';

/**
 * The page of a portal's film or series over a collection. It has a store of its own: the portal that is open elsewhere
 * in the program stays as it is.
 */
@Component({
  selector: 'app-stalker-collection-detail',
  template: `
    @if (!failureKey() && store.selectedItem()) {
      <app-stalker-inline-detail (backClicked)="close()" />
    } @else {
      <app-portal-detail-shell
        [isLoading]="!failureKey()"
        [errorMessage]="failureKey() && (failureKey() | translate)"
        (backClicked)="close()"
      />
    }
  `,
  host: { style: 'display: block; height: 100%' },
  providers: [
    StalkerStore,
    { provide: VIEW_IN_PORTAL_HANDOFF, useExisting: StalkerCollectionDetailComponent },
    { provide: RESUME_TARGET, useFactory: () => inject(StalkerCollectionDetailComponent).resume },
  ],
  imports: [PortalDetailShellComponent, StalkerInlineDetailComponent, TranslatePipe],
})
export class StalkerCollectionDetailComponent extends CollectionDetail {
  /**
   * With self, a missing provider here fails at once instead of quietly giving the store of the
   * source that is open elsewhere.
   */
  protected readonly store = inject(StalkerStore, { self: true });

  /**
   * Completes the stored portal record with the fields of the collection's item. The id falls back
   * to the one inside the uid when the item has no stalkerId.
   */
  private readonly row = computed(() => {
    const { uid, name, contentType, categoryId, posterUrl, logo, stalkerId, stalkerItem } = this.item();
    return toStalkerItem(stalkerItem, {
      id: stalkerId || getUidItemId(uid),
      title: name,
      type: contentType,
      category_id: categoryId,
      poster_url: posterUrl ?? logo,
    });
  });
  /**
   * An empty key means no failure, and the template then shows loading until an item is selected.
   * A playlist that is not there yet gives the empty key too.
   */
  protected readonly failureKey = computed(() => {
    const playlist = this.playlist();
    if (this.isSourceGone()) return 'HOME.PLAYLISTS.REMOVED';
    return playlist && !isStalkerPlaylist(playlist) ? 'PORTALS.CONTENT_NOT_AVAILABLE' : '';
  });

  constructor() {
    super();
    effect(() => {
      // The id is compared because the playlist can come back as a new object with the same _id.
      // Without this check, each such change would open the portal and select the title again.
      const playlist = this.playlist();
      // The portal's record changes with every favourite.
      if (!playlist || untracked(this.store.playlistId) === playlist._id) return;
      // What is read in here, such as the item and the row, must not become a reason for the
      // effect to run again.
      untracked(() => {
        this.store.setCurrentPlaylist(playlist);
        void this.store.loadAllPositions();
        const row = this.row();
        const kind = resolveStalkerItemKind(this.item(), row);
        // Whatever is not a series is opened as a film.
        this.store.setSelectedContentType(kind === 'series' ? 'series' : 'vod');
        this.store.setSelectedItem(toStalkerCatalogItem(row));
      });
    });
    whenLocked(
      () => stalkerItemPlace(this.item().playlistId, this.row()),
      () => this.close(),
    );

    // Skips the store of this component and takes the next one further out, which belongs to what
    // is open elsewhere.
    const elsewhere = inject(StalkerStore, { skipSelf: true });
    const session = inject(StalkerSession);
    inject(DestroyRef).onDestroy(() => {
      // The session is not provided here, so it outlives this page. Its watchdog is pointed at the
      // outer store's playlist, and the positions there are read again if it shows the same
      // source.
      session.setActiveWatchdogPlaylist(elsewhere.currentPlaylist());
      if (elsewhere.playlistId() === this.item().playlistId) void elsewhere.loadAllPositions();
    });
  }
}
