/*
 * Shows the current order of a list in a tooltip and lets the user pick another from a menu. The
 * order itself lives in the `SortChoice` passed in: a click calls its `choose`, and the tooltip
 * and the ticked entry follow from what its `mode` returns.
 */
import { Component, computed, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { SortChoice } from '~/core/sort-choice';

/** A button with the orders of a list. */
@Component({
  selector: 'app-sort-menu',
  template: `
    @let label = ('WORKSPACE.SORT_LABEL' | translate) + (chosen().labelKey | translate);
    <button
      matIconButton
      type="button"
      [matMenuTriggerFor]="menu"
      [matTooltip]="label"
      [attr.aria-label]="nameKey() ? (nameKey() | translate) : label"
    >
      <mat-icon>sort_by_alpha</mat-icon>
    </button>
    <mat-menu #menu>
      @for (option of sort().options; track option.mode) {
        <button
          mat-menu-item
          type="button"
          role="menuitemradio"
          [attr.aria-checked]="option === chosen()"
          (click)="sort().choose(option.mode)"
        >
          <mat-icon>{{ option === chosen() ? 'check' : option.icon }}</mat-icon>
          {{ option.labelKey | translate }}
        </button>
      }
    </mat-menu>
  `,
  imports: [MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip, TranslatePipe],
})
export class SortMenuComponent {
  readonly sort = input.required<SortChoice>();
  /** Names the button where a page has several. */
  readonly nameKey = input('');

  /**
   * Falls back to the first option when none has the current mode. The result has to be an element
   * of `options` itself, because the template finds the ticked entry by identity. The list must
   * not be empty, as the template reads `labelKey` from the result.
   */
  protected readonly chosen = computed(() => {
    const { options, mode } = this.sort();
    return options.find((option) => option.mode === mode()) ?? options[0];
  });
}
