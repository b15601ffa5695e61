/** A press ends the tooltip of what is pressed, also one that was still to come: it would cover what the press opens. */
export function endTooltipsByPress(): void {
  const onPress = ({ target }: MouseEvent): void => {
    const pressed = target instanceof Element && target.closest('.mat-mdc-tooltip-trigger');
    // The kit's tooltips end when the mouse leaves.
    if (pressed) pressed.dispatchEvent(new MouseEvent('mouseleave'));
  };
  addEventListener('mousedown', onPress, { capture: true });
}
