import type { EpgProgram } from '~common/guide-records';
import { scrollBehavior } from '../panel/scroll-behavior';
import { programListIdentity } from '../timeline/timeline-axis';

const ROOM_ABOVE_PX = 8;

export interface ScrolledList {
  /** The scrolling element, while it is on screen. */
  list(): HTMLElement | undefined;
  isViewToday(): boolean;
  setNowStripVisible(isVisible: boolean): void;
  hasProgramsToday(): boolean;
  commitToday(): void;
  afterRender(action: () => void): void;
}

/** Brings the programme on air into view, and tells when the user has scrolled it away. */
export class EpgListScrollController {
  private readonly view: ScrolledList;
  private autoScrollKey: string | null = null;
  private lastList: HTMLElement | undefined;

  constructor(view: ScrolledList) {
    this.view = view;
  }

  /** Shows what is on now when another channel or guide has come, or when the list is new on the page. */
  maybeAutoScroll(list: HTMLElement | undefined, programs: readonly EpgProgram[], channelName: string): void {
    const identity = programListIdentity(programs);
    if (identity === '') return;
    const key = `${channelName}|${identity}`;
    if (key !== this.autoScrollKey) {
      if (!this.view.hasProgramsToday()) return;
      this.autoScrollKey = key;
      this.view.commitToday();
    } else if (!list || list === this.lastList) {
      this.view.afterRender(() => this.updateNowStrip());
      return;
    }
    this.lastList = list;
    this.focusNowAfterRender(false);
  }

  focusNowAfterRender(isSmooth: boolean): void {
    this.view.afterRender(() => {
      this.scrollNowIntoView(isSmooth);
      this.updateNowStrip();
    });
  }

  resetListScroll(): void {
    this.view.list()?.scrollTo({ top: 0, behavior: 'instant' });
    this.view.setNowStripVisible(false);
  }

  updateNowStrip(): void {
    this.view.setNowStripVisible(this.isNowOutOfSight());
  }

  private scrollNowIntoView(isSmooth: boolean): void {
    const list = this.view.list();
    const row = nowRowElement(list);
    if (!list || !row) return;
    const distance = row.getBoundingClientRect().top - list.getBoundingClientRect().top;
    list.scrollTo({
      top: list.scrollTop + distance - ROOM_ABOVE_PX,
      behavior: scrollBehavior(isSmooth),
    });
  }

  /** Whether less than half of the programme on air can be seen. */
  private isNowOutOfSight(): boolean {
    const list = this.view.list();
    const row = nowRowElement(list)?.getBoundingClientRect();
    if (!list || !row?.height || !this.view.isViewToday() || list.scrollHeight <= list.clientHeight) {
      return false;
    }
    const view = list.getBoundingClientRect();
    const visible = Math.min(row.bottom, view.bottom) - Math.max(row.top, view.top);
    return visible / row.height < 0.5;
  }
}

function nowRowElement(list: HTMLElement | undefined): HTMLElement | null | undefined {
  return list?.querySelector<HTMLElement>('.g-row[data-when="now"]');
}
