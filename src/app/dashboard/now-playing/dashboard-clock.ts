import { DestroyRef, DOCUMENT, inject, Injectable, signal } from '@angular/core';

const TICK_MS = 30_000;

/** The time for what changes on the dashboard by itself. It stands still while nobody sees the page. */
@Injectable()
export class DashboardClock {
  private readonly document = inject(DOCUMENT);
  private readonly time = signal(Date.now());
  private timer?: ReturnType<typeof setInterval>;

  /** In epoch milliseconds. */
  readonly now = this.time.asReadonly();

  constructor() {
    const follow = (): void => this.follow();
    this.document.addEventListener('visibilitychange', follow);
    inject(DestroyRef).onDestroy(() => {
      this.document.removeEventListener('visibilitychange', follow);
      clearInterval(this.timer);
    });
    this.follow();
  }

  private follow(): void {
    clearInterval(this.timer);
    if (this.document.hidden) return;
    const tick = (): void => this.time.set(Date.now());
    tick();
    this.timer = setInterval(tick, TICK_MS);
  }
}
