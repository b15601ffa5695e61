/*
 * Presents the open Xtream source to the category panel: its category list, counts, lock state and
 * the act of choosing. The signals derive from the Xtream store, the parental lock and the place,
 * a signal handed in by the caller that gives the account and section. A choice is written to the
 * store and then carried to the address, in a way that differs between live and the other
 * sections. The management dialog is loaded on demand and makes the store read its categories
 * again after saving.
 */
import { computed, inject, type Signal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { injectTranslator } from '~/core/locale/translator';
import { xtreamLockCategoryType } from '~/library/parental-lock/lock-map';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { showLiveCategory } from '~/navigation/live-category-entry';
import { PortalStores } from '~/navigation/portal-stores';
import { type WorkspaceSection, XTREAM_SECTION_ROUTE_PATTERN } from '~/navigation/workspace-route';
import type { CategoryRecord } from '~/widgets/categories/category-view.component';
import type { XtreamStore } from '~/xtream/store/xtream.store';
import { SOURCE_DIALOGS } from '../source-dialogs';
import { xtreamImportPhase } from '../imports/import-phases';
import type { CategoryDialog, CategoryPanelSource, CategoryPlace } from './category-panel';

/** Of an open account. To be made where a component may inject. */
export class XtreamCategories implements CategoryPanelSource {
  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  private readonly store = inject(PortalStores).xtream() as XtreamStore;
  private readonly lock = inject(ParentalLockService);
  private readonly dialogs = inject(SOURCE_DIALOGS);
  private readonly translate = injectTranslator();

  /**
   * These fields take signals off the store while the object is being built, so they have to stay
   * below the injection of the store.
   */
  readonly categories = this.store.getCategoriesBySelectedType;
  readonly selectedId = this.store.selectedCategoryId;
  /**
   * True only while there is nothing to list. As soon as categories exist and their streams still
   * load, this turns false and statusText speaks instead.
   */
  readonly isLoading = computed(
    () => this.store.selectedTypeContentState() === 'loading' && this.categories().length === 0,
  );
  readonly failure = signal(null);
  private readonly isContentReady = computed(() => this.store.selectedTypeContentState() === 'ready');
  readonly canChoose = computed(() => this.isContentReady() && !this.isLoading());
  readonly statusText = computed(() => {
    const isFilling = this.store.isImporting() && this.store.selectedTypeContentState() === 'loading';
    if (!isFilling || this.isLoading()) return '';
    const phase = xtreamImportPhase(this.store.currentImportPhase());
    // Without a known phase the second entry is undefined, which join writes as nothing; trim then
    // removes the space left behind.
    const keys = [getXtreamSyncLabelKey(this.place().section), phase?.labelKey];
    return keys
      .map((key) => key && this.translate(key))
      .join(' ')
      .trim();
  });

  readonly itemCounts = this.store.getCategoryItemCounts;
  readonly showCounts = signal(true);
  readonly areCountsReady = this.canChoose;
  readonly omitMissingCounts = false;

  private readonly lockType = computed(() => xtreamLockCategoryType(this.place().section));
  /**
   * Zero both for a section without a lock type and while the lock is not active, so the stored
   * ids are not even looked up then.
   */
  readonly lockedCount = computed(() => {
    const type = this.lockType();
    if (!type || !this.lock.active()) return 0;
    return this.lock.lockedXtreamIds(this.place().context.playlistId, type).length;
  });
  private readonly canHide = inject(RuntimeService).supportsXtreamSqliteDataSource;
  /**
   * Hiding and locking are the two reasons to manage categories. If neither is possible the answer
   * is 'none'; otherwise it is 'disabled' until the content is ready.
   */
  readonly management = computed(() => {
    if (!this.canHide && !this.lock.enabled()) return 'none';
    return this.isContentReady() ? 'enabled' : 'disabled';
  });

  /**
   * The computed signals above read place lazily, so they may be declared before the constructor
   * assigns it. A field that called it directly would fail.
   */
  constructor(private readonly place: Signal<CategoryPlace>) {}

  /**
   * Prefers category_id and falls back to id only on null or undefined. '12' gives 12, while 'abc'
   * or a record with neither gives null, so NaN never reaches a caller.
   */
  idOf({ category_id, id }: CategoryRecord): number | null {
    const number = Number(category_id ?? id ?? Number.NaN);
    return Number.isNaN(number) ? null : number;
  }

  choose(id: number): void {
    const { context, section } = this.place();
    const path = ['/workspace', 'xtreams', context.playlistId, section, id];
    // Outside live, the open item is dropped before the category changes, and an ordinary
    // navigation adds a history entry.
    if (section !== 'live') {
      this.store.setSelectedItem(null);
      this.store.setSelectedCategory(id);
      void this.router.navigate(path);
      return;
    }
    // Only an address that names a category has to name this one now.
    const [, , , named] = XTREAM_SECTION_ROUTE_PATTERN.exec(this.router.url) ?? [];
    // The pattern's third group is undefined when the address has none, and also when the pattern
    // does not match at all, because of the empty array.
    if (named === undefined) {
      showLiveCategory(this.entry, this.store, id);
      return;
    }
    // Replacing the address keeps Back from stepping through each category tried. Query and
    // history state are passed on, since a navigation would otherwise drop them.
    this.store.setSelectedCategory(id);
    void this.router.navigate(path, {
      queryParamsHandling: 'preserve',
      replaceUrl: true,
      state: history.state as Record<string, unknown>,
    });
  }

  async loadManagementDialog(): Promise<CategoryDialog | null> {
    const { context, section } = this.place();
    const component = await this.dialogs.xtreamCategories?.();
    if (!component) return null;
    const data = { playlistId: context.playlistId, contentType: section };
    return { component, data, onSaved: () => void this.store.reloadCategories() };
  }
}

/**
 * Whatever is neither live nor series counts as movies: 'vod' leads to
 * WORKSPACE.CONTEXT.XTREAM_SYNCING_MOVIES.
 */
function getXtreamSyncLabelKey(section: WorkspaceSection): string {
  const type = section === 'live' || section === 'series' ? section : 'movies';
  return `WORKSPACE.CONTEXT.XTREAM_SYNCING_${type.toUpperCase()}`;
}
