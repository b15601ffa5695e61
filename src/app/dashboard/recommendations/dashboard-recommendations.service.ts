/*
 * Finds titles like those watched last and keeps the ones that the user's sources hold. Loading
 * picks the seeds, fetches a list for each, merges the lists and matches the result against the
 * sources. The raw answer is stored, and what is known or hidden is filtered out only when the
 * items are computed, so a new favourite disappears from them without another request.
 */
import { computed, inject, Injectable, signal, untracked } from '@angular/core';
import type { TitleMatch } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { TitleMatchService } from '~/library/matching/title-match.service';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { toDiscoveredTitles } from '~/library/metadata/tmdb-lists';
import { DashboardDataService } from '../activity/dashboard-data.service';
import {
  buildExclusionIndex,
  mergeRecommendations,
  pickSeeds,
  type Recommendation,
  selectRecommendations,
} from './recommendation-rules';
import { findTitleDetails, tmdbLookupIdentity } from './tmdb-lookup';

/** Titles like those watched last, as far as the user's sources have them. */
@Injectable({ providedIn: 'root' })
export class DashboardRecommendationsService {
  private readonly data = inject(DashboardDataService);
  private readonly tmdb = inject(TmdbEnrichmentService);
  private readonly titleMatches = inject(TitleMatchService);
  private readonly requests = createLatestRequestTracker();

  /**
   * Titles and matches share one signal so that they always belong to the same answer.
   */
  private readonly found = signal<{ titles: Recommendation[]; matches: TitleMatch[] } | null>(null);
  /** What the last complete answer belongs to. */
  private loadedFor?: string;
  private readonly loading = signal(false);

  readonly isLoading = this.loading.asReadonly();
  readonly items = computed(() => {
    const found = this.found();
    if (!found || !this.tmdb.isEnabled()) return [];
    const isKnown = buildExclusionIndex([...this.data.recentTitles(), ...this.data.favoriteTitles()]);
    return selectRecommendations(found.titles, this.titleMatches.visibleMatches(found.matches), isKnown);
  });
  /** The watched title that all of them are like, if it is one. */
  readonly onlySeed = computed(() => {
    // Two items from the seed Dune give Dune; one from Dune and one from Heat give undefined, as
    // does an empty list.
    const [first, ...others] = new Set(this.items().map(({ title }) => title.seedTitle));
    return others.length === 0 ? first : undefined;
  });

  /** Asks only when history, sources or language have changed. An effect that calls this follows these. */
  async load(): Promise<void> {
    // Everything that decides about a new request is read before the first await, because an
    // effect tracks only what is read synchronously.
    if (!this.tmdb.isEnabled() || !this.titleMatches.isAvailable) return;
    const seeds = pickSeeds(this.data.recentTitles());
    const sources = this.data.playlists().map(({ _id }) => _id);
    // Order counts: the same seeds in another order make another key and are asked about again.
    const wanted = JSON.stringify([this.tmdb.language(), sources, seeds.map(tmdbLookupIdentity)]);
    // Keeps signals read inside the search from becoming dependencies of the calling effect.
    if (wanted !== this.loadedFor) await untracked(() => this.find(seeds, wanted));
  }

  private async find(seeds: readonly UnifiedCollectionItem[], wanted: string): Promise<void> {
    const request = this.requests.start();
    // Set before the first await, so that a second call with the same key does not ask again while
    // this one is under way.
    this.loadedFor = wanted;
    this.loading.set(true);
    const lists = await Promise.all(seeds.map((seed) => this.recommendationsOf(seed)));
    const titles = mergeRecommendations(lists.filter((list) => list !== null));
    const matches = await this.titleMatches.matchTitles(titles);
    // An overtaken request leaves the loading flag alone, since it now belongs to the newer one.
    if (!this.requests.isLatest(request)) return;
    this.loading.set(false);
    const isComplete = lists.every((list) => list !== null);
    // Forgetting the key lets the next call ask again; nothing here repeats the request by itself.
    if (!isComplete) this.loadedFor = undefined;
    // Without any answer the ones before are better than none.
    if (isComplete || titles.length > 0) this.found.set({ titles, matches });
  }

  private async recommendationsOf(seed: UnifiedCollectionItem): Promise<Recommendation[] | null> {
    const details = await findTitleDetails(this.tmdb, seed);
    // Null means no answer and makes the whole result incomplete, whereas an answer without
    // recommendations gives an empty list and counts as complete.
    if (!details) return null;
    const seedTitle = details.title || details.name || seed.name;
    const titles = toDiscoveredTitles(details.title ? 'movie' : 'tv', [details.recommendations ?? {}]);
    return titles.map((title) => ({ ...title, seedTitle }));
  }
}
