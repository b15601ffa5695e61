/*
 * Works out what a queue row shows and offers, from the download's status and the reason why it
 * needs attention. DownloadQueueComponent calls downloadQueueRowView when its rows change, and
 * progressBarOf separately with the current progress. Both are pure functions over the fixed
 * tables of icons and main actions.
 */
import type { DownloadItem, DownloadStatus } from '~common/downloads/download';
import type { DownloadActionType } from '../actions/download-actions.service';
import type { DownloadsPageRow } from '../listing/downloads-page-model';

export const DOWNLOAD_STATUS_ICONS: Record<DownloadStatus, string> = {
  queued: 'schedule',
  downloading: 'downloading',
  paused: 'pause_circle',
  completed: 'check_circle',
  failed: 'error',
  canceled: 'cancel',
};

/**
 * `label` holds a bare key such as "RETRY", while `text` holds a full one with its "DOWNLOADS."
 * prefix.
 */
interface PrimaryAction {
  type: DownloadActionType;
  icon: string;
  /** Key of what the button says to screen readers. */
  label: string;
  /** Key of the text that it shows. */
  text?: string;
}

const again: PrimaryAction = { type: 'retry', icon: 'refresh', label: 'RETRY' };
const pause: PrimaryAction = { type: 'pause', icon: 'pause', label: 'PAUSE' };
/**
 * A completed download has no entry and so no main action.
 */
const PRIMARY_ACTIONS: Partial<Record<DownloadStatus, PrimaryAction>> = {
  queued: pause,
  downloading: pause,
  paused: { type: 'resume', icon: 'play_arrow', label: 'RESUME' },
  failed: again,
  canceled: again,
};

export interface QueueRowView {
  isMissing: boolean;
  icon: string;
  statusKey: string;
  /** Chooses the colours. */
  look: DownloadStatus | 'missing';
  primary?: PrimaryAction;
  canCancel: boolean;
  canRemove: boolean;
}

/** What a row of the queue shows and offers. */
export function downloadQueueRowView({ item, attentionReason }: DownloadsPageRow): QueueRowView {
  const { status, contentType } = item;
  // Must come before the tables: they go by status alone, which says nothing of a file that has
  // gone.
  if (attentionReason === 'file-missing') {
    const text = 'DOWNLOADS.DOWNLOAD_AGAIN';
    return {
      isMissing: true,
      icon: 'folder_off',
      statusKey: 'DOWNLOADS.STATUS.FILE_MISSING',
      look: 'missing',
      primary: { type: 'redownload', icon: 'refresh', label: 'DOWNLOAD_AGAIN', text },
      canCancel: false,
      canRemove: true,
    };
  }
  const primary = PRIMARY_ACTIONS[status];
  // Only the label changes for a paused catch-up download; the action sent is still "resume". The
  // entry is copied, since the table is shared by all rows.
  const isRestart = status === 'paused' && contentType === 'catchup';
  return {
    isMissing: false,
    icon: DOWNLOAD_STATUS_ICONS[status],
    statusKey: `DOWNLOADS.STATUS.${status.toUpperCase()}`,
    look: status,
    primary: primary && isRestart ? { ...primary, label: 'RESTART_ARCHIVE' } : primary,
    canCancel: ['queued', 'downloading', 'paused'].includes(status),
    canRemove: ['paused', 'failed', 'canceled'].includes(status),
  };
}

/** Null where no bar belongs. The value is of importance for a bar that stands still. */
export function progressBarOf(
  status: DownloadStatus,
  { bytesDownloaded = 0, totalBytes }: Pick<DownloadItem, 'bytesDownloaded' | 'totalBytes'>,
): { mode: 'determinate' | 'indeterminate'; value: number } | null {
  // Completed, failed and canceled downloads have no bar.
  if (!['queued', 'downloading', 'paused'].includes(status)) return null;
  // Without a usable total there is no share to show. A paused download then gets no bar, as a
  // moving one would look like work going on; a queued one does get it.
  if (!(Number.isFinite(totalBytes) && Number(totalBytes) > 0)) {
    return status === 'paused' ? null : { mode: 'indeterminate', value: 0 };
  }
  // 50 of 200 bytes gives 25. A negative or unreadable count becomes 0, and 300 of 200 is held at
  // 100.
  const value = (Math.max(0, bytesDownloaded || 0) / Number(totalBytes)) * 100;
  return { mode: 'determinate', value: Math.min(100, value) };
}
