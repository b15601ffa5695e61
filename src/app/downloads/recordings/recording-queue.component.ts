/*
 * Shows running recordings and those needing attention as up to two headed sections, with a clock
 * for elapsed time. The parent supplies both lists; a computed value turns them into sections,
 * while an effect runs a one-second timer as long as something is active. User actions go back to
 * the parent through outputs, held back while the same recording is pending.
 */
import { Component, computed, effect, input, output, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { RecordingItem } from '~common/downloads/recording';
import { formatDownloadSize } from '~/core/byte-size';
import { intlLocaleSignal } from '~/core/locale/interface-locale';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { CoverComponent } from '~/widgets/cards/cover.component';
import type { RecordingActionRequest, RecordingActionType } from '../actions/recording-actions.service';
import { formatElapsedClock } from '../listing/recording-duration';
import type { RecordingRow } from '../listing/recordings-page-model';
import { DownloadSourceMenuHeaderComponent } from '../source/download-source-menu-header.component';
import { recordingTitle } from './recording-title';

/** Recordings that run or need attention. */
@Component({
  selector: 'app-recording-queue',
  templateUrl: './recording-queue.component.html',
  styleUrls: ['../queue/download-queue.component.scss', './recording-queue.component.scss'],
  imports: [
    CoverComponent,
    DownloadSourceMenuHeaderComponent,
    FocusableGroupDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatTooltip,
    TranslatePipe,
  ],
})
export class RecordingQueueComponent {
  private readonly locale = intlLocaleSignal();

  readonly activeItems = input.required<readonly RecordingRow[]>();
  readonly attentionItems = input.required<readonly RecordingRow[]>();
  /** Recordings with an action under way. */
  readonly pendingIds = input<ReadonlySet<number>>(new Set());
  readonly itemAction = output<RecordingActionRequest>();
  readonly openRequested = output<RecordingItem>();

  /**
   * Separate from the sections, so a tick refreshes the elapsed labels without rebuilding the
   * rows.
   */
  private readonly now = signal(Date.now());
  /**
   * Active recordings come first, and a section without rows is left out together with its
   * heading. With no active rows and two needing attention, only the second section remains. Rows
   * are copied to carry their title, so they are new objects after each recalculation and should
   * be told apart by id.
   */
  protected readonly sections = computed(() =>
    [
      { id: 'recordings-active-heading', title: 'DOWNLOADS.RECORDING_NOW', rows: this.activeItems() },
      { id: 'recordings-attention-heading', title: 'DOWNLOADS.NEEDS_ATTENTION', rows: this.attentionItems() },
    ]
      .filter(({ rows }) => rows.length > 0)
      .map((section) => ({
        ...section,
        rows: section.rows.map((row) => ({ ...row, title: recordingTitle(row, this.locale()) })),
      })),
  );
  protected readonly sizeOf = formatDownloadSize;

  constructor() {
    // Depends on the active list alone: it writes the clock but never reads it, so ticks don't
    // restart it.
    effect((onCleanup) => {
      if (this.activeItems().length === 0) return;
      // Brings the clock up to date at once. It may have stood still since the last timer stopped,
      // and the labels would otherwise show that old time for the first second.
      this.now.set(Date.now());
      const timer = setInterval(() => this.now.set(Date.now()), 1000);
      // Runs before the effect runs again and when the component is destroyed, so there is at most
      // one timer at a time.
      onCleanup(() => clearInterval(timer));
    });
  }

  /**
   * Reading the clock signal here is what makes the label advance each second.
   */
  protected elapsedLabel({ startedAt }: RecordingItem): string {
    return formatElapsedClock(startedAt, this.now());
  }

  protected emitAction(type: RecordingActionType, item: RecordingItem): void {
    if (!this.pendingIds().has(item.id)) this.itemAction.emit({ type, item });
  }
}
