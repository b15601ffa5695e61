import { isTextField } from '~/core/dom/page-state';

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
  /** The programme that is on, or the first one in view. */
  blockInView(row: number): number;
}

export type GuideKeyAction =
  | { type: 'focus'; focus: GuideFocus }
  | { type: 'play'; row: number }
  | { type: 'details'; focus: GuideFocus }
  | { type: 'jump-now' }
  | { type: 'step-day'; direction: 'prev' | 'next' }
  | { type: 'close' };

/** What a key does in the guide, by its `keyName`; null when it does nothing there. */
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
    case 'I':
      return focus && focus.block !== null ? { type: 'details', focus } : null;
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

/** The programme beside the focused one. From the channel it leads to what is on, or to what was on before. */
function neighbour(
  { focus, rowCount, activeRow, blockCount, blockInView }: GuideKeyContext,
  step: 1 | -1,
): GuideKeyAction {
  const row = Math.min(Math.max(0, focus?.row ?? activeRow), rowCount - 1);
  const count = blockCount(row);
  const focused = focus?.row === row ? focus.block : null;
  const next = focused === null ? blockInView(row) + Math.min(0, step) : focused + step;
  return { type: 'focus', focus: { row, block: count > 0 ? Math.min(Math.max(0, next), count - 1) : null } };
}

const PRESSED_BY_ENTER = 'button, a[href], input, summary, [role="button"]';

/** Whether a key belongs to a control that is no cell of the guide. Only text fields keep all of them. */
export function isKeyOfControl({ key, target }: KeyboardEvent): boolean {
  if (isTextField(target)) return true;
  if (!(target instanceof Element) || target.closest('[data-epg-guide-grid]')) return false;
  if (key === 'Enter') return target.closest(PRESSED_BY_ENTER) !== null;
  return key.startsWith('Arrow') && target.matches('[type="range"]');
}
