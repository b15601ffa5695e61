/*
 * Shows the full guide and turns key presses anywhere in the document into guide actions. A press
 * first passes the checks in onKey, then guideKeyAction maps it using the focus and row facts of
 * the viewport, and run carries out the result. Playback goes through the injected source, while
 * the viewport owns focus, scrolling and the list of shown rows. The view state, programme loader,
 * viewport and search are provided by this component, so each open guide has its own set, shared
 * with its rows.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  output,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import type { EpgProgram } from '~common/guide-records';
import { keyName } from '~/core/dom/keyboard';
import { hasModifier, hasOpenSurface } from '~/core/dom/page-state';
import { formatClockTime, programStartMs } from '~/core/epg/program-times';
import { formatMoment } from '~/core/locale/formats';
import { ProgrammeDialogService } from '~/widgets/programme-dialog/programme-dialog.service';
import { PortalEmptyStateComponent } from '~/widgets/states/portal-empty-state.component';
import type { TimelineBlockItem } from '../timeline/timeline-blocks';
import { EPG_GUIDE_SOURCE, type EpgGuideChannel, type EpgGuideSearchHit } from './epg-guide-source';
import { guideKeyAction, type GuideKeyAction, isKeyOfControl } from './grid/epg-guide-keyboard-map';
import { EpgGuideProgramsService } from './grid/epg-guide-programs.service';
import { EpgGuideRowComponent } from './grid/epg-guide-row.component';
import { EpgGuideViewState } from './grid/epg-guide-view-state';
import { EpgGuideViewportController, GUIDE_RULER_PX } from './grid/epg-guide-viewport-controller';
import { EpgGuideSearch } from './toolbar/epg-guide-search';
import { EpgGuideToolbarComponent } from './toolbar/epg-guide-toolbar.component';

/**
 * For display only: guideKeyAction decides what a key does, so a change there has to be repeated
 * here. Arrows and letters stand as they are; the longer entries are translation keys.
 */
const KEY_LEGEND = [
  { keys: ['↑', '↓'], label: 'EPG.GUIDE.KEYS.CHANNEL' },
  { keys: ['←', '→'], label: 'EPG.GUIDE.KEYS.PROGRAMME' },
  { keys: ['WORKSPACE.SHORTCUTS.KEYS.ENTER'], label: 'EPG.GUIDE.KEYS.PLAY' },
  { keys: ['I'], label: 'EPG.GUIDE.KEYS.DETAILS' },
  { keys: ['N'], label: 'EPG.GUIDE.KEYS.NOW' },
  {
    keys: ['WORKSPACE.SHORTCUTS.KEYS.PAGE_UP', 'WORKSPACE.SHORTCUTS.KEYS.PAGE_DOWN'],
    label: 'EPG.GUIDE.KEYS.DAY',
  },
  { keys: ['WORKSPACE.SHORTCUTS.KEYS.ESCAPE'], label: 'EPG.GUIDE.KEYS.CLOSE' },
];

/** The full guide: all channels of the page against the programmes of one day. */
@Component({
  selector: 'app-epg-guide',
  templateUrl: './epg-guide.component.html',
  styleUrl: './epg-guide.component.scss',
  host: {
    '(document:keydown)': 'onKey($event)',
    '[style.--guide-column.px]': 'viewport.channelColumnPx()',
    '[style.--guide-ruler.px]': 'rulerPx',
  },
  providers: [EpgGuideViewState, EpgGuideProgramsService, EpgGuideViewportController, EpgGuideSearch],
  imports: [EpgGuideRowComponent, EpgGuideToolbarComponent, PortalEmptyStateComponent, TranslatePipe],
})
export class EpgGuideComponent {
  private readonly source = inject(EPG_GUIDE_SOURCE);
  protected readonly view = inject(EpgGuideViewState);
  protected readonly viewport = inject(EpgGuideViewportController);
  private readonly programs = inject(EpgGuideProgramsService);
  protected readonly search = inject(EpgGuideSearch);
  private readonly programmeDialog = inject(ProgrammeDialogService);
  private readonly destroyRef = inject(DestroyRef);

  readonly close = output();
  /** Another channel is to play than before; the guide stays open. */
  readonly channelActivated = output<string>();

  private readonly frame = viewChild.required<ElementRef<HTMLElement>>('frame');
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  protected readonly rulerPx = GUIDE_RULER_PX;
  protected readonly legend = KEY_LEGEND;

  /**
   * The half mark goes to each tick that is off the full hour in local time: 18:30 has 30 minutes
   * and gets it, 18:00 does not.
   */
  protected readonly ticks = computed(() =>
    this.view.ticks().map((tick) => ({
      ...tick,
      label: formatClockTime(tick.ms),
      isHalf: new Date(tick.ms).getMinutes() !== 0,
    })),
  );
  /**
   * Null while the view has no position for the present moment. The test is against null because 0
   * is a valid position at the left edge.
   */
  protected readonly now = computed(() => {
    const leftPx = this.view.nowLeftPx();
    return leftPx === null ? null : { leftPx, label: formatClockTime(this.view.nowMs()) };
  });
  protected readonly hits = computed(() =>
    this.search.hits().map((hit) => {
      const startMs = programStartMs(hit.program, this.view.offsetMinutes());
      const start = formatMoment(startMs, 'weekdayDayAndClock');
      // Empty parts are filtered out before joining, so a hit without a channel name or id shows
      // just its start, with no loose separator.
      return { hit, facts: [start, hit.channelName ?? hit.program.channel].filter(Boolean).join(' · ') };
    }),
  );

