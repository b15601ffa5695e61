import { BreakpointObserver } from '@angular/cdk/layout';
import { inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';

/** In windows up to this width, and on telephones that lie, the side panel is a drawer. */
export const NARROW_WINDOW = '(max-width: 640px), (max-width: 960px) and (max-height: 480px)';

/** Whether the drawer with the side panel is open. */
@Injectable({ providedIn: 'root' })
export class ContextDrawerService {
  private readonly state = signal(false);
  readonly isOpen = this.state.asReadonly();

  constructor() {
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (event instanceof NavigationEnd) this.close();
      });
    inject(BreakpointObserver)
      .observe(NARROW_WINDOW)
      .pipe(takeUntilDestroyed())
      .subscribe(({ matches }) => {
        if (!matches) this.close();
      });
  }

  toggle(): void {
    this.state.update((isOpen) => !isOpen);
  }

  open(): void {
    this.state.set(true);
  }

  close(): void {
    this.state.set(false);
  }
}
