import { Component, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { SeriesStart } from '../series/quick-start';

/** The buttons of a series: the episode that comes next, and favourite. Others are its content. */
@Component({
  selector: 'app-series-actions',
  template: `
    @if (quickStart(); as next) {
      <button
        type="button"
        data-main-action
        class="play-btn"
        [class.play-btn--launching]="isStarting()"
        [attr.aria-busy]="isStarting()"
        [disabled]="next.disabled"
        (click)="quickStartClicked.emit()"
      >
        <mat-icon>{{ next.icon }}</mat-icon>
        <span class="play-btn__copy">
          <span class="play-btn__label">{{ next.labelKey | translate: next.labelParams }}</span>
          <span class="play-btn__meta" dir="auto">{{ next.episodeLabel }}</span>
        </span>
      </button>
    }
    <button
      type="button"
      class="title-btn"
      [class.title-btn--favorite]="isFavorite()"
      (click)="favoriteToggled.emit(!isFavorite())"
    >
      <mat-icon>{{ isFavorite() ? 'check' : 'add' }}</mat-icon>
      {{ (isFavorite() ? 'PORTALS.REMOVE_FROM_FAVORITES' : 'PORTALS.ADD_TO_FAVORITES') | translate }}
    </button>
    <ng-content />
  `,
  host: { style: 'display: contents' },
  imports: [MatIcon, TranslatePipe],
})
export class SeriesActionsComponent {
  readonly quickStart = input<SeriesStart | null>();
  /** Whether the stream of an episode is being looked for. */
  readonly isStarting = input(false);
  readonly isFavorite = input(false);

  readonly quickStartClicked = output();
  /** What it is to be now. */
  readonly favoriteToggled = output<boolean>();
}
