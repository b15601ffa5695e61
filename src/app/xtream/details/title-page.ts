import { Location } from '@angular/common';
import { computed, effect, inject, InjectionToken, type Signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import type { ContentPlace } from '~common/content-place';
import { NoticesService } from '~/core/dialogs/notices.service';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { sectionOf } from '~/playlists/xtream/sections';
import type { XtreamTitleKey } from '../store/favorites.feature';
import { XtreamStore } from '../store/xtream.store';
import { watchXtreamMetadataBackfill } from './metadata-backfill';

/** Given around pages that have no address of their own, because they lie over another page. */
export interface TitleOverlay {
  close(): void;
}
export const TITLE_OVERLAY = new InjectionToken<TitleOverlay>('TITLE_OVERLAY');

interface PageTitle {
  key: Signal<XtreamTitleKey | null>;
  place: Signal<ContentPlace | null>;
  info: Parameters<typeof watchXtreamMetadataBackfill>[1];
  /** Undefined until the catalogue has come. */
  catalogItem: Signal<unknown>;
}

/** What the page of a film or series does with it beside playing: its star, its catalogue entry, the ways out. */
export class XtreamTitlePage {
  private readonly store = inject(XtreamStore);
  private readonly notices = inject(NoticesService);
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly overlay = inject(TITLE_OVERLAY, { optional: true });

  readonly isFavorite = this.store.isFavorite;

  constructor(
    private readonly title: PageTitle,
    /** Of the address. */
    private readonly categoryId: Signal<string>,
  ) {
    const listedKey = computed(() => (title.catalogItem() ? title.key() : null));
    effect(() => {
      const key = title.key();
      // The desktop version can only tell once the title is in the catalogue.
      listedKey();
      if (key) untracked(() => void this.store.checkFavoriteStatus(key));
    });
    watchXtreamMetadataBackfill(listedKey, title.info);
    whenLocked(title.place, () => (this.overlay ? this.overlay.close() : void this.openSection()));
  }

  async toggleFavorite(backdropUrl?: string | null): Promise<void> {
    const key = this.title.key();
    if (!key) return;
    try {
      await this.store.toggleFavorite(key, backdropUrl ?? undefined);
    } catch (error) {
      const text = storageFailureKey(error) ?? 'HOME.PLAYLISTS.UPDATE_FAILED';
      this.notices.show(text, { duration: 5000, error: true });
    }
  }

  goBack(): void {
    if (this.overlay) {
      this.overlay.close();
      return;
    }
    // A page that was opened by its address has nothing of the program behind it.
    const { navigationId } = (this.location.getState() ?? {}) as { navigationId?: number };
    if (navigationId === 1) void this.openSection(this.categoryId());
    else this.location.back();
  }

  private async openSection(categoryId?: string): Promise<void> {
    const key = this.title.key();
    if (!key) return;
    const section = ['/workspace/xtreams', key.playlistId, sectionOf(key.type)];
    await this.router.navigate(categoryId ? [...section, categoryId] : section, { replaceUrl: true });
  }
}
