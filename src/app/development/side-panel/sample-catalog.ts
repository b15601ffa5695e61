/*
 * Imitates the Xtream and the Stalker store on one shared set of signals, so that both show the
 * same categories and selection. Setting the state switches the loading and importing flags of
 * both, and the failure of the Stalker one. The Xtream side starts from the store of a parent
 * injector and overrides part of it; the Stalker side is a plain object.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { XtreamStore } from '~/xtream/store/xtream.store';

export type SampleState = 'ready' | 'loading' | 'importing' | 'failed';

const GENRES = ['News', 'Sports', 'Documentary', 'Films', 'Kids', 'Music', 'Regional', 'Entertainment'];
const CATEGORIES = ['', ' HD', ' UHD', ' from abroad']
  .flatMap((kind) => GENRES.map((genre) => genre + kind))
  .map((category_name, at) => ({ category_id: `${at + 1}`, category_name }));
/**
 * Keyed by the numeric category id, with counts scattered from 3 to at most 322: id 1 gets 3, id 2
 * gets 100 and id 5 gets 3 + 388 % 320 = 71.
 */
const CHANNEL_COUNTS = new Map(CATEGORIES.map((_category, at) => [at + 1, 3 + ((at * 97) % 320)]));

/** The catalogue of an open source, in any state, as an Xtream and as a Stalker source. */
@Injectable()
export class SampleCatalog {
  readonly state = signal<SampleState>('ready');
  private readonly selectedId = signal<string | null>('3');
  private readonly isLoading = computed(() => this.state() === 'loading');
  private readonly isImporting = computed(() => this.state() === 'importing');
  private readonly categories = computed(() => (this.isLoading() ? [] : CATEGORIES));
  private readonly withAllChannels = computed(() => [
    { category_id: '*', category_name: 'All channels' },
    ...this.categories(),
  ]);
  private readonly counts = signal(CHANNEL_COUNTS);

  /**
   * The spread comes first, since a later key replaces an earlier one. Ids are numbers here but
   * strings in the shared selection, so they are converted both ways.
   */
  readonly xtream = {
    ...inject(XtreamStore, { skipSelf: true }),
    selectedCategoryId: computed(() => (this.selectedId() === null ? null : Number(this.selectedId()))),
    getCategoriesBySelectedType: this.categories,
    getCategoryItemCounts: this.counts,
    isImporting: this.isImporting,
    currentImportPhase: signal('loading-live' as const),
    selectedTypeContentState: computed(() => (this.isImporting() || this.isLoading() ? 'loading' : 'ready')),
    setSelectedCategory: (id: number | null) => this.selectedId.set(id === null ? null : `${id}`),
  };

  /**
   * The extra count of 4711 belongs to 'All channels': its id '*' is NaN as a number, and a Map
   * can find NaN as a key.
   */
  readonly stalker = {
    selectedCategoryId: this.selectedId,
    getSelectedCategoryName: signal(''),
    getCategoryResource: this.withAllChannels,
    getAllCategoriesForSelectedType: this.withAllChannels,
    isCategoryResourceLoading: this.isLoading,
    isCategoryResourceFailed: computed(() =>
      this.state() === 'failed' ? { name: 'StalkerPortalError', kind: 'login-required' } : null,
    ),
    itvCategoryItemCounts: computed(() => new Map([...this.counts(), [Number.NaN, 4711]])),
    itvFullListActive: computed(() => !this.isImporting()),
    itvFullListLoading: this.isImporting,
    setSelectedCategory: (id: string) => this.selectedId.set(id),
    setSearchPhrase: () => undefined,
  };

  /** For the frame. */
  readonly stores = { xtream: signal(this.xtream), stalker: signal(this.stalker) };
}
