/** How a grid lies on the screen, in pixels. A row includes the gap below it. */
export interface GridLayout {
  columns: number;
  rowHeight: number;
  viewHeight: number;
}

/** The cards that are drawn, and the room kept for those before and after them. */
export interface DrawnCards {
  from: number;
  to: number;
  before: number;
  after: number;
}

/** As long as the layout is not known. */
const FIRST_CARDS = 60;

/** Draws what is in view, and half as much above and below it. */
export function drawnCards(count: number, layout: GridLayout | null, topRow: number): DrawnCards {
  if (!layout) return { from: 0, to: Math.min(count, FIRST_CARDS), before: 0, after: 0 };
  const { columns, rowHeight, viewHeight } = layout;
  const rows = Math.ceil(count / columns);
  const rowsInView = Math.ceil(viewHeight / rowHeight) + 1;
  const rowsAround = Math.ceil(rowsInView / 2);
  const end = Math.min(rows, topRow + rowsInView + rowsAround);
  const start = Math.max(0, Math.min(topRow - rowsAround, end - rowsInView));
  return {
    from: start * columns,
    to: Math.min(count, end * columns),
    before: start * rowHeight,
    after: (rows - end) * rowHeight,
  };
}

/** Reads the layout off the drawn grid; null while nothing of it has a size. */
export function readGridLayout(grid: Element, viewHeight: number): GridLayout | null {
  const { gridTemplateColumns, gridTemplateRows, rowGap } = getComputedStyle(grid);
  const rowHeight = Number.parseFloat(gridTemplateRows) + Number.parseFloat(rowGap);
  if (!(rowHeight > 0 && viewHeight > 0)) return null;
  return { columns: gridTemplateColumns.split(' ').length, rowHeight, viewHeight };
}
