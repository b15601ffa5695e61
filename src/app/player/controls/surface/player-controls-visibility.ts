import { DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';

/**
 * Shows controls when they are used, and hides them after a while unless something holds them. To be made where a
 * component is; ends with it.
 */
export class PlayerControlsVisibility {
  private readonly timer = new RestartableTimer();
  private readonly shown = signal(true);
  readonly visible = this.shown.asReadonly();

  constructor(
    private readonly canHide: () => boolean,
    private readonly delayMs = 2500,
  ) {
    effect(() => {
      if (this.canHide()) untracked(() => this.countDown());
      else this.timer.stop();
    });
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  reveal(): void {
    this.shown.set(true);
    this.countDown();
  }

  hide(): void {
    if (!this.canHide()) return;
    this.timer.stop();
    this.shown.set(false);
  }

  private countDown(): void {
    if (this.shown() && this.canHide()) this.timer.start(this.delayMs, () => this.hide());
  }
}
