import { afterRenderEffect, DestroyRef, Directive, ElementRef, inject, input, output } from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { Subject } from 'rxjs';
import { isTextField } from '~/core/dom/page-state';
import { RemoteKeysService } from '../remote-keys.service';
import { FocusService } from './focus.service';

const CONTROL = 'a[href], button, input, [role="button"], [role="link"]';

/** Makes one control reachable with a remote control. In an ordinary browser it leaves the control as it is. */
@Directive({
  selector: '[tivoxFocusable]',
  host: {
    '(focus)': 'focusChange.emit(true)',
    '(blur)': 'focusChange.emit(false)',
    '(keydown)': 'onKey($event)',
  },
})
export class FocusableDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly focusService = inject(FocusService);
  private readonly keys = inject(RemoteKeysService);
  private readonly okPresses = new Subject<void>();

  /** The tab index on a TV. */
  readonly focusTabindex = input(0);
  readonly focusChange = output<boolean>();
  /** The OK key of a remote. When nobody listens, it counts as a click. */
  readonly activate = outputFromObservable(this.okPresses);

  constructor() {
    if (!this.focusService.enabled()) return;
    inject(DestroyRef).onDestroy(this.focusService.register(this.host));
    // After rendering: some components take the attribute off their own element.
    afterRenderEffect({ write: () => this.host.setAttribute('tabindex', `${this.focusTabindex()}`) });
  }

  focus(): void {
    this.focusService.focus(this.host);
  }

  protected onKey(event: KeyboardEvent): void {
    if (!this.focusService.enabled() || event.defaultPrevented || event.target !== this.host) return;
    if (this.keys.normalize(event) !== 'ok') return;
    if (this.okPresses.observed) this.okPresses.next();
    else if (isTextField(this.host) || this.host.matches('select')) return;
    else this.click();
    event.preventDefault();
  }

  private click(): void {
    const isControl = this.host.matches(CONTROL);
    const control = isControl ? null : this.host.querySelector<HTMLElement>(CONTROL);
    (control ?? this.host).click();
  }
}
