/*
 * Translates pointer events on the picture into calls of the handlers. A mouse reveals the
 * controls, plays or pauses with one click and toggles fullscreen with two, while a tap toggles
 * the controls. Presses elsewhere are watched on the document until the caller is destroyed,
 * whereas the listeners on the picture belong to an effect that follows the surface.
 */
import { InputModalityDetector } from '@angular/cdk/a11y';
import { DestroyRef, DOCUMENT, effect, inject } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { isTouch, isWithin, PLAYER_CONTROL_TARGETS } from './event-targets';

/** A second click within this time makes it a double click. */
const DOUBLE_CLICK_MS = 250;

export interface PlayerSurfaceHandlers {
  reveal(): void;
  /** A tap only shows and hides the controls. */
  toggleControls(): void;
  togglePlay(): void;
  toggleFullscreen(): void;
  /** Tells whether one was open. */
  closePopovers(): boolean;
}

/**
 * What pointers do on the picture, which may hold the controls. To be called where a component is made; ends with it.
 */
export function followPlayerSurface(
  surface: () => HTMLElement | null,
  controls: HTMLElement,
  handlers: PlayerSurfaceHandlers,
): void {
  const document = inject(DOCUMENT);
  const input = inject(InputModalityDetector);
  const isForControls = ({ target }: Event): boolean =>
    controls.contains(target as Node) || isWithin(target, PLAYER_CONTROL_TARGETS);

  const onPress = ({ target }: Event): void => {
    const isInside = [surface(), controls].some((element) => element?.contains(target as Node));
    // Presses inside are left to onClick. If they closed popovers here, the click that follows
    // would find none open and would play or pause as well.
    if (!isInside) handlers.closePopovers();
  };
  document.addEventListener('pointerdown', onPress);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('pointerdown', onPress));

  effect((onCleanup) => {
    const picture = surface();
    if (!picture) return;
    const listening = new AbortController();
    const options = { signal: listening.signal, passive: true };
    const click = new RestartableTimer();
    // Aborting removes all four listeners. A click that still waits must not play or pause once
    // the picture is gone.
    onCleanup(() => {
      listening.abort();
      click.stop();
    });

    const onMove = (event: PointerEvent): void => {
      if (!isTouch(event, input)) handlers.reveal();
    };
    const onClick = (event: MouseEvent): void => {
      const isTap = isTouch(event, input);
      if (!isTap) handlers.reveal();
      if (isForControls(event) || handlers.closePopovers()) return;
      // A double click sends two clicks before its dblclick, so playing waits for the timer, which
      // onDoubleClick stops.
      if (isTap) handlers.toggleControls();
      else click.start(DOUBLE_CLICK_MS, () => handlers.togglePlay());
    };
    const onDoubleClick = (event: MouseEvent): void => {
      click.stop();
      if (!isForControls(event)) handlers.toggleFullscreen();
    };
    picture.addEventListener('pointermove', onMove, options);
    picture.addEventListener('pointerenter', onMove, options);
    picture.addEventListener('click', onClick, options);
    picture.addEventListener('dblclick', onDoubleClick, options);
  });
}
