import { signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';

/** So long the pointer rests at the edge before the drawer opens. */
const DWELL_MS = 160;
const CLOSE_DELAY_MS = 1000;
const HINT_MS = 2500;

/** When the drawer of a fullscreen player opens and closes, and when its edge hints at it. Ends with `reset`. */
export class FullscreenPanelRevealState {
  private readonly isOpen = signal(false);
  private readonly wasOpened = signal(false);
  private readonly isHinted = signal(false);
  private readonly isArmed = signal(false);

  readonly open = this.isOpen.asReadonly();
  /** From the first opening on, so that a closed drawer keeps its content. */
  readonly mounted = this.wasOpened.asReadonly();
  readonly hintVisible = this.isHinted.asReadonly();
  /** The drawer is about to open. */
  readonly hotZoneHover = this.isArmed.asReadonly();

  /** Only what the pointer opened or entered closes when it leaves. */
  private pointerEngaged = false;
  /** A pointer that rests where the drawer was closed does not open it again. */
  private pointerMovedSinceHide = true;
  private pointerInHotZone = false;

  private readonly dwell = new RestartableTimer();
  private readonly closing = new RestartableTimer();
  private readonly hint = new RestartableTimer();

  show(source: 'pointer' | 'keyboard' | 'finger' = 'pointer'): void {
    this.rest();
    this.pointerEngaged = source === 'pointer';
    this.wasOpened.set(true);
    this.isOpen.set(true);
  }

  hide(): void {
    this.rest();
    this.pointerEngaged = false;
    this.pointerMovedSinceHide = false;
    this.isOpen.set(false);
  }

  reset(): void {
    this.hide();
    this.pointerMovedSinceHide = true;
    this.pointerInHotZone = false;
    this.wasOpened.set(false);
  }

  hotZoneEnter(): void {
    this.pointerInHotZone = true;
    if (!this.isOpen() && this.pointerMovedSinceHide) this.arm();
  }

  hotZoneLeave(): void {
    this.pointerInHotZone = false;
    this.isArmed.set(false);
    this.dwell.stop();
  }

  panelEnter(): void {
    this.pointerEngaged = true;
    this.closing.stop();
  }

  panelLeave(): void {
    if (!this.isOpen() || !this.pointerEngaged) return;
    this.closing.start(CLOSE_DELAY_MS, () => this.isOpen.set(false));
  }

  /** The pointer moved over the player. */
  stageActivity(): void {
    this.pointerMovedSinceHide = true;
    if (this.isOpen()) return;
    this.isHinted.set(true);
    this.hint.start(HINT_MS, () => this.isHinted.set(false));
    if (this.pointerInHotZone && !this.dwell.isPending) this.arm();
  }

  private arm(): void {
    this.isArmed.set(true);
    this.dwell.start(DWELL_MS, () => this.show());
  }

  private rest(): void {
    for (const timer of [this.dwell, this.closing, this.hint]) timer.stop();
    this.isHinted.set(false);
    this.isArmed.set(false);
  }
}
