import { formatDate } from '@angular/common';
import type { RecordingRow } from '../listing/recordings-page-model';

/** The programme, or channel and time where it isn't known. */
export function recordingTitle({ item, programTitle, channelName }: RecordingRow, locale: string): string {
  return programTitle || `${channelName} — ${formatDate(item.startedAt, 'd MMM, HH:mm', locale)}`;
}
