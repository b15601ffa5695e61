import { type DestroyRef, type Signal, signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';

const RELOAD_INDICATOR_DELAY_MS = 180;

export interface ReloadIndicator {
  active: Signal<boolean>;
  /** Only once the reload takes long enough to be noticed. */
  visible: Signal<boolean>;
  begin(): void;
  settle(): void;
}

/** Shows that a list reloads, without flashing when it is quick. */
export function createReloadIndicator(
  owner: DestroyRef,
  delayMs = RELOAD_INDICATOR_DELAY_MS,
): ReloadIndicator {
  const active = signal(false);
  const visible = signal(false);
  const timer = new RestartableTimer();
  owner.onDestroy(() => timer.stop());
  return {
    active: active.asReadonly(),
    visible: visible.asReadonly(),
    begin() {
      active.set(true);
      if (!visible() && !timer.isPending) timer.start(delayMs, () => visible.set(true));
    },
    settle() {
      timer.stop();
      active.set(false);
      visible.set(false);
    },
  };
}
