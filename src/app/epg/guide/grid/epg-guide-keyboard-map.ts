/** The cell that the keys act on: a channel, or one of its programmes. */
export interface GuideFocus {
  /** Position among the shown channels. */
  row: number;
  /** Position among the programmes of the day; null for the channel itself. */
  block: number | null;
}

export interface GuideKeyContext {
  focus: GuideFocus | null;
  rowCount: number;
  /** The row that plays; -1 when it is not shown. */
  activeRow: number;
  blockCount(row: number): number;
}

export type GuideKeyAction =
  | { type: 'focus'; focus: GuideFocus }
  | { type: 'play'; row: number }
  | { type: 'details'; focus: GuideFocus }
  | { type: 'jump-now' }
  | { type: 'step-day'; direction: 'prev' | 'next' }
  | { type: 'close' };

/** What a key does in the guide; null when it does nothing there. */
export function guideKeyAction(key: string, context: GuideKeyContext): GuideKeyAction | null {
  const { focus, rowCount, activeRow } = context;
  const row = focus?.row ?? activeRow;
  switch (key) {
    case 'ArrowDown':
      return rowCount > 0 ? channelCell(Math.min(row + 1, rowCount - 1)) : null;
    case 'ArrowUp':
      return rowCount > 0 ? channelCell(row < 0 ? rowCount - 1 : Math.max(0, row - 1)) : null;
    case 'ArrowRight':
      return rowCount > 0 ? neighbour(context, 1) : null;
    case 'ArrowLeft':
      return rowCount > 0 ? neighbour(context, -1) : null;
    case 'Enter':
      return row >= 0 && row < rowCount ? { type: 'play', row } : null;
    case 'i':
    case 'I':
      return focus && focus.block !== null ? { type: 'details', focus } : null;
    case 'n':
    case 'N':
      return { type: 'jump-now' };
    case 'PageUp':
      return { type: 'step-day', direction: 'prev' };
    case 'PageDown':
      return { type: 'step-day', direction: 'next' };
    case 'Escape':
      return { type: 'close' };
    default:
      return null;
  }
}

function channelCell(row: number): GuideKeyAction {
  return { type: 'focus', focus: { row, block: null } };
}

/** The programme beside the focused one. From the channel it leads to the first or the last of the day. */
function neighbour(
  { focus, rowCount, activeRow, blockCount }: GuideKeyContext,
  step: 1 | -1,
): GuideKeyAction {
  const row = Math.min(Math.max(0, focus?.row ?? activeRow), rowCount - 1);
  const count = blockCount(row);
  const outside = step === 1 ? -1 : count;
  const present = focus?.row === row ? (focus.block ?? outside) : outside;
  const block = count > 0 ? Math.min(Math.max(0, present + step), count - 1) : null;
  return { type: 'focus', focus: { row, block } };
}

const INTERACTIVE = [
  'input',
  'textarea',
  'select',
  'button',
  'a[href]',
  '[role="button"]',
  '[role="menuitem"]',
  '[role="menuitemcheckbox"]',
  '[role="menuitemradio"]',
  '[role="option"]',
  '[contenteditable=""]',
  '[contenteditable="true"]',
].join();

/** Whether a key belongs to a control that is no cell of the guide, such as a text field. */
export function isForeignInteractiveTarget(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false;
  if (target instanceof HTMLElement && target.isContentEditable) return true;
  const control = target.closest(INTERACTIVE);
  return control !== null && !control.hasAttribute('data-epg-guide-grid');
}
