/** This near to an edge of the list the row scrolls it. */
const EDGE = 56;
const LONGEST_STEP = 24;

interface RowDragOptions {
  /** Scrolls, and has rows of one height, marked with `data-row`. It may draw only some of them. */
  list: HTMLElement;
  rowCount: number;
  drop: (from: number, to: number) => void;
}

/**
 * A row on its way to another place under the pointer. A copy of it follows the pointer, and a line shows where it would
 * go: the row itself may no longer be drawn by then.
 */
export class RowDrag {
  private readonly over = new AbortController();
  private readonly rowHeight: number;
  private readonly from: number;
  private to: number;
  /** Where the pointer holds the row. */
  private readonly grip: number;
  private pointer: number;
  private readonly copy: HTMLElement;
  private readonly line = document.createElement('div');
  private marked?: HTMLElement;

  constructor(
    row: HTMLElement,
    { pointerId, clientY }: PointerEvent,
    private readonly options: RowDragOptions,
  ) {
    const { list } = options;
    const box = row.getBoundingClientRect();
    this.rowHeight = box.height;
    this.pointer = clientY;
    this.grip = clientY - box.top;
    this.from = this.to = this.placeAt(box.top + box.height / 2);

    const whole = outermost(row, list);
    this.copy = whole.cloneNode(true) as HTMLElement;
    this.copy.classList.add('dragged-row');
    this.line.className = 'row-place';
    const { left, width } = whole.getBoundingClientRect();
    for (const element of [this.copy, this.line]) {
      Object.assign(element.style, { left: `${left}px`, width: `${width}px` });
      element.inert = true;
      document.body.append(element);
    }

    const { signal } = this.over;
    const onThisPointer = (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === pointerId) act(event);
    };
    document.addEventListener(
      'pointermove',
      onThisPointer((event) => (this.pointer = event.clientY)),
      { signal },
    );
    document.addEventListener(
      'pointerup',
      onThisPointer(() => this.drop()),
      { signal },
    );
    document.addEventListener(
      'pointercancel',
      onThisPointer(() => this.end()),
      { signal },
    );
    document.addEventListener('keydown', (event) => this.onKey(event), { signal, capture: true });
    this.draw();
  }

  /** Leaves the row where it was. */
  end(): void {
    this.over.abort();
    this.copy.remove();
    this.line.remove();
    this.marked?.classList.remove('is-moving');
  }

  private drop(): void {
    this.end();
    if (this.to !== this.from) this.options.drop(this.from, this.to);
  }

  private onKey(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    this.end();
  }

  private readonly draw = (): void => {
    if (this.over.signal.aborted) return;
    const { list } = this.options;
    const { top, bottom } = list.getBoundingClientRect();
    list.scrollTop += scrollStep(this.pointer, top, bottom);

    const copyTop = Math.min(bottom - this.rowHeight, Math.max(top, this.pointer - this.grip));
    this.to = this.placeAt(copyTop + this.rowHeight / 2);
    this.copy.style.translate = `0 ${copyTop}px`;
    const lineTop = top - list.scrollTop + (this.to + (this.to > this.from ? 1 : 0)) * this.rowHeight;
    this.line.hidden = this.to === this.from;
    this.line.style.translate = `0 ${Math.min(bottom, Math.max(top, lineTop)) - 1}px`;
    this.markRow();
    requestAnimationFrame(this.draw);
  };

  /** Shows which row is on its way. Lists reuse the elements of those that are no longer in sight. */
  private markRow(): void {
    const rows = this.options.list.querySelectorAll<HTMLElement>('[data-row]');
    const first = rows[0]?.getBoundingClientRect();
    const row = first && rows[this.from - this.placeAt(first.top + first.height / 2, -Infinity)];
    if (row === this.marked) return;
    this.marked?.classList.remove('is-moving');
    row?.classList.add('is-moving');
    this.marked = row;
  }

  private placeAt(y: number, lowest = 0): number {
    const { list, rowCount } = this.options;
    const place = Math.floor((y - list.getBoundingClientRect().top + list.scrollTop) / this.rowHeight);
    return Math.min(rowCount - 1, Math.max(lowest, place));
  }
}

/** In pixels a frame; faster the nearer the pointer is to the edge, or beyond it. */
function scrollStep(pointer: number, top: number, bottom: number): number {
  const depth = Math.max(0, pointer - (bottom - EDGE)) - Math.max(0, top + EDGE - pointer);
  return Math.sign(depth) * Math.min(LONGEST_STEP, Math.abs(depth) / 3);
}

/** The row with the components around it that belong to it alone. */
function outermost(row: HTMLElement, list: HTMLElement): HTMLElement {
  let element = row;
  for (;;) {
    const parent = element.parentElement;
    if (!parent || parent === list || parent.querySelectorAll('[data-row]').length > 1) return element;
    element = parent;
  }
}
