import type { ListRange } from '@angular/cdk/collections';
import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { afterNextRender, Directive, ElementRef, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { stepToRight } from '~/core/dom/keyboard';
import { hasModifier, isElementShown, isTextField } from '~/core/dom/page-state';
import { TvRuntimeService } from '../tv-runtime.service';
import { moveFocusTo } from './focus.service';

const CONTROL = ':is(button, input):enabled';

/**
 * Makes one tab stop of a scrolled list: the arrow keys lead from row to row and sideways through the controls of a
 * row. Rows are marked with `data-row`, and their controls take `controlTabIndex`. On a TV the arrows have their own way.
 */
@Directive({
  selector: '[appRowFocus]',
  exportAs: 'rowFocus',
  host: {
    'data-rows': '',
    '[attr.tabindex]': 'isOnTv ? null : 0',
    '(focusin)': 'onFocus($event)',
    '(keydown)': 'onKey($event)',
  },
})
export class RowFocusDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly viewport = inject(CdkVirtualScrollViewport, { self: true, optional: true });
  protected readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  readonly controlTabIndex = this.isOnTv ? null : -1;

  /** The row that had the focus last, and which of its controls. */
  private row = -1;
  private column = 0;
  /** Whether the row is drawn only once the list has been scrolled to it. */
  private isAwaited = false;

  constructor() {
    if (!this.isOnTv)
      this.viewport?.renderedRangeStream
        .pipe(takeUntilDestroyed())
        .subscribe((range) => this.onRowsChange(range));
  }

  /** Takes the focus from a row, so that keys without a meaning for the list are free for the page. */
  takeFocus(): void {
    this.list.focus({ preventScroll: true });
  }

  /** The row that has the focus, counted from 0; below 0 without one. */
  get focusedRow(): number {
    return this.list.querySelector(':focus') ? this.row : -1;
  }

  /** Keeps the focus on a row that moves to another place. */
  followRow(row: number): void {
    afterNextRender(() => this.focusRow(row), { injector: this.injector });
  }

  protected onFocus({ target, relatedTarget }: FocusEvent): void {
    if (this.isOnTv || !(target instanceof HTMLElement)) return;
    if (target !== this.list) {
      const row = this.drawnRows().findIndex((one) => one.contains(target));
      if (row >= 0) this.remember(row + this.firstDrawn(), this.controlsOf(row).indexOf(target));
      return;
    }
    const isEntered = !(relatedTarget instanceof Node && this.list.contains(relatedTarget));
    // Who has clicked goes on with the mouse.
    if (!isEntered || !this.list.matches(':focus-visible')) return;
    this.column = 0;
    this.focusRow(this.rowInSight());
  }

  protected onKey(event: KeyboardEvent): void {
    const { key, target } = event;
    if (this.isOnTv || event.defaultPrevented || hasModifier(event)) return;
    if (isTextField(target)) return;
    // The browser goes on from here, past the list.
    if (key === 'Tab' && event.shiftKey) this.takeFocus();
    if (!this.move(key)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Answers whether the key means anything here. */
  private move(key: string): boolean {
    const last = (this.viewport?.getDataLength() ?? this.drawnRows().length) - 1;
    const height = this.drawnRows()[0]?.offsetHeight;
    const page = Math.max(1, Math.floor(this.list.clientHeight / (height || 1)) - 1);
    const steps: Partial<Record<string, number>> = {
      ArrowUp: -1,
      ArrowDown: 1,
      PageUp: -page,
      PageDown: page,
      Home: -Infinity,
      End: Infinity,
    };
    const step = steps[key];
    if (step === undefined) return this.moveSideways(key);
    const isOnRow = this.isAwaited || this.list.querySelector(':focus') !== null || this.isInSight(this.row);
    const row = isOnRow || !Number.isFinite(step) ? this.row + step : this.rowInSight();
    return this.focusRow(Math.min(last, Math.max(0, row)));
  }

  private moveSideways(key: string): boolean {
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return false;
    const isForth = (key === 'ArrowRight') === stepToRight(this.list) > 0;
    const controls = this.controlsOf(this.row - this.firstDrawn());
    return moveFocusTo(controls[this.column + (isForth ? 1 : -1)]);
  }

  /** Answers whether there is such a row, and it has a control. */
  private focusRow(wanted: number): boolean {
    const row = this.passHeadings(wanted);
    const controls = this.controlsOf(row - this.firstDrawn());
    const control = controls[this.column] ?? controls[0];
    if (moveFocusTo(control)) {
      // A row that was moved has the focus already, and tells nothing.
      this.remember(row, controls.indexOf(control));
      return true;
    }
    const height = this.drawnRows()[0]?.offsetHeight;
    if (!this.viewport || !height) return false;
    this.list.scrollTop = row > this.row ? (row + 1) * height - this.list.clientHeight : row * height;
    this.row = row;
    this.isAwaited = true;
    this.takeFocus();
    return true;
  }

  /** Headings are rows without controls. The next row takes their place, or the one before at an end. */
  private passHeadings(row: number): number {
    const first = this.firstDrawn();
    const rows = this.drawnRows().map((_row, index) => index + first);
    if (!rows.includes(row)) return row;
    const [before, behind] = [rows.filter((one) => one < row).toReversed(), rows.filter((one) => one > row)];
    const others = row < this.row ? [...before, ...behind] : [...behind, ...before];
    return [row, ...others].find((one) => this.controlsOf(one - first).length > 0) ?? row;
  }

  /** A row that goes leaves the focus to the list, and one that was awaited gets it. */
  private onRowsChange({ start, end }: ListRange): void {
    const isDrawn = this.row >= start && this.row < end;
    if (!isDrawn && this.list.querySelector(':focus')) this.takeFocus();
    this.isAwaited &&= isDrawn;
    if (!this.isAwaited) return;
    const focus = (): void => {
      if (this.isAwaited && document.activeElement === this.list) this.focusRow(this.row);
    };
    afterNextRender(focus, { injector: this.injector });
  }

  private remember(row: number, column: number): void {
    this.row = row;
    this.column = Math.max(0, column);
    this.isAwaited = false;
  }

  /** The one that had the focus last, else the chosen one, else the first. */
  private rowInSight(): number {
    const rows = this.drawnRows();
    const chosen = rows.findIndex((row) =>
      row.matches(':is([aria-current="true"], :has([aria-current="true"]))'),
    );
    const places = [
      this.row,
      chosen + this.firstDrawn(),
      ...rows.map((_row, index) => index + this.firstDrawn()),
    ];
    return places.find((row) => this.isInSight(row)) ?? this.firstDrawn();
  }

  private isInSight(row: number): boolean {
    const box = this.drawnRows()[row - this.firstDrawn()]?.getBoundingClientRect();
    const view = this.list.getBoundingClientRect();
    // Positions are fractions on some displays.
    return box !== undefined && box.top > view.top - 1 && box.bottom < view.bottom + 1;
  }

  private firstDrawn(): number {
    return this.viewport?.getRenderedRange().start ?? 0;
  }

  private drawnRows(): HTMLElement[] {
    return Array.from(this.list.querySelectorAll<HTMLElement>('[data-row]'));
  }

  private controlsOf(drawnRow: number): HTMLElement[] {
    const row = this.drawnRows()[drawnRow];
    if (!row) return [];
    const controls = row.matches(CONTROL) ? [row] : Array.from(row.querySelectorAll<HTMLElement>(CONTROL));
    return controls.filter((control) => isElementShown(control));
  }
}
