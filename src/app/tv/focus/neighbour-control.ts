import { stepToRight } from '~/core/dom/keyboard';
import { hasModifier } from '~/core/dom/page-state';

/**
 * The control to which an arrow key leads from the one that has the focus, among controls that stand side by side in
 * rows of equal length. At the edges, and for other keys, there is none.
 */
export function neighbourControl(
  event: KeyboardEvent,
  controls: readonly HTMLElement[],
): HTMLElement | undefined {
  const current = controls.findIndex((control) => control === event.target);
  if (current < 0 || event.defaultPrevented || event.shiftKey || hasModifier(event)) return undefined;
  const top = (control: HTMLElement): number => control.getBoundingClientRect().top;
  const secondRow = controls.findIndex((control) => top(control) > top(controls[0]) + 1);
  const columns = secondRow < 0 ? controls.length : secondRow;
  const right = stepToRight(controls[0]);
  const steps: Partial<Record<string, number>> = {
    ArrowRight: right,
    ArrowLeft: -right,
    ArrowDown: columns,
    ArrowUp: -columns,
  };
  return controls[current + (steps[event.key] ?? NaN)];
}
