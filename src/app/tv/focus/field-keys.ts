import { isTextField } from '~/core/dom/page-state';
import type { FocusDirection } from './spatial-target';

const EDITABLE_REGION = '[contenteditable]:not([contenteditable="false"])';

/** What moves within itself: an open menu or list, a field with its suggestions open, a page of text. */
const OWNS_ARROWS = `[role="menu"], [role="listbox"], [role="combobox"][aria-expanded="true"], ${EDITABLE_REGION}`;

/** Whether a control needs an arrow key itself. Each can be left in some direction: a remote has no Tab. */
export function keepsArrowKey(control: Element, direction: FocusDirection): boolean {
  if (control.closest(OWNS_ARROWS)) return true;
  const isSideways = direction === 'left' || direction === 'right';
  if (isSlider(control)) return isSideways === (control.getAttribute('aria-orientation') !== 'vertical');
  if (!(control instanceof HTMLInputElement || control instanceof HTMLTextAreaElement)) return false;
  if (!isTextField(control)) return false;
  const textBeyond =
    direction === 'up' || direction === 'left'
      ? control.value.slice(0, control.selectionStart ?? 0)
      : control.value.slice(control.selectionEnd ?? control.value.length);
  return isSideways ? textBeyond !== '' : textBeyond.includes('\n');
}

export function isSlider(control: Element): boolean {
  return control.matches('input[type="range"], [role="slider"]');
}
