/*
 * Turns the episodes of a series, handed over as dialog data, into rows with a name and a busy
 * flag. The episodes and the ids with an action under way arrive as signals inside inputs, so a
 * change in either recomputes the rows. Requested actions only leave through an output; this class
 * carries none out.
 */
import { Component, computed, inject, input, output, type Signal, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { DownloadItem } from '~common/downloads/download';
import { formatDownloadSize } from '~/core/byte-size';
import { CountKeyPipe } from '~/core/locale/count-key';
import { downloadEpisodeLabel } from '~/library/downloads/episode-title';
import { LabelDirective } from '~/widgets/label.directive';
import type { DownloadActionRequest } from '../actions/download-actions.service';
import type { SeriesEntity } from '../listing/download-library-entities';
import { ITEM_ACTIONS } from '../items/item-actions';

/** The downloaded episodes behind the card of a series. Follows the list while it is open. */
@Component({
  selector: 'app-downloaded-series-dialog',
  templateUrl: './downloaded-series-dialog.component.html',
  styleUrl: './downloaded-series-dialog.component.scss',
  imports: [CountKeyPipe, LabelDirective, MatDialogModule, MatIcon, MatIconButton, MatTooltip, TranslatePipe],
})
export class DownloadedSeriesDialogComponent {
  protected readonly group = inject<SeriesEntity>(MAT_DIALOG_DATA);
  /**
   * The value is itself a signal: set the input once, and later changes still get through. The
   * default reads `group`, which therefore has to be initialised above it.
   */
  readonly members = input<Signal<readonly DownloadItem[]>>(signal(this.group.members));
  readonly pendingIds = input<Signal<ReadonlySet<number>>>(signal(new Set<number>()));
  readonly itemAction = output<DownloadActionRequest>();

  protected readonly types = ['play', 'reveal', 'copy-url', 'remove'] as const;
  protected readonly actions = ITEM_ACTIONS;
  protected readonly sizeOf = formatDownloadSize;
  /**
   * Of the two calls in a row, the first reads the input and the second the signal in it. Without
   * a label the name is the title alone, with no dash in front.
   */
  protected readonly rows = computed(() =>
    this.members()().map((item) => {
      const label = downloadEpisodeLabel(item);
      const isPending = this.pendingIds()().has(item.id);
      return { item, label, isPending, name: label ? `${label} — ${item.title}` : item.title };
    }),
  );
}
