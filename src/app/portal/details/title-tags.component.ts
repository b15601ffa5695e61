import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { formatRating } from '~/widgets/grid/grid-item';

type Named = readonly { name: string }[];
type Text = string | number | null;

/** What a film or series is in short, for the tags of its detail page: year, genres, length and the like. */
@Component({
  selector: 'app-title-tags',
  template: `
    @if (statusKey(); as key) {
      <span class="details__tag details__tag--status">{{ key | translate }}</span>
    }
    @if (year()) {
      <span class="details__tag">{{ year() }}</span>
    }
    @if (genreNames()) {
      <span class="details__tag">{{ genreNames() }}</span>
    }
    @if (duration()) {
      <span class="details__tag">{{ duration() }}</span>
    }
    @if (rating()) {
      <span class="details__tag details__tag--rating">★ {{ ratingText() }}</span>
    }
    @if (countryNames()) {
      <span class="details__tag">{{ countryNames() }}</span>
    }
    <ng-content />
  `,
  host: { style: 'display: contents' },
  imports: [TranslatePipe],
})
export class TitleTagsComponent {
  /** Of a series: the text for its production status. */
  readonly statusKey = input<string>();
  readonly year = input<Text>();
  /** Those of the metadata service go before the provider's text. */
  readonly genres = input<Named>();
  readonly genreText = input<string | null>();
  /** Such as "1 h 52 min". */
  readonly duration = input<string | null>();
  readonly rating = input<Text>();
  readonly countries = input<Named>();
  readonly countryText = input<string | null>();

  protected readonly genreNames = computed(() => namesOf(this.genres()) || this.genreText());
  /** As on the cards. */
  protected readonly ratingText = computed(() => formatRating(this.rating()));
  protected readonly countryNames = computed(() => namesOf(this.countries()) || this.countryText());
}

function namesOf(entries: Named | undefined): string {
  return (entries ?? []).map(({ name }) => name).join(', ');
}
