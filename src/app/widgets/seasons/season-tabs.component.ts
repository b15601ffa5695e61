/*
 * Joins the season keys with their counts, posters and the selected key into one list, from which
 * the selected season, the choice between tabs and menu, and the tab stop are derived. A choice is
 * only emitted: the selection changes once the parent passes the new key back in. The one state
 * kept here is the set of dropped poster addresses. Keys move the focus among the tabs without
 * choosing a season.
 */
import { Component, computed, ElementRef, inject, input, output, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { stepToRight } from '~/core/dom/keyboard';
import { hasModifier } from '~/core/dom/page-state';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { PictureDirective } from '../picture.directive';
import { ExpandableTextComponent } from './expandable-text.component';

/** More seasons than this are chosen from a menu. */
const MOST_TABS = 6;

/** Chooses a season. It only tells; whoever uses it gives back the chosen one. */
@Component({
  selector: 'app-season-tabs',
  templateUrl: './season-tabs.component.html',
  styleUrl: './season-tabs.component.scss',
  imports: [
    AmountPipe,
    ExpandableTextComponent,
    MatButton,
    MatIcon,
    MatMenuModule,
    PictureDirective,
    TranslatePipe,
  ],
})
export class SeasonTabsComponent {
  /** In the order in which they are shown. Everything else is by these keys. */
  readonly seasonKeys = input.required<readonly string[]>();
  readonly selectedSeason = input<string>();
  readonly episodeCounts = input<Readonly<Record<string, number>>>({});
  readonly watchedCounts = input<Readonly<Record<string, number>>>({});
  readonly seasonDescription = input<string>();
  readonly playingSeasonKey = input<string | null>();
  readonly seasonPosters = input<Readonly<Record<string, string>> | null>();
  readonly seasonSelected = output<string>();
  readonly backToPlayingRequested = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Holds addresses, not season keys, so seasons that share a poster lose it together.
   */
  private readonly failedPosters = signal<ReadonlySet<string>>(new Set());

  protected readonly seasons = computed(() =>
    this.seasonKeys().map((key) => {
      const poster = this.seasonPosters()?.[key];
      const episodeCount = this.episodeCounts()[key];
      // A season with no episodes or no known count is never completed. With 8 episodes it takes 8
      // watched ones, and a missing watched count is taken as 0.
      return {
        key,
        episodeCount,
        isSelected: key === this.selectedSeason(),
        isCompleted: episodeCount > 0 && (this.watchedCounts()[key] ?? 0) >= episodeCount,
        poster: poster && !this.failedPosters().has(poster) ? poster : null,
      };
    }),
  );
  protected readonly selected = computed(() => this.seasons().find(({ isSelected }) => isSelected));
  protected readonly hasMenu = computed(() => this.seasons().length > MOST_TABS);
  /** The one that Tab leads to; the arrow keys lead to the others. */
  protected readonly tabStop = computed(() => (this.selected() ?? this.seasons().at(0))?.key);

  protected select(key: string): void {
    if (key !== this.selectedSeason()) this.seasonSelected.emit(key);
  }

  protected dropPoster(address: string): void {
    // Needs a new set: a signal that is given the same object again notifies nobody.
    this.failedPosters.update((failed) => new Set(failed).add(address));
  }

  protected onTabKey(event: KeyboardEvent): void {
    const tabs = Array.from(this.host.querySelectorAll<HTMLElement>('[role="tab"]'));
    const current = tabs.findIndex((tab) => tab === event.target);
    const right = stepToRight(this.host);
    const targets: Readonly<Record<string, number>> = {
      ArrowRight: current + right,
      ArrowLeft: current - right,
      Home: 0,
      End: -1,
    };
    // Stands before `preventDefault`, so that other keys, and shortcuts with a modifier, keep
    // their usual effect.
    if (hasModifier(event) || !Object.hasOwn(targets, event.key)) return;
    event.preventDefault();
    // The remainder keeps its sign and `at` counts negative positions from the end, so the arrows
    // wrap around: of 5 tabs, 5 % 5 is the first and -1 the last.
    tabs.at(targets[event.key] % tabs.length)?.focus();
  }
}
