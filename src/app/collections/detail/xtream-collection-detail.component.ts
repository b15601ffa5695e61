/*
 * Shows one Xtream film or series with a store that is provided on the component itself. The
 * item's playlist is turned into an account record, and an effect opens that in the store and
 * selects an entry made from the collection's item alone. The template then hands the title's id
 * and category to the page for films or for series, and shows a shell with a loading state or an
 * error while the store has no playlist or something failed.
 */
import { Component, computed, DestroyRef, effect, inject, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import { hasSameContent } from '~/core/same-content';
import { getUidItemId } from '~/library/links/collection-item-ids';
import { RESUME_TARGET } from '~/portal/resume-target';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { VIEW_IN_PORTAL_HANDOFF } from '~/widgets/detail/view-in-portal-action.component';
import { TITLE_OVERLAY, type TitleOverlay } from '~/xtream/details/title-page';
import { VodDetailsRouteComponent } from '~/xtream/movie/vod-details-route.component';
import { buildXtreamPlaylistRecord } from '~/xtream/opening/xtream-playlist-record';
import { SerialDetailsComponent } from '~/xtream/series/serial-details.component';
import { XtreamStore } from '~/xtream/store/xtream.store';
import { CollectionDetail } from './collection-detail';

/**
 * The page of an Xtream film or series over a collection. It has a store of its own: the source that is open elsewhere
 * in the program stays as it is.
 */
@Component({
  selector: 'app-xtream-collection-detail',
  template: `
    @if (!failureKey() && store.playlistId()) {
      @if (item().contentType === 'movie') {
        <app-vod-details-route [titleId]="titleId()" [categoryId]="categoryId()" />
      } @else {
        <app-serial-details [titleId]="titleId()" [categoryId]="categoryId()" />
      }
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
    XtreamStore,
    { provide: RESUME_TARGET, useFactory: () => inject(XtreamCollectionDetailComponent).resume },
    { provide: TITLE_OVERLAY, useExisting: XtreamCollectionDetailComponent },
    { provide: VIEW_IN_PORTAL_HANDOFF, useExisting: XtreamCollectionDetailComponent },
  ],
  imports: [PortalDetailShellComponent, SerialDetailsComponent, TranslatePipe, VodDetailsRouteComponent],
})
export class XtreamCollectionDetailComponent extends CollectionDetail implements TitleOverlay {
  /**
   * Must be the store from this component's providers; self rules out the outer one, which would
   * otherwise be switched to this item's source.
   */
  protected readonly store = inject(XtreamStore, { self: true });

  /**
   * Takes the item's xtreamId if it is a positive id, else the id inside the uid. The empty string
   * means that neither was usable, and failureKey turns that into an error.
   */
  protected readonly titleId = computed(() => {
    const { uid, xtreamId } = this.item();
    return toPositiveIdString(xtreamId) ?? toPositiveIdString(getUidItemId(uid)) ?? '';
  });
  protected readonly categoryId = computed(() => toTrimmedString(this.item().categoryId));
  /**
   * Null until the playlist is found, or when no record can be built from it. A record with the
   * same content counts as unchanged, so a playlist that is merely replaced by an equal one
   * doesn't make the effect open the source again.
   */
  private readonly account = computed(
    () => {
      const playlist = this.playlist();
      return playlist ? buildXtreamPlaylistRecord(playlist) : null;
    },
    { equal: hasSameContent },
  );
  /**
   * A title without an id fails at once. A missing account fails only when the playlist is there,
   * since before that the source may still be loading.
   */
  protected readonly failureKey = computed(() => {
    if (this.isSourceGone()) return 'HOME.PLAYLISTS.REMOVED';
    const isUsable = this.titleId() !== '' && (!this.playlist() || this.account());
    return isUsable ? '' : 'PORTALS.CONTENT_NOT_AVAILABLE';
  });

  constructor() {
    super();
    effect(() => {
      // The only thing that the effect follows. It also runs with null at first if the playlist
      // has not been read, and again when the account appears.
      const account = this.account();
      // The item and the store are read without being followed, so a change in them doesn't open
      // the source again.
      untracked(() => {
        this.store.openPlaylist(account);
        this.store.setSelectedItem(this.catalogueEntry());
      });
    });
    // The next store further out, not the one of this component.
    const elsewhere = inject(XtreamStore, { skipSelf: true });
    inject(DestroyRef).onDestroy(() => {
      // A store on another source holds nothing that was changed from here, so it is left alone.
      if (elsewhere.playlistId() !== this.item().playlistId) return;
      // The same source is open there, and something was played here.
      void elsewhere.loadAllPositions();
      void elsewhere.loadRecentItems();
    });
  }

  /** What is known of the title without its source's catalogue. */
  private catalogueEntry(): XtreamContentRow {
    const { contentId, contentType: type, name, posterUrl } = this.item();
    // Fields that the collection doesn't know get neutral values: an unknown contentId becomes 0,
    // and so does an empty titleId, as Number('') is 0.
    return {
      id: contentId ?? 0,
      xtream_id: Number(this.titleId()),
      type,
      category_id: this.categoryId(),
      title: name,
      name,
      poster_url: posterUrl ?? '',
      added: '',
      rating: '',
    };
  }
}
