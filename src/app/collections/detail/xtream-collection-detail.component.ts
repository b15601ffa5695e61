import { Component, computed, DestroyRef, effect, inject, input, output, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import { hasSameContent } from '~/core/same-content';
import type { SeriesResumeTarget, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { getUidItemId } from '~/library/links/collection-item-ids';
import { buildCollectionItemDetailLink } from '~/library/links/source-links';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import {
  VIEW_IN_PORTAL_HANDOFF,
  type ViewInPortalHandoff,
} from '~/widgets/detail/view-in-portal-action.component';
import { TITLE_OVERLAY, type TitleOverlay } from '~/xtream/details/title-page';
import { VodDetailsRouteComponent } from '~/xtream/movie/vod-details-route.component';
import { buildXtreamPlaylistRecord } from '~/xtream/opening/xtream-playlist-record';
import { SerialDetailsComponent } from '~/xtream/series/serial-details.component';
import { XtreamStore } from '~/xtream/store/xtream.store';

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
        <app-serial-details
          [titleId]="titleId()"
          [categoryId]="categoryId()"
          [resumeTarget]="seriesResume()"
        />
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
    { provide: TITLE_OVERLAY, useExisting: XtreamCollectionDetailComponent },
    { provide: VIEW_IN_PORTAL_HANDOFF, useExisting: XtreamCollectionDetailComponent },
  ],
  imports: [PortalDetailShellComponent, SerialDetailsComponent, TranslatePipe, VodDetailsRouteComponent],
})
export class XtreamCollectionDetailComponent implements TitleOverlay, ViewInPortalHandoff {
  readonly item = input.required<UnifiedCollectionItem>();
  /** The episode with which a series begins. */
  readonly seriesResume = input<SeriesResumeTarget>();
  readonly closeRequested = output();

  private readonly router = inject(Router);
  private readonly sources = inject(PlaylistContextService);
  protected readonly store = inject(XtreamStore, { self: true });

  protected readonly titleId = computed(() => {
    const { uid, xtreamId } = this.item();
    return toPositiveIdString(xtreamId) ?? toPositiveIdString(getUidItemId(uid)) ?? '';
  });
  protected readonly categoryId = computed(() => toTrimmedString(this.item().categoryId));
  private readonly source = computed(
    () => {
      const playlist = this.sources.playlists().find(({ _id }) => _id === this.item().playlistId);
      return playlist && buildXtreamPlaylistRecord(playlist);
    },
    { equal: hasSameContent },
  );
  protected readonly failureKey = computed(() => {
    if (this.titleId() === '') return 'PORTALS.CONTENT_NOT_AVAILABLE';
    return this.sources.allPlaylistsLoaded() && !this.source() ? 'HOME.PLAYLISTS.REMOVED_ELSEWHERE' : '';
  });
  private readonly link = computed(() => buildCollectionItemDetailLink(this.item()));

  constructor() {
    effect(() => {
      const source = this.source();
      untracked(() => {
        this.store.openPlaylist(source ?? null);
        this.store.setSelectedItem(this.catalogueEntry());
      });
    });
    const elsewhere = inject(XtreamStore, { skipSelf: true });
    inject(DestroyRef).onDestroy(() => {
      if (elsewhere.playlistId() !== this.item().playlistId) return;
      // The same source is open there, and something was played here.
      void elsewhere.loadAllPositions();
      void elsewhere.loadRecentItems();
    });
  }

  close(): void {
    this.closeRequested.emit();
  }

  /** What is known of the title without its source's catalogue. */
  private catalogueEntry(): XtreamContentRow {
    const { contentId, contentType: type, name, posterUrl } = this.item();
    return {
      ...{ id: contentId ?? 0, xtream_id: Number(this.titleId()), type, category_id: this.categoryId() },
      ...{ title: name, name, poster_url: posterUrl ?? '', added: '', rating: '' },
    };
  }

  viewInPortalAvailable(): boolean {
    return this.link() !== null;
  }

  viewInPortalPlaylistName(): string | null {
    return this.item().playlistName || null;
  }

  openInPortal(): void {
    const target = this.link();
    if (target) void this.router.navigate(target.link, { state: target.state });
  }
}
