/*
 * Turns the title matches handed in by the parent into card records that are ready for display.
 * Whether only available titles are shown is read from the state of the history entry, so the
 * cards follow both that state and the matches. Apart from this, the place of the card focused
 * last decides which card is the tab stop, while key presses move the focus among the links in the
 * DOM.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { injectTranslator } from '~/core/locale/translator';
import { HistoryEntry } from '~/navigation/history-entry';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { neighbourControl } from '~/tv/focus/neighbour-control';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import type { TitleMatches, TitleResultItem, TitleScope } from './title-matches';

const SCOPES: readonly { scope: TitleScope; labelKey: string }[] = [
  { scope: 'portal', labelKey: 'XTREAM.ACTOR_SCOPE_THIS_PORTAL' },
  { scope: 'global', labelKey: 'XTREAM.ACTOR_SCOPE_ALL_PORTALS' },
];

/** Titles of the metadata service as a grid. Each leads to the user's copy of it, or to a search for one. */
@Component({
  selector: 'app-title-results',
  templateUrl: './title-results.component.html',
  styleUrl: './title-results.component.scss',
  imports: [
    CoverComponent,
    IllustratedMessageComponent,
    MatIcon,
    MatProgressSpinner,
    MatTooltip,
    RouterLink,
    TranslatePipe,
  ],
})
export class TitleResultsComponent {
  readonly headingKey = input.required<string>();
  readonly emptyMessageKey = input('XTREAM.ACTOR_NO_RESULTS');
  readonly matches = input.required<TitleMatches>();

  private readonly translate = injectTranslator();
  protected readonly scopes = SCOPES;
  protected readonly entry = inject(HistoryEntry);
  /**
   * A missing key, or any value other than true, counts as off.
   */
  protected readonly onlyAvailable = computed(() => this.entry.state()['onlyAvailable'] === true);
  /**
   * Waits until availability is known. Before that, the filter would hide titles that merely have
   * not been looked up yet.
   */
  private readonly isFiltered = computed(() => this.onlyAvailable() && this.matches().isAvailabilityKnown());
  /**
   * A title of 1999 with the character "Ann" gets the facts "1999 · Ann". Without a character the
   * crew job takes that place, and filter(Boolean) drops empty parts so that no separator is left
   * dangling.
   */
  protected readonly cards = computed(() =>
    this.matches()
      .items()
      .filter(({ available }) => available || !this.isFiltered())
      .map((item) => ({
        ...item,
        tooltip: item.character ? `${item.title} — ${item.character}` : item.title,
        facts: [item.year, item.character ?? this.jobOf(item)].filter(Boolean).join(' · '),
        // That all of them are there is said by the filter.
        badge: item.available
          ? (item.availableIn ?? (this.isFiltered() ? '' : this.translate('XTREAM.ACTOR_IN_LIBRARY')))
          : this.translate('XTREAM.ACTOR_SEARCH_IN_PORTAL'),
      })),
  );

  private readonly focusedCard = signal(0);
  /**
   * Never beyond the last card: when card 7 had the focus and the filter leaves 3 cards, the tab
   * stop is 2. Without cards it is -1, which matches none.
   */
  protected readonly tabStop = computed(() => Math.min(this.focusedCard(), this.cards().length - 1));

  protected onFocus(place: number): void {
    this.focusedCard.set(place);
  }

  protected onKey(event: KeyboardEvent): void {
    // Read anew at each key press, so the order is that of the links rendered right now.
    const cards = Array.from((event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('a'));
    // The key keeps its usual effect in the browser unless moveFocusTo answers that it took it.
    if (moveFocusTo(neighbourControl(event, cards))) event.preventDefault();
  }

  /**
   * The job becomes part of the translation key, so "director" needs an entry
   * XTREAM.CREW_JOB_DIRECTOR. Without a job the empty text is dropped from the facts.
   */
  private jobOf({ crewJob }: TitleResultItem): string {
    return crewJob ? this.translate(`XTREAM.CREW_JOB_${crewJob.toUpperCase()}`) : '';
  }
}
