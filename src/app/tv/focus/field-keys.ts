import { isTextField } from '~/core/dom/page-state';
import type { FocusDirection } from './spatial-target';

const EDITABLE_REGION = '[contenteditable]:not([contenteditable="false"])';

/** What moves within itself: an open menu or list, a field with its suggestions open, a page of text. */
const OWNS_ARROWS = `[role="menu"], [role="listbox"], [role="combobox"][aria-expanded="true"], ${EDITABLE_REGION}`;

/** Whether a control needs an arrow key itself. Each can be left in some direction: a remote has no Tab. */
export function keepsArrowKey(control: Element, direction: FocusDirection): boolean {
  if (control.closest(OWNS_ARROWS)) return true;
  const isSideways = direction === 'left' || direction === 'right';
  if (control.matches('input[type="range"], [role="slider"]')) {
    const isUpright = control.getAttribute('aria-orientation') === 'vertical';
    return isSideways !== isUpright && !isAtEnd(control, direction);
  }
  if (!(control instanceof HTMLInputElement || control instanceof HTMLTextAreaElement)) return false;
  if (!isTextField(control)) return false;
  const textBeyond =
    direction === 'up' || direction === 'left'
      ? control.value.slice(0, control.selectionStart ?? 0)
      : control.value.slice(control.selectionEnd ?? control.value.length);
  return isSideways ? textBeyond !== '' : textBeyond.includes('\n');
}

/** Where a slider can go no further, the key leads on to the next control. */
function isAtEnd(slider: Element, direction: FocusDirection): boolean {
  if (!(slider instanceof HTMLInputElement)) return false;
  const isRightToLeft = getComputedStyle(slider).direction === 'rtl';
  const isUp = direction === 'up' || direction === (isRightToLeft ? 'left' : 'right');
  const value = slider.valueAsNumber;
  return isUp ? value >= Number(slider.max || 100) : value <= Number(slider.min || 0);
}
