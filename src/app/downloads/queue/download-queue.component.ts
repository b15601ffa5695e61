/*
 * Lists downloads in two sections, the active ones and those that need attention. The parent
 * supplies both lists and the ids with an action under way; this component adds the view of each
 * row and reports clicks back through outputs. It runs no action itself, and reads from
 * DownloadsService just the progress.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatProgressBar } from '@angular/material/progress-bar';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { DownloadItem } from '~common/downloads/download';
import { formatDownloadSize } from '~/core/byte-size';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { CoverComponent } from '~/widgets/cards/cover.component';
import type { DownloadActionRequest, DownloadActionType } from '../actions/download-actions.service';
import type { DownloadsPageRow } from '../listing/downloads-page-model';
import { DownloadSourceMenuHeaderComponent } from '../source/download-source-menu-header.component';
import { downloadQueueRowView, progressBarOf } from './download-queue-row';

/** Downloads that run or need attention. */
@Component({
  selector: 'app-download-queue',
  templateUrl: './download-queue.component.html',
  styleUrl: './download-queue.component.scss',
  imports: [
    CoverComponent,
    DownloadSourceMenuHeaderComponent,
    FocusableGroupDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatProgressBar,
    MatTooltip,
    TranslatePipe,
  ],
})
export class DownloadQueueComponent {
  private readonly downloads = inject(DownloadsService);

  readonly activeItems = input.required<readonly DownloadsPageRow[]>();
  readonly attentionItems = input.required<readonly DownloadsPageRow[]>();
  /** Downloads with an action under way. */
  readonly pendingIds = input<ReadonlySet<number>>(new Set());
  /**
   * Whoever handles this is expected to put the id into `pendingIds`, since that is what holds
   * back a second request.
   */
  readonly itemAction = output<DownloadActionRequest>();
  readonly openRequested = output<DownloadItem>();

  /**
   * An empty section is dropped together with its heading. The view is worked out here, once per
   * change of the lists, and travels with the row.
   */
  protected readonly sections = computed(() =>
    [
      { id: 'downloads-active-heading', title: 'DOWNLOADS.DOWNLOADING_NOW', rows: this.activeItems() },
      { id: 'downloads-attention-heading', title: 'DOWNLOADS.NEEDS_ATTENTION', rows: this.attentionItems() },
    ]
      .filter(({ rows }) => rows.length > 0)
      .map((section) => ({
        ...section,
        rows: section.rows.map((row) => ({ ...row, view: downloadQueueRowView(row) })),
      })),
  );
  /**
   * A template can reach members of its class but not imports, hence the field.
   */
  protected readonly sizeOf = formatDownloadSize;

  /**
   * Kept out of `sections`, so that rows and their views needn't be rebuilt for each change in
   * bytes. The bar is derived from the same progress object as the sizes, so the two agree.
   */
  protected progressOf(item: DownloadItem) {
    const progress = this.downloads.progressOf(item);
    return { ...progress, bar: progressBarOf(item.status, progress) };
  }

  protected emitAction(type: DownloadActionType, item: DownloadItem): void {
    // While an action for this download is under way, further clicks are swallowed without a
    // message.
    if (!this.pendingIds().has(item.id)) this.itemAction.emit({ type, item });
  }

  protected requestOpen(item: DownloadItem): void {
    // A catch-up download has no offline page: buildOfflineDetail returns null for it.
    if (item.contentType !== 'catchup' && !this.pendingIds().has(item.id)) this.openRequested.emit(item);
  }
}
