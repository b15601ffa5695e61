/*
 * Holds back a focused card until the focus has rested on it for 500 ms, and does so only if TV
 * focus was enabled at creation. A focus event, gained or lost, first clears the card and the
 * running timer; only a gain starts the timer again, so moving quickly along a rail shows nothing.
 */
import { DestroyRef, inject, type Signal, signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import type { DashboardRailCard, DashboardRailFocusEvent } from './cards/dashboard-rail-card';

const REST_MS = 500;

export interface HeroFocusPreview {
  card: Signal<DashboardRailCard | null>;
  onFocus(event: DashboardRailFocusEvent): void;
  dismiss(): void;
}

/** On a TV, the card on which the focus has rested for a moment. */
export function createHeroFocusPreview(): HeroFocusPreview {
  const isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  const card = signal<DashboardRailCard | null>(null);
  const timer = new RestartableTimer();
  const dismiss = (): void => {
    // Clearing the card alone would not do: one that is still waiting would appear after the
    // dismissal.
    timer.stop();
    card.set(null);
  };
  inject(DestroyRef).onDestroy(() => timer.stop());
  return {
    card: card.asReadonly(),
    dismiss,
    onFocus({ card: focusedCard, focused }): void {
      if (!isOnTv) return;
      dismiss();
      if (focused) timer.start(REST_MS, () => card.set(focusedCard));
    },
  };
}