  constructor() {
    // The required scroller query can't be read yet during construction, so the effect reads it
    // once the view exists. What connect returns is registered as cleanup, which runs before a
    // reconnect and when the guide is destroyed.
    effect((onCleanup) => onCleanup(this.viewport.connect(this.scroller().nativeElement)));
    // The button that opened the guide gets the keys back, unless they have gone elsewhere.
    const opener = document.activeElement;
    // The opener is read during construction, before the guide can take the focus itself. Body as
    // the active element means that nothing else holds the focus.
    this.destroyRef.onDestroy(() => {
      if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
    });
  }

  /** Starts a channel, unless it plays live already. */
  protected activate({ id }: EpgGuideChannel): void {
    // A source that can't tell counts as live. If channel 5 is active but plays from the archive,
    // isLive is false and choosing channel 5 again starts it anew.
    const isLive = this.source.livePlayback?.() ?? true;
    if (id === this.source.activeChannelId() && isLive) return;
    this.source.activate(id);
    this.channelActivated.emit(id);
  }

  /**
   * The guide closes even when activate returns early, so Enter on the channel that already plays
   * live simply closes it.
   */
  protected commit(channel: EpgGuideChannel): void {
    this.activate(channel);
    this.close.emit();
  }

  protected watch(channel: EpgGuideChannel, program: EpgProgram): void {
    this.source.catchUp?.watch(channel, program);
  }

  protected openDetails(channel: EpgGuideChannel, { block, canCatchUp }: TimelineBlockItem): void {
    // What is on now offers live playback even if it could be caught up. Other programmes offer
    // timeshift when canCatchUp is set, and no action otherwise. The subscription ends with the
    // guide, so a later choice starts nothing.
    this.programmeDialog
      .open({
        ...block.program,
        channelName: channel.name,
        channelLogo: channel.logoUrl,
        primaryAction: block.when === 'now' ? 'live' : canCatchUp ? 'timeshift' : null,
        archiveUnavailableNote: block.when === 'past' && channel.archiveDays === null,
      })
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((result) => {
        if (result === 'live') this.activate(channel);
        else if (result === 'timeshift') this.watch(channel, block.program);
      });
  }

  /**
   * The found channel may not be among the shown rows. Then findIndex gives -1, the focus stays
   * where it is, and the dialog takes the channel name from the hit and has no logo.
   */
  protected openHit({ channelId, channelName, program }: EpgGuideSearchHit): void {
    const row = this.viewport.rows().findIndex(({ id }) => id === channelId);
    const channel = row < 0 ? null : this.viewport.rows()[row];
    if (channel) this.viewport.moveFocus({ row, block: null });
    this.programmeDialog.open({
      ...program,
      channelName: channel?.name ?? channelName,
      channelLogo: channel?.logoUrl,
    });
  }

  /** The keys go on from the channel of the programme that was found. */
  protected closeResults(event: Event): void {
    // Without this, an Escape press would go on to the document listener and close the whole guide
    // instead of just the results.
    event.stopPropagation();
    this.search.setQuery('');
    this.viewport.focusCell();
  }

  /** Keys work wherever they do not belong to something else, also before anything has the focus. */
  protected onKey(event: KeyboardEvent): void {
    const { key, target } = event;
    // The order matters: keys that were already handled, carry a modifier, or belong to a control
    // or an open surface are dropped before the guide looks at them. Escape is then accepted from
    // any target, the other keys only from the guide or an unfocused page.
    if (event.defaultPrevented || hasModifier(event)) return;
    if (isKeyOfControl(event) || hasOpenSurface()) return;
    if (key !== 'Escape' && !this.isOwnTarget(target)) return;
    const action = guideKeyAction(keyName(event), {
      focus: this.viewport.focus(),
      rowCount: this.viewport.rows().length,
      activeRow: this.viewport.activeRow(),
      // Programmes that are still loading count as 0, so a sideways arrow lands on the channel
      // cell of that row.
      blockCount: (row) => this.programs.blocksOf(this.viewport.rows()[row])?.length ?? 0,
      blockInView: (row) => this.viewport.blockInView(row),
    });
    // Keys without an action return before preventDefault and so keep their browser behaviour.
    if (!action) return;
    event.preventDefault();
    if (action.type !== 'close') this.viewport.takeKeys();
    this.run(action);
  }

  private run(action: GuideKeyAction): void {
    const rows = this.viewport.rows();
    switch (action.type) {
      case 'focus':
        return this.viewport.moveFocus(action.focus);
      case 'play':
        // guideKeyAction gives a play action only for a row from 0 to rowCount - 1, so the index
        // needs no check here.
        return this.commit(rows[action.row]);
      case 'details': {
        const { row, block } = action.focus;
        // Blocks are undefined while they load; then no item is found and no dialog opens.
        const item = block === null ? undefined : this.programs.blocksOf(rows[row])?.[block];
        if (item) this.openDetails(rows[row], item);
        return;
      }
      case 'jump-now':
        return this.viewport.focusNow();
      case 'step-day':
        this.viewport.stepDay(action.direction);
        return this.viewport.focusCell();
      case 'close':
        return this.close.emit();
    }
  }

  /**
   * A target that is no Node, such as the window, counts as the guide's own. Body and the root
   * element are targets when nothing has the focus.
   */
  private isOwnTarget(target: EventTarget | null): boolean {
    if (!(target instanceof Node)) return true;
    const { body, documentElement } = document;
    return target === body || target === documentElement || this.frame().nativeElement.contains(target);
  }
}
