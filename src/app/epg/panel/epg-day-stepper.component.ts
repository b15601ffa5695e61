/*
 * Shows a day between two arrows and reports which way the user wants to go. It keeps no day of
 * its own: a click only emits a direction, and the text changes when the parent passes another
 * `date`.
 */
import { Component, computed, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { formatMoment } from '~/core/locale/formats';

/** Previous day, the day shown, next day. */
@Component({
  selector: 'app-epg-day-stepper',
  template: `
    <button
      matIconButton
      type="button"
      [attr.aria-label]="'EPG.PREVIOUS_DAY' | translate"
      (click)="stepDay.emit('prev')"
    >
      <mat-icon>chevron_left</mat-icon>
    </button>
    <p aria-live="polite">
      <b>{{ isToday() ? ('EPG.TIMELINE.TODAY' | translate) : weekday() }}</b>
      <small>{{ fullDate() }}</small>
    </p>
    <button
      matIconButton
      type="button"
      [attr.aria-label]="'EPG.NEXT_DAY' | translate"
      (click)="stepDay.emit('next')"
    >
      <mat-icon>chevron_right</mat-icon>
    </button>
  `,
  styleUrl: './epg-day-stepper.component.scss',
  // As time runs on the ribbon, whatever the language.
  host: { dir: 'ltr' },
  imports: [MatIcon, MatIconButton, TranslatePipe],
})
export class EpgDayStepperComponent {
  readonly date = input.required<Date>();
  /**
   * Comes from the parent, as there is no clock here. It replaces the weekday with the word for
   * today; the full date stays.
   */
  readonly isToday = input(false);
  /**
   * Emitted for every click: no first or last day is enforced here.
   */
  readonly stepDay = output<'prev' | 'next'>();

  protected readonly weekday = computed(() => formatMoment(this.date(), 'weekday'));
  protected readonly fullDate = computed(() => formatMoment(this.date(), 'weekdayAndDay'));
}
