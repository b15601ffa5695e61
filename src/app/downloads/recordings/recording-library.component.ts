/*
 * Presents finished recordings from rows that the parent supplies, and reports what the user wants
 * done with them. It changes no recording itself: actions and requests to open leave through
 * outputs, and the parent answers by passing new rows and pending ids. Titles and status texts are
 * worked out on demand from the row and the current language.
 */
import { DatePipe } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { RecordingItem } from '~common/downloads/recording';
import { formatDownloadSize } from '~/core/byte-size';
import { intlLocaleSignal } from '~/core/locale/interface-locale';
import { injectTranslator } from '~/core/locale/translator';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { CoverComponent } from '~/widgets/cards/cover.component';
import type { RecordingActionRequest, RecordingActionType } from '../actions/recording-actions.service';
import { formatRecordingDuration } from '../listing/recording-duration';
import type { RecordingRow } from '../listing/recordings-page-model';
import { DownloadSourceMenuHeaderComponent } from '../source/download-source-menu-header.component';
import { recordingTitle } from './recording-title';

/** Recordings that can be watched. */
@Component({
  selector: 'app-recording-library',
  templateUrl: './recording-library.component.html',
  styleUrls: ['../finished/download-library.component.scss', './recording-library.component.scss'],
  imports: [
    CoverComponent,
    DatePipe,
    DownloadSourceMenuHeaderComponent,
    FocusableGroupDirective,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatTooltip,
    TranslatePipe,
  ],
})
export class RecordingLibraryComponent {
  private readonly translate = injectTranslator();
  protected readonly locale = intlLocaleSignal();

  readonly items = input.required<readonly RecordingRow[]>();
  /** Recordings with an action under way. */
  readonly pendingIds = input<ReadonlySet<number>>(new Set());
  readonly itemAction = output<RecordingActionRequest>();
  /**
   * Kept apart from the actions, so opening a recording isn't held back by the pending check in
   * emitAction.
   */
  readonly openRequested = output<RecordingItem>();

  /**
   * Held as a member because a template can reach only what its class exposes.
   */
  protected readonly sizeOf = formatDownloadSize;

  /**
   * Reads the locale signal on each call, so a title that falls back to channel and time is
   * formatted anew when the language changes.
   */
  protected titleOf(row: RecordingRow): string {
    return recordingTitle(row, this.locale());
  }

  /**
   * Empty parts are dropped before joining, so the separator appears only between two texts. An
   * interrupted recording gives its duration, the dot and the status; an uninterrupted one gives
   * the duration alone.
   */
  protected durationText({ durationSeconds, interrupted }: RecordingRow): string {
    const status = interrupted ? this.translate('DOWNLOADS.STATUS.INTERRUPTED') : '';
    return [formatRecordingDuration(durationSeconds), status].filter(Boolean).join(' · ');
  }

  /**
   * A request for a recording whose id is pending is dropped silently. The guard relies on the
   * parent adding the id once it takes up the action, and removing it afterwards, or the item
   * stays blocked.
   */
  protected emitAction(type: RecordingActionType, item: RecordingItem): void {
    if (!this.pendingIds().has(item.id)) this.itemAction.emit({ type, item });
  }
}
