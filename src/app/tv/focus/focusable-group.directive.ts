import { booleanAttribute, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
import { FocusService } from './focus.service';

/** Makes every link, button and field of a region reachable with a remote control. */
@Directive({ selector: '[tivoxFocusableGroup]' })
export class FocusableGroupDirective {
  readonly tivoxFocusableGroup = input(true, { transform: booleanAttribute });

  constructor() {
    const region = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    inject(DestroyRef).onDestroy(inject(FocusService).registerGroup(region, this.tivoxFocusableGroup));
  }
}
