import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { formatRating } from '~/widgets/grid/grid-item';
import type { DiscoverLink, DiscoverNavigator } from '../discover/discover-navigator';

type Text = string | number | null;

interface Tag {
  name: Text | undefined;
  /** Without one it is plain text. */
  target?: DiscoverLink | null;
}

/**
 * What a film or series is in short, for the tags of its detail page: year, genres, length and the like. With a
 * navigator, some lead to titles that share them.
 */
@Component({
  selector: 'app-title-tags',
  template: `
    @if (statusKey(); as key) {
      <span class="details__tag details__tag--status">{{ key | translate }}</span>
    }
    <ng-container [ngTemplateOutlet]="linked" [ngTemplateOutletContext]="{ $implicit: yearTags() }" />
    <ng-container [ngTemplateOutlet]="linked" [ngTemplateOutletContext]="{ $implicit: genreTags() }" />
    @if (duration()) {
      <span class="details__tag">{{ duration() }}</span>
    }
    @if (ratingText(); as text) {
      <span class="details__tag details__tag--rating">★ {{ text }}</span>
    }
    <ng-container [ngTemplateOutlet]="linked" [ngTemplateOutletContext]="{ $implicit: countryTags() }" />
    <ng-content />

    <ng-template #linked let-tags>
      @if (tags.length > 0) {
        <span class="details__tag">
          @for (tag of tags; track $index) {
            <a [routerLink]="tag.target?.link" [queryParams]="tag.target?.queryParams">{{ tag.name }}</a>{{
              $last ? '' : ', '
            }}
          }
        </span>
      }
    </ng-template>
  `,
  host: { style: 'display: contents' },
  imports: [NgTemplateOutlet, RouterLink, TranslatePipe],
})
export class TitleTagsComponent {
  readonly discover = input<DiscoverNavigator>();
  /** Of a series: the text for its production status. */
  readonly statusKey = input<string>();
  readonly year = input<Text>();
  /** Those of the metadata service go before the provider's text. */
  readonly genres = input<readonly { id: number; name: string }[]>();
  readonly genreText = input<string | null>();
  /** Such as "1 h 52 min". */
  readonly duration = input<string | null>();
  readonly rating = input<Text>();
  readonly countries = input<readonly { code: string; name: string }[]>();
  readonly countryText = input<string | null>();

  protected readonly yearTags = computed(() =>
    tagsOf([{ name: this.year(), target: this.discover()?.year(this.year()) }]),
  );
  protected readonly genreTags = computed(() => {
    const genres = this.genres()?.map((one) => ({ name: one.name, target: this.discover()?.genre(one) }));
    return tagsOf(genres, this.genreText());
  });
  protected readonly countryTags = computed(() => {
    const countries = this.countries()?.map((one) => ({
      name: one.name,
      target: this.discover()?.country(one),
    }));
    return tagsOf(countries, this.countryText());
  });
  /** As on the cards. */
  protected readonly ratingText = computed(() => formatRating(this.rating()));
}

function tagsOf(known: readonly Tag[] | undefined, text?: string | null): readonly Tag[] {
  return (known?.length ? known : [{ name: text }]).filter(({ name }) => name);
}
