import { Directive, ElementRef, inject } from '@angular/core';
import { MatContextMenuTrigger } from '@angular/material/menu';

/** Opens its menu at the pointer, or where it is asked for by a key. The element itself shows nothing. */
@Directive({
  selector: '[appPointerMenu]',
  exportAs: 'appPointerMenu',
  hostDirectives: [
    { directive: MatContextMenuTrigger, inputs: ['matContextMenuTriggerFor: appPointerMenu'] },
  ],
  host: { 'aria-hidden': 'true' },
})
export class PointerMenuDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  private opener: Element | null = null;

  constructor() {
    // What the menu was opened on gets the focus back; this element can't have it.
    inject(MatContextMenuTrigger).menuClosed.subscribe(() => {
      if (this.opener instanceof HTMLElement) this.opener.focus({ preventScroll: true });
    });
  }

  open({ clientX, clientY, button }: MouseEvent): void {
    this.opener = document.activeElement;
    // A menu that is still closing elsewhere opens there again; the second event moves it here.
    for (let time = 1; time <= 2; time++) {
      this.host.dispatchEvent(new MouseEvent('contextmenu', { clientX, clientY, button }));
    }
  }
}
