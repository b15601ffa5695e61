/*
 * Declares a list in which each category can be toggled between shown and hidden and between
 * locked and open. The class keeps no choices of its own: they arrive through `rows`, and the two
 * outputs hand the affected choice back to the parent, which has to pass in new rows for a change
 * to appear. The search term is the one value that flows both ways.
 */
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, input, model, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { AmountPipe } from '~/core/locale/amount.pipe';

/** A category or group while the user decides about it. */
export interface CategoryChoice {
  readonly id: string | number;
  readonly name: string;
  readonly itemCount?: number;
  readonly isShown?: boolean;
  readonly isLocked?: boolean;
}

/** Categories to show and lock, with a search above them. The dialog around it finds, changes and stores them. */
@Component({
  selector: 'app-category-choices',
  templateUrl: './category-choices.component.html',
  styleUrl: './category-choices.component.scss',
  providers: [FORM_FIELD_LOOK],
  imports: [
    AmountPipe,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    RowFocusDirective,
    TranslatePipe,
  ],
})
export class CategoryChoicesComponent<Choice extends CategoryChoice = CategoryChoice> {
  /** What was found. */
  readonly rows = input.required<readonly Choice[]>();
  readonly searchTerm = model.required<string>();
  /** Already translated, like `emptyText`. */
  readonly searchLabel = input.required<string>();
  readonly emptyText = input.required<string>();
  readonly canHide = input(true);
  readonly canLock = input(true);
  readonly disabled = input(false);

  /**
   * Typed as `Choice`, so a parent that passes in a richer row type gets that type back without a
   * cast.
   */
  readonly shownToggled = output<Choice>();
  readonly lockToggled = output<Choice>();

  /**
   * Fits the shape of a track function for the virtual list. Tracking by id lets a row keep its
   * element when the parent replaces the choice object, so ids must be unique within `rows`.
   */
  protected idOf(_index: number, { id }: CategoryChoice): string | number {
    return id;
  }
}
