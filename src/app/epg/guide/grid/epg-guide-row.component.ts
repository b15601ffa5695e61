import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { formatClockTime } from '~/core/epg/program-times';
import { PictureDirective } from '~/widgets/picture.directive';
import type { TimelineBlockItem } from '../../timeline/timeline-blocks';
import { EPG_GUIDE_SOURCE, type EpgGuideChannel } from '../epg-guide-source';
import { EpgGuideProgramsService } from './epg-guide-programs.service';
import { EpgGuideViewState } from './epg-guide-view-state';
import { EpgGuideViewportController, guideCellName } from './epg-guide-viewport-controller';

/** Room before the text of a programme, and what has to be left for a text that is moved. */
const TEXT_MARGIN_PX = 10;
const MIN_TEXT_PX = 40;

/**
 * A channel and its programmes of the day. Only the programmes in and around the visible part are drawn, and the one
 * that has the focus.
 */
@Component({
  selector: 'app-epg-guide-row',
  templateUrl: './epg-guide-row.component.html',
  styleUrl: './epg-guide-row.component.scss',
  host: {
    role: 'row',
    '[attr.aria-rowindex]': 'row() + 1',
    '[class.active]': 'isActive()',
    '[class.compact]': 'isCompact()',
    '[style.height.px]': 'view.rowHeightPx()',
    '[style.top.px]': 'row() * view.rowHeightPx()',
  },
  imports: [MatIcon, PictureDirective, TranslatePipe],
})
export class EpgGuideRowComponent {
  protected readonly view = inject(EpgGuideViewState);
  protected readonly viewport = inject(EpgGuideViewportController);
  private readonly programs = inject(EpgGuideProgramsService);
  private readonly source = inject(EPG_GUIDE_SOURCE);

  readonly channel = input.required<EpgGuideChannel>();
  /** Its position among the shown channels. */
  readonly row = input.required<number>();
  /** Whether the Tab key enters this row. */
  readonly isTabRow = input(false);

  /** The channel is to play; also at a click on the programme on air. */
  readonly channelActivated = output();
  /** The same, and the guide can close. */
  readonly channelCommitted = output();
  readonly detailsRequested = output<TimelineBlockItem>();
  readonly watchRequested = output<TimelineBlockItem>();

  protected readonly isActive = computed(() => this.channel().id === this.source.activeChannelId());
  protected readonly isCompact = computed(() => this.view.density() === 'compact');
  protected readonly logoUrl = computed(
    () => this.channel().logoUrl ?? this.source.guideLogoOf?.(this.channel()) ?? '',
  );
  protected readonly hasLogo = linkedSignal(() => this.logoUrl() !== '');
  /** Rows that fly past load no pictures. */
  protected readonly hasComeToRest = linkedSignal<boolean, boolean>({
    source: this.viewport.isScrolling,
    computation: (isScrolling, previous) => !isScrolling || previous?.value === true,
  });

  protected readonly blocks = computed(() => this.programs.blocksOf(this.channel()));
  protected readonly current = computed(() => this.blocks()?.find(({ block }) => block.when === 'now'));
  private readonly focusedBlock = computed(() => {
    const focus = this.viewport.focus();
    return focus?.row === this.row() ? focus.block : null;
  });
  protected readonly isChannelFocused = computed(
    () => this.viewport.focus()?.row === this.row() && this.focusedBlock() === null,
  );
  protected readonly channelCell = computed(() => ({
    name: guideCellName(this.row(), null),
    tabIndex: this.tabIndexOf(null),
  }));

  protected readonly drawnBlocks = computed(() => {
    const { fromPx, toPx } = this.viewport.drawnSpan();
    const focused = this.focusedBlock();
    return (this.blocks() ?? []).flatMap((item, index) => {
      const { leftPx, widthPx, tier, canCatchUp, block } = item;
      const isNear = leftPx < toPx && leftPx + widthPx > fromPx;
      if (!isNear && index !== focused) return [];
      const { title } = block.program;
      return {
        item,
        index,
        key: item.key,
        leftPx,
        widthPx,
        tier,
        title,
        when: block.when,
        start: formatClockTime(block.startMs),
        stop: formatClockTime(block.stopMs),
        hint: tier === 'micro' || tier === 'narrow' ? title : '',
        fillPercent: block.when === 'now' ? block.nowFillPercent : null,
        cell: guideCellName(this.row(), index),
        tabIndex: this.tabIndexOf(index),
        isFocused: index === focused,
        isPlaying: block.when === 'now' && this.isActive(),
        canWatch: canCatchUp && block.when === 'past',
        cutPx: this.cutPx(item),
      };
    });
  });

  protected focusCell(block: number | null): void {
    this.viewport.focus.set({ row: this.row(), block });
  }

  protected onBlockClick(item: TimelineBlockItem): void {
    if (item.block.when === 'now') this.channelActivated.emit();
    else this.detailsRequested.emit(item);
  }

  /** How far the text of a programme is moved to be in view although its beginning is not. */
  private cutPx({ leftPx, widthPx }: TimelineBlockItem): number | null {
    const cutPx = this.viewport.settledLeftPx() - leftPx;
    return cutPx > 0 && widthPx - cutPx >= MIN_TEXT_PX ? cutPx + TEXT_MARGIN_PX : null;
  }

  private tabIndexOf(block: number | null): 0 | -1 {
    return this.isTabRow() && this.focusedBlock() === block ? 0 : -1;
  }
}
