import { InputModalityDetector } from '@angular/cdk/a11y';
import { computed, inject, signal } from '@angular/core';
import { releasePointerFocus } from './event-targets';

/** Whether the pointer or the keyboard rests on the controls. To be made where their component is. */
export class PlayerControlsChrome {
  private readonly isHovered = signal(false);
  private readonly hasFocus = signal(false);
  /** By keyboard or remote control; a click leaves no focus behind. */
  readonly focused = this.hasFocus.asReadonly();
  readonly hovered = this.isHovered.asReadonly();
  readonly engaged = computed(() => this.hovered() || this.focused());

  /** `onUse` hears of everything that the user does on the controls. */
  constructor(controls: HTMLElement, onUse: () => void) {
    const input = inject(InputModalityDetector);
    const isByKeyboard = (): boolean => input.mostRecentModality === 'keyboard';
    const listen = <Name extends keyof HTMLElementEventMap>(
      name: Name,
      update: (event: HTMLElementEventMap[Name]) => void,
    ): void =>
      controls.addEventListener(name, (event) => {
        update(event);
        onUse();
      });

    listen('pointerenter', () => this.isHovered.set(true));
    listen('pointerleave', () => this.isHovered.set(false));
    listen('pointerdown', () => this.hasFocus.set(false));
    listen('keydown', () => this.hasFocus.set(true));
    listen('focusin', () => this.hasFocus.set(isByKeyboard()));
    listen('focusout', ({ relatedTarget }) => {
      if (!controls.contains(relatedTarget as Node | null)) this.hasFocus.set(false);
    });
    listen('click', () => {
      if (!isByKeyboard()) releasePointerFocus(controls);
    });
  }
}
