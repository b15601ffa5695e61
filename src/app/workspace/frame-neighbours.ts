import { inject, InjectionToken, type Signal } from '@angular/core';
import type { CategoryRecord } from '~/widgets/categories/category-view.component';
import type { XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamImportPhase } from '~/xtream/import/content-state';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { StalkerStore } from '~/stalker/catalog/stalker.store';
import { XtreamStore } from '~/xtream/store/xtream.store';

// What the frame uses of parts of the program that are still to come. Until then each answers as if it were empty;
// afterwards its `factory` injects the real one.

/** The open Xtream source. */
export interface XtreamCatalog {
  readonly playlistId: Signal<string | null>;
  readonly recentItems: Signal<readonly unknown[]>;
  readonly liveStreams: Signal<readonly unknown[]>;
  readonly vodStreams: Signal<readonly unknown[]>;
  readonly serialStreams: Signal<readonly unknown[]>;
  readonly getSelectedCategory: Signal<{ name?: string; category_name?: string } | null | undefined>;
  readonly selectedCategoryId: Signal<number | null>;
  /** Those of the open section, without locked ones; empty until they are loaded. */
  readonly getCategoriesBySelectedType: Signal<readonly CategoryRecord[]>;
  readonly getCategoryItemCounts: Signal<ReadonlyMap<number, number>>;
  /** How far the streams of the open section are. */
  readonly selectedTypeContentState: Signal<'idle' | 'loading' | 'ready' | 'error'>;

  readonly isImporting: Signal<boolean>;
  readonly currentImportPhase: Signal<XtreamImportPhase | null>;
  readonly activeImportContentType: Signal<XtreamSection | null>;
  readonly activeImportCurrentCount: Signal<number>;
  readonly activeImportTotalCount: Signal<number>;
  readonly activeImportSessionId: Signal<string | null>;
  readonly isCancellingImport: Signal<boolean>;
  /** Why the catalogue may not load. */
  readonly contentInitBlockReason: Signal<string | null>;

  setCategorySearchTerm(term: string): void;
  setSelectedCategory(id: number | null): void;
  setSelectedItem(item: null): void;
  reloadCategories(): Promise<void>;
  clearRecentItems(playlist: { id: string }): Promise<void>;
  cancelImport(): void;
}

/** The open Stalker portal. */
export interface StalkerCatalog {
  readonly getSelectedCategoryName: Signal<string>;
  /** Whether all channels are loaded, so that a search finds each of them. */
  readonly itvFullListActive: Signal<boolean>;
  readonly itvFullListLoading: Signal<boolean>;
  /** By the number of the category; all channels stand under NaN. */
  readonly itvCategoryItemCounts: Signal<ReadonlyMap<number, number>>;
  readonly selectedCategoryId: Signal<string | null | undefined>;
  /** The categories of the open section without locked ones, and with them. */
  readonly getCategoryResource: Signal<readonly CategoryRecord[]>;
  readonly getAllCategoriesForSelectedType: Signal<readonly CategoryRecord[]>;
  readonly isCategoryResourceLoading: Signal<boolean>;
  /** Why they could not be loaded. */
  readonly isCategoryResourceFailed: Signal<unknown>;
  setSearchPhrase(phrase: string): void;
  setSelectedCategory(id: string): void;
  clearSelectedItem(): void;
}

export const XTREAM_CATALOG = new InjectionToken<XtreamCatalog>('XTREAM_CATALOG', {
  factory: () => inject(XtreamStore),
});

export const STALKER_CATALOG = new InjectionToken<StalkerCatalog>('STALKER_CATALOG', {
  factory: () => inject(StalkerStore),
});

/** Queued and running downloads. */
export const DOWNLOADS = new InjectionToken<{ readonly activeCount: Signal<number> }>('DOWNLOADS', {
  factory: () => inject(DownloadsService),
});
