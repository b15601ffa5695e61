import {
  afterNextRender,
  computed,
  DOCUMENT,
  effect,
  inject,
  Injectable,
  Injector,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { normalizeSearchText } from '~common/text/plain-text';
import { observeElementSize } from '~/core/dom/element-size';
import { shiftDayKey } from '~/core/epg/program-days';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { scrollBehavior } from '../../panel/scroll-behavior';
import { EPG_GUIDE_SOURCE, type EpgGuideChannel } from '../epg-guide-source';
import type { GuideFocus } from './epg-guide-keyboard-map';
import { EpgGuideProgramsService } from './epg-guide-programs.service';
import { EpgGuideViewState } from './epg-guide-view-state';
import type { GuideDensity } from './guide-day-axis';

/** Width of the channels beside the programmes. */
const CHANNEL_COLUMN_PX = 232;
const NARROW_COLUMN_PX = 160;
const NARROW_VIEW_PX = 720;
/** Height of the times above them. */
export const GUIDE_RULER_PX = 32;

/** Rows drawn, and rows loaded, above and below those in view. */
const DRAWN_MARGIN = 4;
const LOADED_MARGIN = 16;
/** Rows left above the playing one and above a focused one. */
const ROWS_ABOVE_ACTIVE = 3;
const ROWS_ABOVE_FOCUS = 2;
const ROOM_BEFORE_BLOCK_PX = 40;
/** What is drawn changes in steps: not with every pixel. */
const STEP_ROWS = 3;
const STEP_PX = 240;
const DRAWN_MARGIN_PX = 2 * STEP_PX;
/** Without a step for so long the grid has come to rest. */
const REST_MS = 120;

/** The rows of the guide: which are shown, which are drawn, where the grid is scrolled to, and what has the focus. */
@Injectable()
export class EpgGuideViewportController {
  private readonly source = inject(EPG_GUIDE_SOURCE);
  private readonly view = inject(EpgGuideViewState);
  private readonly programs = inject(EpgGuideProgramsService);
  private readonly injector = inject(Injector);
  private readonly document = inject(DOCUMENT);

  // Lists may have tens of thousands of channels, and the filter runs at every key press.
  private readonly names = computed(() =>
    this.source.channels().map(({ name }) => normalizeSearchText(name)),
  );
  readonly rows = computed<readonly EpgGuideChannel[]>(() => {
    const [channels, names] = [this.source.channels(), this.names()];
    const query = normalizeSearchText(this.view.filter().trim());
    // There would be nothing left.
    const onlyCovered = this.view.onlyWithEpg() && !this.programs.isWithoutGuide();
    if (query === '' && !onlyCovered) return channels;
    return channels.filter(
      (channel, index) => names[index].includes(query) && (!onlyCovered || this.programs.isCovered(channel)),
    );
  });
  /** The row that plays; -1 when it is not shown. */
  readonly activeRow = computed(() => {
    const id = this.source.activeChannelId();
    return id === null ? -1 : this.rows().findIndex((channel) => channel.id === id);
  });

  /** Stays with its channel when other rows are shown. */
  readonly focus = linkedSignal<readonly EpgGuideChannel[], GuideFocus | null>({
    source: this.rows,
    computation: (rows, previous) => {
      const focus = previous?.value;
      const id = focus && previous.source[focus.row]?.id;
      if (!focus || id === undefined) return null;
      const row = rows.findIndex((channel) => channel.id === id);
      if (row === focus.row) return focus;
      return row < 0 ? null : { row, block: null };
    },
  });
  /** The row that the Tab key enters. */
  private readonly tabRow = computed(() => {
    const row = this.focus()?.row ?? -1;
    return row >= 0 && row < this.rows().length ? row : Math.max(0, this.activeRow());
  });

  private readonly scroller = signal<HTMLElement | undefined>(undefined);
  private readonly size = signal({ width: window.innerWidth, height: window.innerHeight });
  private readonly topRow = signal(0);
  private readonly leftPx = signal(0);

  readonly channelColumnPx = computed(() =>
    this.size().width > NARROW_VIEW_PX ? CHANNEL_COLUMN_PX : NARROW_COLUMN_PX,
  );
  private readonly lanePx = computed(() => Math.max(0, this.size().width - this.channelColumnPx()));
  /** The part of the day that is drawn. */
  readonly drawnSpan = computed(() => ({
    fromPx: this.leftPx() - DRAWN_MARGIN_PX,
    toPx: this.leftPx() + this.size().width + DRAWN_MARGIN_PX,
  }));
  readonly isScrolling = signal(false);
  /** Where the view begins once it has come to rest. */
  readonly settledLeftPx = signal(0);

  private readonly range = computed(() => {
    const rowsInView = Math.ceil(this.size().height / this.view.rowHeightPx()) + STEP_ROWS;
    const start = Math.max(0, Math.min(this.topRow(), this.rows().length - rowsInView));
    return { start, end: start + rowsInView };
  });
  /** Those around the visible part, and the one that the Tab key enters. */
  readonly drawnRows = computed(() => {
    const [rows, tabRow] = [this.rows(), this.tabRow()];
    const start = Math.max(0, this.range().start - DRAWN_MARGIN);
    const end = Math.min(rows.length, this.range().end + DRAWN_MARGIN);
    const indices = Array.from({ length: Math.max(0, end - start) }, (_, index) => start + index);
    if (tabRow < start && rows.length > 0) indices.unshift(tabRow);
    if (tabRow >= end && tabRow < rows.length) indices.push(tabRow);
    return indices.map((index) => ({
      index,
      channel: rows[index],
      isTabRow: index === tabRow,
    }));
  });

  constructor() {
    effect(() => {
      const { start, end } = this.range();
      this.programs.ensureLoaded(this.rows().slice(Math.max(0, start - LOADED_MARGIN), end + LOADED_MARGIN));
    });
    const opening = effect(() => {
      if (this.rows().length === 0) return;
      opening.destroy();
      untracked(() => {
        this.jumpToNow(false);
        this.focusCell({ isOpening: true });
      });
    });
    let lastDay = this.view.today();
    effect(() => {
      const today = this.view.today();
      const isNew = today !== lastDay;
      lastDay = today;
      untracked(() => {
        if (!isNew || !this.view.isToday()) return;
        // The programme that had it is one of yesterday.
        this.focus.set(null);
        this.jumpToNow(false);
        this.focusCell();
      });
    });
  }

  /** Follows a scrolling element until the returned function is called. */
  connect(scroller: HTMLElement): () => void {
    const listening = new AbortController();
    const { signal } = listening;
    const rest = new RestartableTimer();
    // Not a listener of the template, which would check the page at each step.
    const onScroll = (): void => {
      this.isScrolling.set(true);
      this.follow(scroller.scrollLeft, scroller.scrollTop);
      rest.start(REST_MS, () => {
        this.isScrolling.set(false);
        this.settledLeftPx.set(scroller.scrollLeft);
      });
    };
    scroller.addEventListener('scroll', onScroll, { passive: true, signal });
    const stopObserving = observeElementSize(scroller, (size) => this.size.set(size));
    this.scroller.set(scroller);
    return () => {
      listening.abort();
      rest.stop();
      stopObserving();
    };
  }

  /** Puts the current time into the first third of the view, and the channel that plays near its top. */
  jumpToNow(isSmooth: boolean): void {
    this.view.showToday();
    const left = Math.max(0, (this.view.nowLeftPx() ?? 0) - this.lanePx() / 3);
    const row = this.activeRow();
    const top = Math.max(0, row - ROWS_ABOVE_ACTIVE) * this.view.rowHeightPx();
    this.scrollTo(row < 0 ? { left } : { left, top }, isSmooth);
  }

  /** Also leads the keys there, when the channel that plays is shown. */
  focusNow(): void {
    const row = this.activeRow();
    if (row >= 0) this.focus.set({ row, block: null });
    this.jumpToNow(true);
    this.focusCell();
  }

  stepDay(direction: 'prev' | 'next'): void {
    this.view.day.update((day) => shiftDayKey(day, direction));
    this.focus.set(null);
  }

  /** Shows the matches from the first one on. */
  filterBy(text: string): void {
    this.view.filter.set(text);
    this.scrollTo({ top: 0 }, false);
  }

  /** Keeps the channels in view. */
  changeDensity(density: GuideDensity): void {
    const topRow = (this.scroller()?.scrollTop ?? 0) / this.view.rowHeightPx();
    this.view.density.set(density);
    this.scrollTo({ top: topRow * this.view.rowHeightPx() }, false);
  }

  /** Changes the zoom and keeps the middle of the view in its place. */
  zoomTo(hourWidthPx: number): void {
    const middlePx = this.lanePx() / 2;
    const hours = ((this.scroller()?.scrollLeft ?? 0) + middlePx) / this.view.zoom();
    this.view.zoom.set(hourWidthPx);
    this.scrollTo({ left: Math.max(0, hours * hourWidthPx - middlePx) }, false);
  }

  moveFocus(focus: GuideFocus): void {
    this.focus.set(focus);
    this.revealFocus();
    this.focusCell();
  }

  /** The programme of a row that is on, or the first one in view. */
  blockInView(row: number): number {
    const left = this.scroller()?.scrollLeft ?? 0;
    const now = this.view.nowLeftPx() ?? left;
    const from = now < left || now > left + this.lanePx() ? left : now;
    const blocks = this.programs.blocksOf(this.rows()[row]) ?? [];
    const index = blocks.findIndex(({ leftPx, widthPx }) => leftPx + widthPx > from);
    return index < 0 ? blocks.length : index;
  }

  /** Takes the focus from a control outside of the grid that has been clicked. */
  takeKeys(): void {
    const { activeElement } = this.document;
    if (activeElement instanceof HTMLElement && !this.scroller()?.contains(activeElement))
      activeElement.blur();
  }

  /** Gives the focused cell the keys, unless they belong to something outside of the grid. */
  focusCell({ isOpening = false } = {}): void {
    this.afterRender(() => {
      const { activeElement, body } = this.document;
      const scroller = this.scroller();
      // The button that opens the guide has them before.
      if (!isOpening && activeElement !== body && !scroller?.contains(activeElement)) return;
      const cell = guideCellName(this.tabRow(), this.focus()?.block ?? null);
      const element = scroller?.querySelector<HTMLElement>(`[data-epg-guide-grid="${cell}"]`);
      element?.focus({ preventScroll: true });
    });
  }

  private revealFocus(): void {
    const [focus, scroller] = [this.focus(), this.scroller()];
    if (!focus || !scroller) return;
    const rowHeight = this.view.rowHeightPx();
    const top = focus.row * rowHeight;
    const viewHeight = scroller.clientHeight - GUIDE_RULER_PX;
    if (top < scroller.scrollTop || top + rowHeight > scroller.scrollTop + viewHeight) {
      this.scrollTo({ top: Math.max(0, focus.row - ROWS_ABOVE_FOCUS) * rowHeight }, false);
    }

    const channel = this.rows()[focus.row];
    const block = focus.block === null ? undefined : this.programs.blocksOf(channel)?.[focus.block];
    if (!block) return;
    const isInView =
      block.leftPx >= scroller.scrollLeft &&
      block.leftPx + block.widthPx <= scroller.scrollLeft + this.lanePx();
    if (!isInView) this.scrollTo({ left: Math.max(0, block.leftPx - ROOM_BEFORE_BLOCK_PX) }, true);
  }

  private scrollTo({ left, top }: { left?: number; top?: number }, isSmooth: boolean): void {
    // Lets the place be drawn before it comes into view.
    if (!isSmooth) {
      this.follow(left, top);
      if (left !== undefined) this.settledLeftPx.set(left);
    }
    this.afterRender(() => this.scroller()?.scrollTo({ left, top, behavior: scrollBehavior(isSmooth) }));
  }

  private follow(left?: number, top?: number): void {
    if (left !== undefined) this.leftPx.set(Math.floor(left / STEP_PX) * STEP_PX);
    if (top === undefined) return;
    this.topRow.set(Math.floor(top / this.view.rowHeightPx() / STEP_ROWS) * STEP_ROWS);
  }

  private afterRender(action: () => void): void {
    afterNextRender(action, { injector: this.injector });
  }
}

/** The name by which a cell is found once it is drawn. */
export function guideCellName(row: number, block: number | null): string {
  return block === null ? `${row}` : `${row}:${block}`;
}
