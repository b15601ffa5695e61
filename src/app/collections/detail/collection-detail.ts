/*
 * Holds what the pages of single titles share: the item, the playlist that it came from, the
 * request to close and the way to the item's own portal page. The playlist is looked up by the
 * item's id in the list of all playlists, so it follows changes there.
 */
import { computed, Directive, inject, input, output } from '@angular/core';
import { Router } from '@angular/router';
import type { ResumeTarget, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { buildCollectionItemDetailLink } from '~/library/links/source-links';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import type { ViewInPortalHandoff } from '~/widgets/detail/view-in-portal-action.component';

/** A title over a collection, whatever source it is from. */
@Directive()
export abstract class CollectionDetail implements ViewInPortalHandoff {
  readonly item = input.required<UnifiedCollectionItem>();
  /** What is played at once. */
  readonly resume = input<ResumeTarget>();
  readonly closeRequested = output();

  private readonly router = inject(Router);
  private readonly sources = inject(PlaylistContextService);

  protected readonly playlist = computed(() =>
    this.sources.playlists().find(({ _id }) => _id === this.item().playlistId),
  );
  /**
   * A playlist that isn't found counts as gone only after all have been loaded; before that it may
   * just not have been read yet.
   */
  protected readonly isSourceGone = computed(() => this.sources.allPlaylistsLoaded() && !this.playlist());

  close(): void {
    this.closeRequested.emit();
  }

  viewInPortalAvailable(): boolean {
    return buildCollectionItemDetailLink(this.item()) !== null;
  }

  viewInPortalPlaylistName(): string | null {
    return this.item().playlistName || null;
  }

  openInPortal(): void {
    // Null under the same condition that makes viewInPortalAvailable false; then nothing happens.
    const target = buildCollectionItemDetailLink(this.item());
    if (target) void this.router.navigate(target.link, { state: target.state });
  }
}
