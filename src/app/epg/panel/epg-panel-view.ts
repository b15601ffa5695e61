import {
  afterNextRender,
  computed,
  DestroyRef,
  Directive,
  effect,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  type Signal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { EpgProgram } from '~common/guide-records';
import { canCatchUpProgram, programPrimaryAction } from '~/core/epg/program-catchup';
import {
  dayKeyToDate,
  hasProgramsOnDay,
  shiftDayKey,
  todayDayKey,
  type DayKey,
} from '~/core/epg/program-days';
import { clockSignal } from '~/core/timing/clock-signal';
import { ProgrammeDialogService } from '~/widgets/programme-dialog/programme-dialog.service';
import { nearestProgramDayKey } from '../timeline/timeline-axis';
import {
  resolveEpgPanelState,
  type EpgEmptyReason,
  type EpgPanelSummary,
  type EpgProgramActivation,
  type ShownProgram,
} from './epg-panel';

/**
 * What the timeline and the day list of a channel have in common. The page owns the programmes, the playback, the day
 * and whether the panel is collapsed, and acts on the outputs; the day moves at once, though.
 */
@Directive()
export abstract class EpgPanelView {
  private readonly programmeDialog = inject(ProgrammeDialogService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);

  /** Of any days, in any order. */
  readonly programs = input<readonly EpgProgram[]>([]);
  readonly offsetMinutes = input(0);
  readonly channelName = input('');
  readonly channelLogo = input('');
  /** Where the programmes come from. */
  readonly sourceLabel = input('');
  readonly archivePlaybackAvailable = input(false);
  readonly archiveDownloadAvailable = input(false);
  /** Names source and channel: a programme's card left open while it changes has no effect. */
  readonly archiveContextKey = input<string | null>(null);
  /** 0 when the archive has no known end. */
  readonly archiveDays = input(0);
  /** The one that plays from the archive. */
  readonly activeProgram = input<EpgProgram | null>(null);
  readonly isLivePlayback = input(true);
  readonly loading = input(false);
  /** What the page already knows. */
  readonly emptyReason = input<EpgEmptyReason>('none');
  /** Blank for today. */
  readonly selectedDate = input<DayKey | null>(null);
  readonly collapsed = input(false);
  readonly summary = input<EpgPanelSummary | null>(null);
  /** Not shown: the summary says itself whether it is live. */
  readonly guideAvailable = input(false);

  readonly programActivated = output<EpgProgramActivation>();
  readonly returnToLive = output();
  readonly selectedDateChange = output<DayKey>();
  readonly openEpgSettings = output();
  readonly retry = output();
  readonly collapsedChange = output<boolean>();
  readonly openGuide = output();

  readonly nowMs = clockSignal();
  private readonly today = computed(() => {
    this.nowMs();
    return todayDayKey();
  });
  protected readonly viewDay = linkedSignal(() => this.selectedDate()?.trim() || this.today());
  readonly viewDate = computed(() => dayKeyToDate(this.viewDay()));
  readonly isViewToday = computed(() => this.viewDay() === this.today());

  readonly state = computed(() =>
    resolveEpgPanelState({
      isLoading: this.loading(),
      emptyReason: this.emptyReason(),
      programs: this.programs(),
      day: this.viewDay(),
      offsetMinutes: this.offsetMinutes(),
    }),
  );
  private readonly nearestDay = computed(() =>
    nearestProgramDayKey(this.programs(), this.nowMs(), this.offsetMinutes()),
  );
  readonly hasOtherDays = computed(() => this.nearestDay() !== null);
  readonly hasGuideButton: Signal<boolean> = this.guideAvailable;

  /** The programme that the user chose last. */
  protected readonly selectedKey = signal<string | null>(null);

  /** Brings the programme on air into view. */
  protected abstract showNow(): void;
  /** Brings a day into view that has been committed. */
  protected abstract showDay(day: DayKey): void;

  constructor() {
    let wasLive = true;
    effect(() => {
      const isLive = this.isLivePlayback();
      if (isLive && !wasLive) untracked(() => this.jumpToNow());
      wasLive = isLive;
    });
  }

  stepDay(direction: 'prev' | 'next'): void {
    this.goToDay(shiftDayKey(this.viewDay(), direction));
  }

  jumpToNow(): void {
    this.commitToday();
    this.showNow();
  }

  jumpToNearestDay(): void {
    const day = this.nearestDay();
    if (day) this.goToDay(day);
  }

  protected readonly commitDay = (day: DayKey): void => {
    if (day === this.viewDay()) return;
    this.viewDay.set(day);
    this.selectedDateChange.emit(day);
  };

  protected readonly commitToday = (): void => this.commitDay(this.today());

  protected readonly hasPrograms = (day: DayKey): boolean =>
    hasProgramsOnDay(this.programs(), day, this.offsetMinutes());

  protected readonly hasProgramsToday = (): boolean => this.hasPrograms(this.today());

  protected canCatchUp({ when, startMs }: Pick<ShownProgram, 'when' | 'startMs'>): boolean {
    return canCatchUpProgram(
      when,
      startMs,
      this.archivePlaybackAvailable(),
      this.archiveDays(),
      this.nowMs(),
    );
  }

  protected watchFromStart({ key, program }: ShownProgram): void {
    this.selectedKey.set(key);
    this.programActivated.emit({ program, type: 'timeshift' });
  }

  /** Shows the card of a programme, and does what the user chose there if it is still possible. */
  protected openDetails(shown: ShownProgram): void {
    const { program, when } = shown;
    const context = this.archiveContextKey();
    const canDownload = (): boolean =>
      this.archiveDownloadAvailable() && when === 'past' && this.canCatchUp(shown);
    this.programmeDialog
      .open({
        ...program,
        channelName: this.channelName(),
        channelLogo: this.channelLogo(),
        archiveUrlAvailable: this.canCatchUp(shown),
        archiveDownloadAvailable: canDownload(),
        primaryAction: programPrimaryAction(when, this.canCatchUp(shown)),
        archiveUnavailableNote: when === 'past' && !this.archivePlaybackAvailable(),
      })
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((result) => {
        if (this.archiveContextKey() !== context) return;
        if (result === 'live') this.returnToLive.emit();
        else if (result === 'timeshift') this.watchFromStart(shown);
        else if (
          (result === 'copy-catchup-url' && this.canCatchUp(shown)) ||
          (result === 'download-catchup' && canDownload())
        ) {
          this.programActivated.emit({ program, type: result });
        }
      });
  }

  /** Does something once the page shows what has been set. */
  protected readonly afterRender = (action: () => void): void => {
    afterNextRender(action, { injector: this.injector });
  };

  private goToDay(day: DayKey): void {
    this.commitDay(day);
    this.showDay(day);
  }
}
