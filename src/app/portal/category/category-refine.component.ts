/*
 * Derives the sort orders and rating limits a category can offer, and the ones in force, from the
 * catalog passed in. No choice is stored here: the computed values follow the catalog's signals,
 * and what the source supports narrows both lists.
 */
import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { formatNumber } from '~/core/locale/formats';
import type { CatalogSortMode } from '~common/portals/xtream-records';
import type { PortalCatalogFacade } from './portal-catalog-facade';

/**
 * Modes that need ratings must begin with "rating", because `sortModes` filters by that prefix.
 */
const SORT_MODES: { mode: CatalogSortMode; labelKey: string }[] = [
  { mode: 'date-desc', labelKey: 'WORKSPACE.SORT_DATE_DESC' },
  { mode: 'date-asc', labelKey: 'WORKSPACE.SORT_DATE_ASC' },
  { mode: 'name-asc', labelKey: 'WORKSPACE.SORT_NAME_ASC' },
  { mode: 'name-desc', labelKey: 'WORKSPACE.SORT_NAME_DESC' },
  { mode: 'rating-desc', labelKey: 'WORKSPACE.SORT_TOP_RATED' },
  { mode: 'rating-asc', labelKey: 'WORKSPACE.SORT_LOWEST_RATED' },
];
/** "Any rating" first. */
const LOWEST_RATINGS = [null, 9, 8, 7, 6, 5];

/** Sorts a category and filters it by rating, as far as its source can. */
@Component({
  selector: 'app-category-refine',
  templateUrl: './category-refine.component.html',
  styleUrl: './category-refine.component.scss',
  imports: [MatIcon, MatMenuModule, TranslatePipe],
})
export class CategoryRefineComponent {
  readonly catalog = input.required<PortalCatalogFacade>();

  /**
   * A plain property, not a signal: it is read again only when another catalog is passed in.
   */
  private readonly hasRatings = computed(() => this.catalog().supportsRatingSort === true);
  protected readonly sortMode = computed(() => this.catalog().contentSortMode());
  /**
   * A missing or unlisted mode gets the custom label.
   */
  protected readonly sortLabelKey = computed(
    () => SORT_MODES.find(({ mode }) => mode === this.sortMode())?.labelKey ?? 'WORKSPACE.SORT_CUSTOM',
  );
  /**
   * Without ratings, four of the six orders remain.
   */
  protected readonly sortModes = computed(() => {
    if (!this.sortMode()) return [];
    return SORT_MODES.filter(({ mode }) => this.hasRatings() || !mode.startsWith('rating'));
  });
  /**
   * Sorting by rating is not enough: without `setMinRating` the list stays empty.
   */
  protected readonly ratings = computed(() =>
    this.hasRatings() && this.catalog().setMinRating ? LOWEST_RATINGS : [],
  );
  /**
   * Null, the "any rating" entry, also when no limits are offered.
   */
  protected readonly minRating = computed(() =>
    this.ratings().length > 0 ? (this.catalog().minRating?.() ?? null) : null,
  );

  /** As cards write ratings: "7.0". */
  protected toText(rating: number | null): string {
    return rating === null ? '' : formatNumber(rating, 1);
  }
}
