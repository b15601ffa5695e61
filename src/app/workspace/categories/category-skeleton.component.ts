/*
 * Draws fourteen placeholder rows of a dot, a label bar and a count, hidden from screen readers.
 */
import { Component } from '@angular/core';

/** Stands for the categories while they load. */
@Component({
  selector: 'app-category-skeleton',
  template: `
    @for (width of skeletonLabelWidths; track $index) {
      <div>
        <span class="skeleton dot"></span>
        <span class="label"><span class="skeleton" [style.width.%]="width"></span></span>
        <span class="skeleton count"></span>
      </div>
    }
  `,
  styleUrl: './category-skeleton.component.scss',
  host: { 'aria-hidden': 'true' },
})
export class CategorySkeletonComponent {
  /**
   * Each number makes one row and is the width of its label bar in percent.
   */
  protected readonly skeletonLabelWidths = [78, 66, 74, 59, 83, 69, 76, 62, 81, 64, 72, 67, 79, 61];
}
