/*
 * Feeds the category view with 200,000 invented films held in memory. The component provides the
 * catalogue under the facade token, so the view gets it by injection. Search text, lowest rating
 * and sort mode are signals that one computed list of matches reads; the count, the visible part
 * and hasMore derive from that list and from how many films are loaded. Nothing is fetched, so the
 * loading and error signals keep their first values here.
 */
import { Component, computed, Injectable, signal } from '@angular/core';
import { PORTAL_CATALOG_FACADE } from '~/library/portal-tokens';
import { CategoryContentViewComponent } from '~/portal/category/category-content-view.component';
import type { CatalogSortMode } from '~common/portals/xtream-records';
import type { PortalCatalogFacade } from '~/portal/category/portal-catalog-facade';
import { FILM_TITLES, posterOf } from './artwork';

const FILMS = 200_000;
const PAGE = 50;
const RATINGS = [7.8, 8.2, 7.1, 7.4, 6.9, 7.6, 6.4, 7.9, 7.3, 8.4, 7.0, 7.7];

interface Film {
  id: number;
  title: string;
  poster_url: string;
  rating: number;
}

/** A category as large as the largest accounts have. */
@Injectable()
class LargeCatalog implements PortalCatalogFacade {
  readonly provider = 'xtream';
  readonly contentType = signal('vod' as const);
  readonly selectedCategory = signal({ category_id: 1 });
  readonly selectedCategoryTitle = signal('New releases');
  readonly isPaginatedContentLoading = signal(false);
  readonly isAppending = signal(false);
  readonly appendError = signal(null);
  readonly selectedItem = signal(null);
  readonly contentSortMode = signal<CatalogSortMode>('date-desc');
  readonly supportsRatingSort = true;
  readonly minRating = signal<number | null>(null);

  private readonly search = signal('');
  private readonly loaded = signal(PAGE);
  /**
   * Titles repeat after 18 films, and later rounds get a number: id 0 is 'The white meridian' and
   * id 18 is 'The white meridian 2'. Posters use the bare title, so the rounds share them.
   */
  private readonly films = Array.from({ length: FILMS }, (_, id): Film => {
    const title = FILM_TITLES[id % FILM_TITLES.length];
    const copy = Math.floor(id / FILM_TITLES.length);
    return {
      id,
      title: copy > 0 ? `${title} ${copy + 1}` : title,
      poster_url: posterOf(title),
      rating: RATINGS[id % RATINGS.length],
    };
  });
  private readonly matches = computed(() => {
    const text = this.search().toLowerCase();
    // filter returns a new array, which lets reverse below work in place without disturbing films.
    // An unset minimum counts as 0.
    const films = this.films.filter(
      ({ title, rating }) => rating >= (this.minRating() ?? 0) && title.toLowerCase().includes(text),
    );
    return this.contentSortMode() === 'date-asc' ? films.reverse() : films;
  });
  readonly categoryItemCount = computed(() => this.matches().length);
  /**
   * With 120 matches, loading twice more raises the limit from 50 to 100 and 150; slice then stops
   * at 120 and hasMore turns false.
   */
  readonly paginatedContent = computed(() => this.matches().slice(0, this.loaded()));
  readonly hasMore = computed(() => this.loaded() < this.matches().length);

  initialize(): void {
    this.loaded.set(PAGE);
  }

  setSearchQuery(query: string): void {
    this.search.set(query);
  }

  setContentSortMode(mode: CatalogSortMode): void {
    this.contentSortMode.set(mode);
  }

  setMinRating(value: number | null): void {
    this.minRating.set(value);
  }

  loadMore(): void {
    this.loaded.update((count) => count + PAGE);
  }

  retryAppend(): void {
    this.loadMore();
  }

  pathTo(): string[] {
    return ['/dev/film'];
  }

  getItemProgress(item: object) {
    const { id } = item as Film;
    // The pattern repeats after 60 ids: 0 is at 43 %, 1 and 7 are watched, 9 is at 77 % and the
    // rest are at 0, so id 61 is watched like id 1.
    const progress = { 0: 43, 1: 100, 7: 100, 9: 77 }[id % 60] ?? 0;
    return { progress, watchState: progress === 100 ? 'watched' : 'unwatched' } as const;
  }
}

@Component({
  selector: 'app-film-category-page',
  template: `<main><app-category-content-view /></main>`,
  styles: 'main { height: 100vh }',
  providers: [{ provide: PORTAL_CATALOG_FACADE, useClass: LargeCatalog }],
  imports: [CategoryContentViewComponent],
})
export class FilmCategoryPageComponent {}
