/*
 * Turns pointer drags and key presses into the same run of outputs: `dragStart`, then `dragMove`,
 * then `dragEnd`. Distances count from the start of the drag and not from the last move, so a
 * listener has to note its width at `dragStart` and add to that. The handle changes no width
 * itself; the owner passes the new one back in through `width`.
 */
import { Component, DestroyRef, ElementRef, inject, input, output, ViewEncapsulation } from '@angular/core';
import { stepToRight } from '~/core/dom/keyboard';
import { injectTranslator } from '~/core/locale/translator';

/** So far an arrow key moves the edge. */
const KEY_STEP_PX = 16;

/** The edge of a resizable panel. It reports how far the panel is to grow since the drag began. */
@Component({
  selector: 'app-resize-handle',
  template: `
    <span class="resize-handle__line"></span>
    <span class="resize-handle__grip"><i></i><i></i><i></i></span>
  `,
  styleUrl: './resize-handle.component.scss',
  // Also styles the panel, and the page during a drag.
  encapsulation: ViewEncapsulation.None,
  host: {
    class: 'resize-handle',
    role: 'separator',
    tabindex: '0',
    'aria-orientation': 'vertical',
    '[attr.aria-label]': "translate('LAYOUT.RESIZE_PANEL')",
    '[attr.aria-valuenow]': 'width()',
    '[attr.aria-valuemin]': 'minWidth()',
    '[attr.aria-valuemax]': 'maxWidth()',
    '(pointerdown)': 'onPointerDown($event)',
    '(pointermove)': 'onPointerMove($event)',
    '(lostpointercapture)': 'finish()',
    '(keydown)': 'onKey($event)',
  },
})
export class ResizeHandleComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly translate = injectTranslator();

  readonly width = input.required<number>();
  readonly minWidth = input.required<number>();
  readonly maxWidth = input.required<number>();

  readonly dragStart = output();
  readonly dragMove = output<number>();
  readonly dragEnd = output();

  /**
   * Null between drags, and so also the sign that one is under way. It is compared with null
   * because 0 is a real position.
   */
  private startX: number | null = null;

  constructor() {
    // The class sits on the body and would outlast a handle that is destroyed during a drag.
    inject(DestroyRef).onDestroy(() => document.body.classList.remove('resizing-active'));
  }

  protected onPointerDown(event: PointerEvent): void {
    // A second pointer must not move the starting point of a running drag.
    if (this.startX !== null || event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    // However the drag ends, also by the system or with the panel, the capture is lost then.
    this.host.setPointerCapture(event.pointerId);
    document.body.classList.add('resizing-active');
    this.startX = event.clientX;
    this.dragStart.emit();
  }

  protected onPointerMove(event: PointerEvent): void {
    // Another pointer may pass over the handle during a drag; only the captured one counts.
    if (this.startX === null || !this.host.hasPointerCapture(event.pointerId)) return;
    // With a factor of 1, going from 500 to 530 reports 30, and going back to 520 then reports 20.
    this.dragMove.emit((event.clientX - this.startX) * stepToRight(this.host));
  }

  /**
   * Releasing the button also loses the capture, so ordinary drags end here too. Without a drag it
   * does nothing, which keeps `dragEnd` to one for each start.
   */
  protected finish(): void {
    if (this.startX === null) return;
    this.startX = null;
    document.body.classList.remove('resizing-active');
    this.dragEnd.emit();
  }

  protected onKey(event: KeyboardEvent): void {
    const distance = this.keyDistance(event.key);
    // Other keys leave here before `preventDefault` and keep their usual effect. During a pointer
    // drag, a key would start a second run inside the first.
    if (distance === undefined || event.defaultPrevented || this.startX !== null) return;
    event.preventDefault();
    event.stopPropagation();
    // A key press is a whole drag of one step: the start fixes the width to count from, and the
    // end lets the owner save.
    this.dragStart.emit();
    this.dragMove.emit(distance);
    this.dragEnd.emit();
  }

  private keyDistance(key: string): number | undefined {
    switch (key) {
      case 'ArrowRight':
        return KEY_STEP_PX * stepToRight(this.host);
      case 'ArrowLeft':
        return -KEY_STEP_PX * stepToRight(this.host);
      case 'Home':
        // The way from the present width to the bound: at 350 between 200 and 600, Home gives -150
        // and End 250.
        return this.minWidth() - this.width();
      case 'End':
        return this.maxWidth() - this.width();
      default:
        return undefined;
    }
  }
}
