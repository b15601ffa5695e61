import { formatDate } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { intlLocaleSignal } from '~/core/locale/interface-locale';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { CoverTitlesService } from '../cover-titles.service';
import { NO_NAME } from '../no-name';
import { CoverComponent } from './cover.component';

/** These always show their titles: many have no picture, or one that says nothing. */
const LIVE_CARD_TYPES = ['live', 'radio'];

const PLACEHOLDER_ICONS: Partial<Record<string, string>> = { live: 'live_tv', radio: 'radio', series: 'tv' };

/** A title or channel as a poster. In a rail it has to be marked with `role="listitem"`. */
@Component({
  selector: 'app-content-card',
  templateUrl: './content-card.component.html',
  styleUrl: './content-card.component.scss',
  host: { '[class.content-card--posters-only]': 'postersOnly()' },
  imports: [CoverComponent, FocusableDirective, MatIcon],
})
export class ContentCardComponent {
  private readonly locale = intlLocaleSignal();
  private readonly coverTitles = inject(CoverTitlesService);

  readonly posterUrl = input<string | null>();
  readonly title = input.required<string>();
  /** `live`, `radio`, `movie` or `series`; anything else only stands on the badge. */
  readonly type = input<string>();
  readonly date = input<Date | number | string | null>();
  readonly showRemoveButton = input(false);
  readonly removeTooltip = input('Remove');
  /** Whether an icon stands in for a missing picture, and not a blank poster. */
  readonly showPlaceholder = input(true);
  readonly showTypeBadge = input(true);
  readonly allowPostersOnly = input(true);
  /** Of the card and its button; for grids that are one tab stop. */
  readonly tabIndex = input<number | null>(null);

  readonly cardClick = output();
  readonly cardFocused = output<boolean>();
  readonly remove = output();

  protected readonly postersOnly = computed(
    () =>
      this.allowPostersOnly() &&
      this.coverTitles.postersOnly() &&
      !LIVE_CARD_TYPES.includes(this.type() ?? ''),
  );
  protected readonly placeholderIcon = computed(() =>
    this.showPlaceholder() ? (PLACEHOLDER_ICONS[this.type() ?? ''] ?? 'movie') : null,
  );
  protected readonly name = computed(() => this.title() || NO_NAME);
  protected readonly dateText = computed(() => {
    const date = new Date(this.date() ?? NaN);
    // The first moment of all times stands for an unknown one.
    return date.getTime() > 0 ? formatDate(date, 'd MMM, HH:mm', this.locale()) : '';
  });
}
