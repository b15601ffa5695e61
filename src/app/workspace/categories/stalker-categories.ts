/*
 * Adapts the store of a Stalker portal to what the panel of categories expects. Many members pass
 * the store's signals straight on, while the counts, the lock and the management button are
 * derived from them, from the place shown and from the parental lock. Choosing a category takes
 * one of three ways, depending on the section. The dialog for all categories is imported on
 * demand, and errors of the portal become text for the user at the end.
 */
import { computed, inject, type Signal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { injectTranslator, type Translator } from '~/core/locale/translator';
import { stalkerLockCategoryType } from '~/library/parental-lock/lock-map';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { showLiveCategory } from '~/navigation/live-category-entry';
import { PortalStores } from '~/navigation/portal-stores';
import type { StalkerStore } from '~/stalker/catalog/stalker.store';
import { stalkerAuthErrorMessage } from '~/stalker/protocol/stalker-error-texts';
import { asStalkerPortalError, type StalkerPortalErrorKind } from '~/stalker/protocol/stalker-errors';
import type { CategoryRecord } from '~/widgets/categories/category-view.component';
import {
  type CategoryDialog,
  type CategoryPanelSource,
  type CategoryPlace,
  isAllCategory,
} from './category-panel';

/** Of an open portal. To be made where a component may inject. */
export class StalkerCategories implements CategoryPanelSource {
  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  /**
   * The cast leaves out the case of no open portal: the panel creates this object only while the
   * store is there, and creates another when the store changes.
   */
  private readonly store = inject(PortalStores).stalker() as StalkerStore;
  private readonly lock = inject(ParentalLockService);
  private readonly translate = injectTranslator();

  readonly categories = this.store.getCategoryResource;
  readonly selectedId = this.store.selectedCategoryId;
  readonly isLoading = this.store.isCategoryResourceLoading;
  readonly failure = computed(() => {
    const error = this.store.isCategoryResourceFailed();
    return error ? describeFailure(error, this.translate) : null;
  });
  readonly statusText = signal('');
  readonly canChoose = signal(true);

  readonly itemCounts = this.store.itvCategoryItemCounts;
  /** Only the whole list of channels tells how many there are in each category. */
  readonly showCounts = computed(
    () =>
      this.place().section === 'itv' && (this.store.itvFullListActive() || this.store.itvFullListLoading()),
  );
  /**
   * Counts are shown from the start of the loading, but are ready only once the whole list is
   * active.
   */
  readonly areCountsReady = this.store.itvFullListActive;
  readonly omitMissingCounts = true;

  /**
   * A section without a lock type withholds nothing and gets no dialog.
   */
  private readonly lockType = computed(() => stalkerLockCategoryType(this.place().section));
  readonly lockedCount = computed(() => {
    const type = this.lockType();
    if (!type || !this.lock.active()) return 0;
    return this.lock.lockedStalkerIds(this.place().context.playlistId, type).length;
  });
  /**
   * Never 'disabled' here: while the categories load, or after they failed, the button is not
   * there at all.
   */
  readonly management = computed(() =>
    this.lock.enabled() && !this.isLoading() && !this.store.isCategoryResourceFailed() ? 'enabled' : 'none',
  );

  constructor(private readonly place: Signal<CategoryPlace>) {}

  retry(): void {
    void this.store.retryContentPage();
  }

  idOf({ category_id }: CategoryRecord): string {
    // A number becomes text, so 7 gives '7'. A record without category_id gets '*', the id of the
    // list of all, so the result is never null.
    return `${category_id ?? '*'}`;
  }

  choose(id: string): void {
    const { context, section } = this.place();
    // Live channels go their own way and skip the navigation below.
    if (section === 'itv') return showLiveCategory(this.entry, this.store, id);
    this.store.setSelectedCategory(id);
    // The page follows the store.
    if (section === 'radio') return;
    const path = ['/workspace', 'stalker', context.playlistId, section];
    // For movies of playlist s, category 5 leads to /workspace/stalker/s/vod/5 and '*' to
    // /workspace/stalker/s/vod.
    void this.router.navigate(id === '*' ? path : [...path, id]);
  }

  async loadManagementDialog(): Promise<CategoryDialog | null> {
    const contentType = this.lockType();
    // Settled before the import, so that the dialog's code isn't fetched when it can't be used.
    if (!contentType || !(await this.lock.ensureLocksReadable())) return null;
    const dialog = await import('~/library/parental-lock/stalker-category-lock-dialog.component');
    // Read after the waits, while the type was read before them. manageCategories drops the result
    // if the place has changed meanwhile, so a mix of two places is not shown.
    const categories = this.store.getAllCategoriesForSelectedType().filter((one) => !isAllCategory(one));
    return {
      component: dialog.StalkerCategoryLockDialogComponent,
      data: { playlistId: this.place().context.playlistId, contentType, categories },
    };
  }
}

/** Of these the portal itself says nothing. */
const WITHOUT_PORTAL_TEXT: ReadonlySet<StalkerPortalErrorKind> = new Set([
  ...(['expired', 'in-use', 'moved', 'private', 'protected', 'unknown-device'] as const),
]);

/**
 * The order of the cases decides. A device conflict joins our texts with the portal's, and the
 * listed kinds use the general error texts even if portalText is set. Otherwise the portal's own
 * words win, so 'login-required' with a portalText shows that text. An error that is no portal
 * error has no kind and ends at the general hint.
 */
function describeFailure(error: unknown, translate: Translator): string {
  const { kind, portalText = '' } = asStalkerPortalError(error) ?? {};
  if (kind === 'device-conflict')
    return [
      translate('PORTALS.ERROR_VIEW.STALKER_DEVICE_CONFLICT'),
      translate('HOME.STALKER_PORTAL.DEVICE_FIELDS'),
      portalText,
    ]
      .join(' ')
      .trim();
  if (kind && WITHOUT_PORTAL_TEXT.has(kind)) return stalkerAuthErrorMessage(error, translate);
  if (portalText) return portalText;
  return translate(
    kind === 'login-required'
      ? 'PORTALS.ERROR_VIEW.STALKER_LOGIN_REQUIRED'
      : 'WORKSPACE.CONTEXT.LOAD_CATEGORIES_ERROR_HINT',
  );
}
