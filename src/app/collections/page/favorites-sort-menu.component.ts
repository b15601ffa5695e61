/*
 * Shows a button with a menu of sort orders and marks the one in use. The parent owns the order
 * through the two-way `mode` and has to supply the first value, as nothing is read from storage
 * here. A choice goes to the parent and is also saved. Button and entries get their label keys
 * from the same function, so both name an order alike.
 */
import { Component, computed, model } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import {
  favoritesSortLabelKey,
  type FavoritesSortMode,
  saveFavoritesSortMode,
} from '~/library/collections/favorites-sort';

/**
 * The menu keeps this order. The check by `satisfies` refuses an unknown mode, but doesn't notice
 * when one is left out.
 */
const OPTIONS = [
  { mode: 'custom', icon: 'drag_indicator' },
  { mode: 'name-asc', icon: 'sort_by_alpha' },
  { mode: 'name-desc', icon: 'sort_by_alpha' },
  { mode: 'date-desc', icon: 'schedule' },
] as const satisfies { mode: FavoritesSortMode; icon: string }[];

/** How the favourite channels are sorted. The choice outlasts the page. */
@Component({
  selector: 'app-favorites-sort-menu',
  template: `
    @let label = ('WORKSPACE.SORT_LABEL' | translate) + (labelKey() | translate);
    <button
      matIconButton
      type="button"
      [matMenuTriggerFor]="menu"
      [matTooltip]="label"
      [attr.aria-label]="label"
    >
      <mat-icon>sort_by_alpha</mat-icon>
    </button>
    <mat-menu #menu>
      @for (option of options; track option.mode) {
        <button
          mat-menu-item
          type="button"
          role="menuitemradio"
          [attr.aria-checked]="option.mode === mode()"
          (click)="choose(option.mode)"
        >
          <mat-icon>{{ option.mode === mode() ? 'check' : option.icon }}</mat-icon>
          {{ option.labelKey | translate }}
        </button>
      }
    </mat-menu>
  `,
  imports: [MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip, TranslatePipe],
})
export class FavoritesSortMenuComponent {
  readonly mode = model.required<FavoritesSortMode>();

  /**
   * Put together once for each instance, as the options are fixed; the template translates the
   * keys.
   */
  protected readonly options = OPTIONS.map((option) => ({
    ...option,
    labelKey: favoritesSortLabelKey(option.mode),
  }));
  protected readonly labelKey = computed(() => favoritesSortLabelKey(this.mode()));

  protected choose(mode: FavoritesSortMode): void {
    this.mode.set(mode);
    saveFavoritesSortMode(mode);
  }
}
