/*
 * Lists popular titles for the facets in the address. The query is parsed into `facets`, these are
 * the params of the request, and its titles go through `createTitleMatches` to get their links. A
 * retry from the frame reloads the same request.
 */
import { Component, computed, inject, resource } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';
import { hasSameContent } from '~/core/same-content';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { hasDiscoverFacets, parseDiscoverFacets } from './discover-facets';
import { DiscoverPageComponent } from './discover-page.component';
import { createTitleMatches, PORTAL_TITLES } from './title-matches';
import { TitleResultsComponent } from './title-results.component';

/** Popular films or series of a year, genre or country, which the address names, and where the user can watch them. */
@Component({
  selector: 'app-discover-view',
  template: `
    <app-discover-page [isLoading]="isLoading()" [hasFailed]="hasFailed()" (retry)="found.reload()">
      <h1 heading>{{ 'XTREAM.DISCOVER_TITLE' | translate }}</h1>
      <ul heading>
        <li>
          {{ (facets().type === 'tv' ? 'XTREAM.DISCOVER_SERIES' : 'XTREAM.DISCOVER_MOVIES') | translate }}
        </li>
        @for (label of labels(); track $index) {
          <li dir="auto">{{ label }}</li>
        }
      </ul>
      <app-title-results
        headingKey="XTREAM.DISCOVER_RESULTS"
        [emptyMessageKey]="metadata.isEnabled() ? 'XTREAM.ACTOR_NO_RESULTS' : 'XTREAM.DISCOVER_EMPTY'"
        [matches]="matches"
      />
    </app-discover-page>
  `,
  styleUrl: './discover-view.component.scss',
  imports: [DiscoverPageComponent, TitleResultsComponent, TranslatePipe],
})
export class DiscoverViewComponent {
  protected readonly metadata = inject(TmdbEnrichmentService);
  private readonly portal = inject(PORTAL_TITLES);

  /**
   * The router's query is there on subscribing, which `requireSync` relies on to give a signal
   * without undefined. Parsing makes a new object each time; comparing by content keeps the old
   * one, so the same facets aren't requested again.
   */
  protected readonly facets = toSignal(inject(ActivatedRoute).queryParamMap.pipe(map(parseDiscoverFacets)), {
    requireSync: true,
    equal: hasSameContent,
  });
  protected readonly labels = computed(() => {
    const { genreLabel, year, countryLabel, countryCode } = this.facets();
    // A country without a label shows its code, while a genre without one shows nothing, as its id
    // would tell the user little.
    return [genreLabel, year, countryLabel ?? countryCode].filter((label) => label !== null);
  });
  protected readonly found = resource({
    // Undefined keeps the resource idle: with the service off or no facet in the address, nothing
    // is requested and the list stays empty.
    params: () => (this.metadata.isEnabled() && hasDiscoverFacets(this.facets()) ? this.facets() : undefined),
    loader: ({ params }) => this.metadata.discoverTitles(params.type, params),
  });
  /**
   * Waits for the lists of the open source too, as the links of the results depend on them.
   */
  protected readonly isLoading = computed(() => this.found.isLoading() || this.portal.isLoading());
  /**
   * Null is the answer of a failed request. Undefined means that none has been made or that it is
   * still running, which is no failure.
   */
  protected readonly hasFailed = computed(() => this.found.value() === null);
  protected readonly matches = createTitleMatches(computed(() => this.found.value() ?? []));
}
