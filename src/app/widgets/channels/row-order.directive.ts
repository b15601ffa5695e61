import { LiveAnnouncer } from '@angular/cdk/a11y';
import { DestroyRef, Directive, ElementRef, inject, input, output } from '@angular/core';
import { injectTranslator } from '~/core/locale/translator';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { RowDrag } from './row-drag';

/** Places count from 0. */
export interface RowMove {
  from: number;
  to: number;
}

/**
 * Lets the user put the rows of a scrolled list in order: by their `data-drag-handle`, or with Alt and the arrow keys. The
 * list may draw only some of its rows.
 */
@Directive({
  selector: '[appRowOrder]',
  host: { '(pointerdown)': 'onPointer($event)', '(keydown)': 'onKey($event)' },
})
export class RowOrderDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly rows = inject(RowFocusDirective);
  private readonly announcer = inject(LiveAnnouncer);
  private readonly translate = injectTranslator();
  private drag?: RowDrag;

  /** How many rows there are; none while they can't be put in order. */
  readonly rowCount = input.required<number>({ alias: 'appRowOrder' });
  readonly rowMoved = output<RowMove>();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.drag?.end());
  }

  protected onPointer(event: PointerEvent): void {
    const handle = event.target instanceof Element ? event.target.closest('[data-drag-handle]') : null;
    const row = handle?.closest<HTMLElement>('[data-row]');
    if (!row || event.button !== 0 || !event.isPrimary || this.rowCount() < 2) return;
    event.preventDefault();
    this.drag = new RowDrag(row, event, {
      list: this.list,
      rowCount: this.rowCount(),
      drop: (from, to) => this.rowMoved.emit({ from, to }),
    });
  }

  protected onKey(event: KeyboardEvent): void {
    const { altKey, ctrlKey, metaKey, key } = event;
    const step = { ArrowUp: -1, ArrowDown: 1 }[key];
    const from = this.rows.focusedRow;
    if (!step || !altKey || ctrlKey || metaKey || from < 0 || this.rowCount() < 2) return;
    event.preventDefault();
    event.stopPropagation();
    const to = from + step;
    if (to < 0 || to >= this.rowCount()) return;
    this.rowMoved.emit({ from, to });
    this.rows.followRow(to);
    const place = { place: to + 1, count: this.rowCount() };
    void this.announcer.announce(this.translate('CHANNELS.MOVED', place));
  }
}
