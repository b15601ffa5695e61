import { computed, effect, inject, InjectionToken, type Signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import type { ContentPlace } from '~common/content-place';
import { NoticesService } from '~/core/dialogs/notices.service';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { HistoryEntry } from '~/navigation/history-entry';
import { sectionOf } from '~/playlists/xtream/sections';
import type { ShownTitle } from '~/playlists/xtream/xtream-data-source';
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
  entry: Signal<ShownTitle>;
  info: Parameters<typeof watchXtreamMetadataBackfill>[1];
  /** Undefined until the catalogue has come. */
  catalogItem: Signal<unknown>;
}

/** What the page of a film or series does with it beside playing: its star, its catalogue entry, the ways out. */
export class XtreamTitlePage {
  private readonly store = inject(XtreamStore);
  private readonly notices = inject(NoticesService);
  private readonly entry = inject(HistoryEntry);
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
    whenLocked(title.place, () => {
      const section = this.sectionPath();
      if (this.overlay) this.overlay.close();
      else if (section) void this.router.navigate(section, { replaceUrl: true });
    });
  }

  async toggleFavorite(): Promise<void> {
    const key = this.title.key();
    if (!key) return;
    try {
      await this.store.toggleFavorite(key, this.title.entry());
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
    const section = this.sectionPath();
    this.entry.goBackOr(section ? [...section, this.categoryId()].filter(Boolean) : '/workspace');
  }

  private sectionPath(): string[] | null {
    const key = this.title.key();
    return key && ['/workspace/xtreams', key.playlistId, sectionOf(key.type)];
  }
}
