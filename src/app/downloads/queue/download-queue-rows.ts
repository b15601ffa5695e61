/*
 * Turns a download of the page model into the general row that the item queue displays. Texts,
 * cover and status are fixed when the row is built, whereas progress is a function that looks up
 * the bytes when it is called. The main action and the menu follow from the status, with a missing
 * file handled apart from it.
 */
import type { DownloadItem, DownloadStatus } from '~common/downloads/download';
import { formatDownloadSize } from '~/core/byte-size';
import type { DownloadActionType } from '../actions/download-actions.service';
import type { QueueProgress, QueueRow } from '../items/item-queue.component';
import type { DownloadsPageRow } from '../listing/downloads-page-model';

const STATUS_ICONS: Record<DownloadStatus, string> = {
  queued: 'schedule',
  downloading: 'downloading',
  paused: 'pause_circle',
  completed: 'check_circle',
  failed: 'error',
  canceled: 'cancel',
};

/**
 * "completed" is left out, so its lookup gives undefined and the row has no main action.
 */
const PRIMARY_ACTIONS: Partial<Record<DownloadStatus, DownloadActionType>> = {
  queued: 'pause',
  downloading: 'pause',
  paused: 'resume',
  failed: 'retry',
  canceled: 'retry',
};

/**
 * The prefix keeps a download and a recording with the same id apart: "download 5" against
 * "recording 5" from recordingKey.
 */
export const downloadKey = (id: number): string => `download ${id}`;

type Progress = Pick<DownloadItem, 'bytesDownloaded' | 'totalBytes'>;

/** What a row of the queue shows and offers. */
export function toDownloadQueueRow(
  row: DownloadsPageRow,
  progressOf: (item: DownloadItem) => Progress,
): QueueRow<DownloadItem, DownloadActionType> {
  const { item, episodeLabel, sourceName } = row;
  const { id, title, status, errorMessage } = item;
  // Overrides the status in both the badge and the actions below.
  const isMissing = row.attentionReason === 'file-missing';
  // Catch-up programmes can't be opened, have their picture contained in the cover and carry a
  // note about restarting.
  const isProgramme = item.contentType === 'catchup';
  return {
    key: downloadKey(id),
    item,
    id,
    title,
    episodeLabel,
    sourceName,
    errorMessage: errorMessage?.trim(),
    canOpen: !isProgramme,
    cover: {
      url: item.posterUrl?.trim(),
      title,
      icon: item.contentType === 'vod' ? 'movie' : 'tv',
      shape: 'poster',
      isContained: isProgramme,
    },
    noteKey: isProgramme ? 'DOWNLOADS.ARCHIVE_RESTART_NOTE' : undefined,
    status: isMissing
      ? { icon: 'folder_off', key: 'DOWNLOADS.STATUS.FILE_MISSING', look: 'missing' }
      : {
          icon: STATUS_ICONS[status],
          key: `DOWNLOADS.STATUS.${status.toUpperCase()}`,
          look: status,
        },
    // Left as a function so that growing byte counts don't require a new row. The status is the
    // one from when the row was built, so a change of status does need one.
    progress: () => progressText(status, progressOf(item)),
    ...actionsOf(item, isMissing),
  };
}

function actionsOf(
  { status, contentType, portalLink }: DownloadItem,
  isMissing: boolean,
): Pick<QueueRow<DownloadItem, DownloadActionType>, 'primary' | 'menu'> {
  // The status plays no part here: downloading again is the main action, and copying the address
  // is offered even for a portal link.
  if (isMissing) return { primary: { type: 'redownload', showsText: true }, menu: ['copy-url', 'remove'] };
  const type = PRIMARY_ACTIONS[status];
  const canCancel = ['queued', 'downloading', 'paused'].includes(status);
  // "paused" is in both lists, so such a download can be canceled as well as removed.
  const canRemove = ['paused', 'failed', 'canceled'].includes(status);
  // The next transfer has another one.
  const hasAddress = !portalLink || status === 'downloading';
  // A paused episode gives "resume", a paused catch-up download "restart". With a portal link the
  // paused menu is cancel and remove; without one, copy-url stands between them.
  return {
    // An earlier programme can't go on from where it was.
    primary: type && { type: type === 'resume' && contentType === 'catchup' ? 'restart' : type },
    menu: [
      ...(canCancel ? ['cancel' as const] : []),
      ...(hasAddress ? ['copy-url' as const] : []),
      ...(canRemove ? ['remove' as const] : []),
    ],
  };
}

function progressText(status: DownloadStatus, progress: Progress): QueueProgress {
  const { bytesDownloaded, totalBytes } = progress;
  // An unknown total is left out, so the text is one size alone instead of two joined by a slash.
  const sizes = [bytesDownloaded, ...(totalBytes === undefined ? [] : [totalBytes])];
  return { size: sizes.map(formatDownloadSize).join(' / '), bar: progressBarOf(status, progress) };
}

/** Null where no bar belongs. The value is of importance for a bar that stands still. */
function progressBarOf(
  status: DownloadStatus,
  { bytesDownloaded = 0, totalBytes }: Progress,
): QueueProgress['bar'] {
  if (!['queued', 'downloading', 'paused'].includes(status)) return null;
  // Of the downloads without a usable total, just the running one gets a moving bar; queued and
  // paused ones get none.
  if (!(Number.isFinite(totalBytes) && Number(totalBytes) > 0)) {
    return status === 'downloading' ? { mode: 'indeterminate', value: 0 } : null;
  }
  // 150 of 600 bytes gives 25. The limits keep the value between 0 and 100 even if more bytes
  // arrived than were announced.
  const value = (Math.max(0, bytesDownloaded || 0) / Number(totalBytes)) * 100;
  return { mode: 'determinate', value: Math.min(100, value) };
}
