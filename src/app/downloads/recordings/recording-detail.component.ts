/*
 * Shows the page of one recording, found by its route parameter in the list of RecordingsService.
 * Title, tags, error text and programmes are computed from that item, so they follow the list as
 * it changes. The constructor starts loading the list and leaves the page once a settled list
 * doesn't contain the recording. Actions are passed to RecordingActionsService, which is provided
 * for this page.
 */
import { Component, computed, effect, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { formatDownloadSize } from '~/core/byte-size';
import { addEpgOffset } from '~/core/epg/epg-clock';
import { HostTextPipe } from '~/core/locale/host-text';
import { formatTimes } from '~/core/locale/formats';
import { MomentPipe } from '~/core/locale/moment.pipe';
import { SettingsStore } from '~/core/settings/settings.store';
import { RecordingsService } from '~/library/downloads/recordings.service';
import { HistoryEntry } from '~/navigation/history-entry';
import {
  DetailActionsDirective,
  DetailMetaDirective,
  DetailTagsDirective,
} from '~/widgets/detail/detail-slots';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { RecordingActionsService, type RecordingActionType } from '../actions/recording-actions.service';
import { formatRecordingDuration, recordingDurationSeconds } from '../listing/recording-duration';
import { recordingAttentionReason } from '../listing/recordings-page-model';

/**
 * The keys must match the reasons that recordingAttentionReason can return, as they are looked up
 * directly.
 */
const ERRORS = {
  'file-missing': 'DOWNLOADS.RECORDING_DETAIL.MISSING_BODY',
  failed: 'DOWNLOADS.RECORDING_DETAIL.FAILED_BODY',
};

/** One recording of a live channel. */
@Component({
  selector: 'app-recording-detail',
  templateUrl: './recording-detail.component.html',
  styleUrl: './recording-detail.component.scss',
  providers: [RecordingActionsService],
  imports: [
    HostTextPipe,
    MomentPipe,
    DetailActionsDirective,
    DetailMetaDirective,
    DetailTagsDirective,
    MatButton,
    MatIcon,
    MatMenuModule,
    PortalDetailShellComponent,
    TranslatePipe,
  ],
})
export class RecordingDetailComponent {
  /** A parameter of the route. */
  readonly recordingId = input('');

  private readonly entry = inject(HistoryEntry);
  private readonly recordings = inject(RecordingsService);
  private readonly settings = inject(SettingsStore);
  private readonly actions = inject(RecordingActionsService);

  protected readonly formatTimes = formatTimes;
  /**
   * A parameter that isn't a number becomes NaN, which equals no id, so the item is undefined just
   * as for an unknown one.
   */
  protected readonly item = computed(() => {
    const id = Number(this.recordingId());
    return this.recordings.recordings().find((recording) => recording.id === id);
  });
  /**
   * A title of blanks alone gives way to the channel; without an item the result is empty text.
   */
  protected readonly title = computed(() => {
    const { programTitle, channelName = '' } = this.item() ?? {};
    return programTitle?.trim() || channelName;
  });
  protected readonly errorKey = computed(() => {
    const item = this.item();
    if (!item) return undefined;
    // Tested ahead of recordingAttentionReason, so an ended recording without its file shows that
    // message whatever other reason it has. While recording, a file reported as missing doesn't
    // count here.
    const isGone = item.status !== 'recording' && item.fileAvailability === 'missing';
    const reason = isGone ? 'file-missing' : recordingAttentionReason(item);
    // No reason gives undefined, and so no message.
    return reason && ERRORS[reason];
  });
  protected readonly tags = computed(() => {
    const item = this.item();
    if (!item) return [];
    const { channelName, fileSizeBytes } = item;
    const duration = formatRecordingDuration(recordingDurationSeconds(item));
    // An unknown duration or a size of 0 leaves an empty text, which the filter removes so that no
    // blank tag appears.
    return [channelName, duration, fileSizeBytes ? formatDownloadSize(fileSizeBytes) : '', 'MPEG-TS'].filter(
      Boolean,
    );
  });
  /**
   * NaN stands in while there is no item, since no recording has it as its id.
   */
  protected readonly isPending = computed(() => this.actions.pendingIds().has(this.item()?.id ?? NaN));
  /**
   * The stored times are texts; they become milliseconds moved by the guide offset from the
   * settings, so they line up with the guide as the user sees it. Fewer than two programmes give
   * an empty list.
   */
  protected readonly programs = computed(() => {
    const { programs = [] } = this.item() ?? {};
    const offset = this.settings.resolvedEpgOffsetMinutes();
    const shownTime = (text: string): number => addEpgOffset(Date.parse(text), offset);
    if (programs.length < 2) return [];
    return programs.map((one) => ({ ...one, start: shownTime(one.start), stop: shownTime(one.stop) }));
  });

  constructor() {
    void this.recordings.loadRecordings();
    /** The list may come once more before this page has gone. */
    let left: string | null = null;
    // Waits for a list that is complete and not being loaded, since before that a missing item
    // proves nothing. Unlike the page of a download, this also leaves for a recording that was
    // never there.
    effect(() => {
      const id = this.recordingId();
      const { hasAuthoritativeRecordingList, isLoadingRecordings } = this.recordings;
      if (this.item() || !hasAuthoritativeRecordingList() || isLoadingRecordings() || left === id) return;
      // Remembered before going back: the effect may run again for the same id, and a second step
      // would take the user one page too far. Another id can still leave once.
      left = id;
      this.goBack();
    });
  }

  protected goBack(): void {
    // The address is the fallback for when there is no entry to go back to.
    this.entry.goBackOr('/workspace/downloads');
  }

  /**
   * The item may have gone from the list since the button was drawn; then nothing is run.
   */
  protected runAction(type: RecordingActionType): void {
    const item = this.item();
    if (item) void this.actions.run({ type, item });
  }
}
