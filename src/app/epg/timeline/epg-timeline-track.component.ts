import { Component, computed, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { EpgProgram } from '~common/guide-records';
import { formatClockTime, isSameProgram } from '~/core/epg/program-times';
import { formatMoment } from '~/core/locale/formats';
import { ShowPopoverDirective } from './show-popover.directive';
import type { TimelineTick } from './timeline-axis';
import {
  TIMELINE_SHORT_PROGRAM_MINUTES,
  type TimelineBlock,
  type TimelineBlockItem,
  type TimelineGroupItem,
  type TimelineRenderItem,
} from './timeline-blocks';
import { placeTimelinePopover } from './timeline-popover';

/** The part in view may be given in steps of so many pixels: what is drawn need not change with each of them. */
export const TIMELINE_VIEW_STEP_PX = 200;

/**
 * The strip that the ribbon scrolls: programmes, times, days and the current time. A long guide has thousands of
 * them, so only what lies within one width of the part in view is drawn, and the programme that has the focus.
 */
@Component({
  selector: 'app-epg-timeline-track',
  templateUrl: './epg-timeline-track.component.html',
  styleUrl: './epg-timeline-track.component.scss',
  host: { '[style.width.px]': 'trackWidthPx()' },
  imports: [MatIcon, ShowPopoverDirective, TranslatePipe],
})
export class EpgTimelineTrackComponent {
  readonly items = input<readonly TimelineRenderItem[]>([]);
  readonly ticks = input<readonly TimelineTick[]>([]);
  readonly dividers = input<readonly TimelineTick[]>([]);
  /** Pixels per minute. */
  readonly scale = input(1);
  readonly trackWidthPx = input(0);
  readonly viewLeftPx = input(0);
  readonly viewWidthPx = input(Infinity);
  readonly playheadLeftPx = input(0);
  readonly nowLabel = input('');
  readonly selectedKey = input<string | null>(null);
  readonly activeProgram = input<EpgProgram | null>(null);

  readonly blockClick = output<TimelineBlock>();
  readonly watchClick = output<TimelineBlock>();
  readonly infoClick = output<TimelineBlock>();
  readonly groupExpand = output<TimelineGroupItem>();

  private readonly focusedKey = signal<string | null>(null);
  private readonly card = signal<{ key: string; left: number; top: number } | null>(null);

  protected readonly drawnTicks = computed(() =>
    this.near(this.ticks()).map((tick) => ({ ...tick, label: formatClockTime(tick.ms) })),
  );
  protected readonly drawnDays = computed(() =>
    this.near(this.dividers()).map((day) => ({
      ...day,
      label: formatMoment(day.ms, 'weekdayAndDay'),
    })),
  );

  protected readonly drawnItems = computed(() => {
    const [left, width, focused] = [this.viewLeftPx(), this.viewWidthPx(), this.focusedKey()];
    const isNear = (item: TimelineRenderItem, reach: number): boolean =>
      item.leftPx < left + width + reach && item.leftPx + item.widthPx > left - reach;
    return this.items()
      .filter((item) => isNear(item, width) || item.key === focused)
      .map((item) => {
        // The Tab key enters where the user looks, and from there on leads through all programmes.
        const tabIndex = focused !== null || isNear(item, -TIMELINE_VIEW_STEP_PX / 2) ? 0 : -1;
        return item.kind === 'group' ? { ...item, tabIndex } : { ...item, ...describe(item), tabIndex };
      });
  });

  protected readonly activeKey = computed(() => {
    const active = this.activeProgram();
    if (!active) return null;
    const isActive = (item: TimelineRenderItem): boolean =>
      item.kind === 'block' && isSameProgram(item.block.program, active);
    return this.items().find(isActive)?.key ?? null;
  });

  /** The card of the programme under the pointer, for as long as its block is there. */
  protected readonly popover = computed(() => {
    const card = this.card();
    const item = this.drawnItems().find(({ key }) => key === card?.key);
    return card && item?.kind === 'block' ? { ...card, item } : null;
  });

  protected showCard(item: TimelineBlockItem, block: HTMLElement): void {
    this.card.set(
      item.tier === 'wide'
        ? null
        : { key: item.key, ...placeTimelinePopover(block.getBoundingClientRect(), window) },
    );
  }

  protected hideCard(): void {
    this.card.set(null);
  }

  protected onFocusIn(item: TimelineRenderItem, event: FocusEvent): void {
    this.focusedKey.set(item.key);
    const isByKeyboard = (event.target as HTMLElement).matches(':focus-visible');
    if (item.kind === 'group' || !isByKeyboard) return;
    const block = event.currentTarget as HTMLElement;
    // The card stands beside the block, so the block must have come into view.
    block.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    this.showCard(item, block);
  }

  protected onFocusOut(): void {
    this.focusedKey.set(null);
    this.hideCard();
  }

  private near(ticks: readonly TimelineTick[]): (TimelineTick & { leftPx: number })[] {
    const [left, width, scale] = [this.viewLeftPx(), this.viewWidthPx(), this.scale()];
    return ticks
      .map((tick) => ({ ...tick, leftPx: tick.offsetMin * scale }))
      .filter(({ leftPx }) => leftPx > left - width && leftPx < left + 2 * width);
  }
}

function describe({ block }: TimelineBlockItem) {
  return {
    start: formatClockTime(block.startMs),
    stop: formatClockTime(block.stopMs),
    minutes: Math.round(block.durationMin),
    isShort: block.durationMin < TIMELINE_SHORT_PROGRAM_MINUTES,
  };
}
