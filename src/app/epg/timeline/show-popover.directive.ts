import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';

/** Lifts a card above everything else, where no surrounding frame cuts it off or moves it. */
@Directive({ selector: '[appShowPopover]', host: { popover: 'manual' } })
export class ShowPopoverDirective {
  constructor() {
    const card = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => card.showPopover?.());
  }
}
