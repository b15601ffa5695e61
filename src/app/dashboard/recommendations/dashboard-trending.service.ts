import { computed, inject, Injectable, signal } from '@angular/core';
import type { TitleMatch } from '~common/portals/xtream-records';
import { TitleMatchService } from '~/library/matching/title-match.service';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import type { TrendingTitle } from '~/library/metadata/tmdb-lists';
import { matchTitles } from './recommendation-rules';

/** The titles of the week, each with its copy in the user's sources where there is one. */
@Injectable({ providedIn: 'root' })
export class DashboardTrendingService {
  private readonly tmdb = inject(TmdbEnrichmentService);
  private readonly titleMatches = inject(TitleMatchService);

  private readonly found = signal<{ titles: TrendingTitle[]; matches: TitleMatch[] }>({
    titles: [],
    matches: [],
  });
  private readonly loading = signal(false);

  readonly isLoading = this.loading.asReadonly();
  readonly items = computed(() => {
    const { titles, matches } = this.found();
    return this.tmdb.isEnabled() ? matchTitles(titles, this.titleMatches.visibleMatches(matches)) : [];
  });

  /** Once for as long as the program runs, and again after a failure. */
  async load(): Promise<void> {
    const isDone = this.found().titles.length > 0 || this.loading();
    if (isDone || !this.tmdb.isEnabled() || !this.titleMatches.isAvailable) return;
    this.loading.set(true);
    const titles = await this.tmdb.getTrendingWeek();
    const matches = await this.titleMatches.matchTitles(titles);
    this.found.set({ titles, matches });
    this.loading.set(false);
  }
}
