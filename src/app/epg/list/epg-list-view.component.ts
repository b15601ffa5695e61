/*
 * Shows the programmes of one day and keeps the one on air within reach. The rows are computed
 * from the panel's programmes, day, time and offset; an effect hands changes to the scroll
 * controller, which scrolls and reports back whether the current row is out of sight. That report
 * and the current row together decide whether the strip leading back to it appears.
 */
import { Component, computed, effect, type ElementRef, signal, untracked, viewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { minutesLeft } from '~/core/epg/program-times';
import { EpgPanelFrameComponent } from '../panel/epg-panel-frame.component';
import { EpgPanelView } from '../panel/epg-panel-view';
import { buildEpgListRows, type EpgListRow } from './epg-list-rows';
import { EpgListScrollController } from './epg-list-scroll-controller';
import { EpgListViewRowComponent } from './epg-list-view-row.component';

/** The programmes of a channel, day by day. */
@Component({
  selector: 'app-epg-list-view',
  templateUrl: './epg-list-view.component.html',
  styleUrl: './epg-list-view.component.scss',
  imports: [EpgListViewRowComponent, EpgPanelFrameComponent, MatIcon, MatTooltip, TranslatePipe],
})
export class EpgListViewComponent extends EpgPanelView {
  private readonly listElement = viewChild<ElementRef<HTMLElement>>('list');
  /**
   * Undefined while the list is not rendered; a new element tells the scroll controller that the
   * list is new on the page.
   */
  private readonly list = computed(() => this.listElement()?.nativeElement);

  protected readonly rows = computed(() =>
    buildEpgListRows(this.programs(), this.viewDay(), {
      nowMs: this.nowMs(),
      offsetMinutes: this.offsetMinutes(),
      activeProgram: this.activeProgram(),
      canCatchUp: (program) => this.canCatchUp(program),
    }),
  );
  /**
   * Where programmes overlap, this is the one that began first, as the rows are sorted by their
   * start.
   */
  private readonly nowRow = computed(() => this.rows().find(({ when }) => when === 'now'));
  private readonly isNowOutOfSight = signal(false);
  /** Leads back to the programme on air once it is scrolled away. */
  protected readonly nowStrip = computed(() => {
    // On a day without a current programme there is no strip, whatever the last scroll measurement
    // said.
    const row = this.isNowOutOfSight() ? this.nowRow() : undefined;
    return row && { ...row, minutesLeft: minutesLeft(row.stopMs, this.nowMs()) };
  });
  /**
   * Offered as soon as either another day is shown or playback is not live.
   */
  protected readonly canJumpToNow = computed(
    () => this.state() === 'programs' && !(this.isViewToday() && this.isLivePlayback()),
  );

  /**
   * Initialisers run from top to bottom, so the list signal must be declared above this field.
   */
  private readonly scrolling = new EpgListScrollController({
    list: this.list,
    isViewToday: this.isViewToday,
    setNowStripVisible: (isVisible) => this.isNowOutOfSight.set(isVisible),
    hasProgramsToday: this.hasProgramsToday,
    commitToday: this.commitToday,
    afterRender: this.afterRender,
  });

  constructor() {
    super();
    effect(() => {
      const [list, programs, channelName] = [this.list(), this.programs(), this.channelName()];
      // This read and the next discard their values. They make the effect run again when the rows
      // or the day change, so that the strip is measured anew.
      this.rows();
      this.isViewToday();
      // Untracked, so that signals the controller reads on its way do not become further triggers
      // of this effect.
      untracked(() => this.scrolling.maybeAutoScroll(list, programs, channelName));
    });
  }

  protected onScroll(): void {
    this.scrolling.updateNowStrip();
  }

  /**
   * Every row can be selected, but a past one without an archive, or a future one that cannot be
   * caught up, starts nothing.
   */
  protected onActivate(row: EpgListRow): void {
    this.selectedKey.set(row.key);
    if (row.when === 'now') this.returnToLive.emit();
    else if (row.canCatchUp) this.watchFromStart(row);
  }

  protected showNow(): void {
    this.scrolling.focusNowAfterRender(true);
  }

  protected showDay(): void {
    this.scrolling.resetListScroll();
  }
}
