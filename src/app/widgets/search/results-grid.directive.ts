import { Directive, ElementRef, inject } from '@angular/core';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { neighbourControl } from '~/tv/focus/neighbour-control';

export const RESULT_CARD = 'app-content-card > .card';

/** Cards of search results. The arrow keys lead from one to the next, as in a grid of covers. */
@Directive({
  selector: '[appResultsGrid]',
  host: { class: 'results-grid', tabindex: '-1', '(keydown)': 'onKey($event)' },
})
export class ResultsGridDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected onKey(event: KeyboardEvent): void {
    const cards = Array.from(this.host.querySelectorAll<HTMLElement>(RESULT_CARD));
    if (moveFocusTo(neighbourControl(event, cards))) event.preventDefault();
  }
}
