/*
 * Turns recordings into the general shapes of the item widgets: a queue row for one that runs or
 * needs attention, a card for one that can be watched. Both start from the same base with title,
 * cover and source, then lay their own fields over it. The caller decides which of the two a
 * recording belongs to; neither function checks that.
 */
import type { RecordingItem } from '~common/downloads/recording';
import { formatDownloadSize } from '~/core/byte-size';
import { formatMoment } from '~/core/locale/formats';
import type { RecordingActionType } from '../actions/recording-actions.service';
import type { QueueRow } from '../items/item-queue.component';
import type { ItemCard } from '../items/item-wall.component';
import type { ListedItem } from '../items/listed-item';
import { formatRecordingDuration } from '../listing/recording-duration';
import type { RecordingRow } from '../listing/recordings-page-model';

type Action = RecordingActionType | 'open-detail';

/**
 * The prefix keeps these keys distinct from those of downloads, which count their ids separately.
 */
export const recordingKey = (id: number): string => `recording ${id}`;

/** One that runs or needs attention. */
export function toRecordingQueueRow(row: RecordingRow): QueueRow<RecordingItem, Action> {
  const { item, channelName, attentionReason } = row;
  const isRunning = item.status === 'recording';
  const isMissing = attentionReason === 'file-missing';
  // A running recording shows its size even at 0 or when unknown; an ended one shows it just when
  // there is something to show.
  const size = isRunning || item.fileSizeBytes ? formatDownloadSize(item.fileSizeBytes) : '';
  const listed = toListedItem(row);
  // The base is spread first so that the new cover replaces its own: the logo then sits contained
  // in a poster shape.
  return {
    ...listed,
    cover: { ...listed.cover, shape: 'poster', isContained: true },
    key: recordingKey(item.id),
    canOpen: true,
    channelName,
    errorMessage: item.errorMessage?.trim(),
    // The final length isn't known while recording, so the bar moves without a value. The size is
    // fixed when the row is built, so a new size needs a new row.
    progress: () => ({ size, bar: isRunning ? { mode: 'indeterminate', value: 0 } : null }),
    ...(isRunning
      ? { recordedSince: item.startedAt, primary: { type: 'stop' }, menu: ['reveal'] }
      : {
          status: isMissing
            ? { icon: 'folder_off', key: 'DOWNLOADS.STATUS.FILE_MISSING', look: 'missing' }
            : { icon: 'error', key: 'DOWNLOADS.STATUS.FAILED', look: 'failed' },
          primary: { type: 'remove', showsText: true },
          menu: ['open-detail'],
        }),
  };
}

/** One that can be watched. */
export function toRecordingCard(
  row: RecordingRow,
  translate: (key: string) => string,
): ItemCard<RecordingItem, Action> {
  // Blank parts are filtered out before joining, so no separator is left dangling: an interrupted
  // recording without a duration shows its status alone.
  const { item, channelName, durationSeconds, interrupted } = row;
  const { startedAt, fileSizeBytes } = item;
  const status = interrupted ? translate('DOWNLOADS.STATUS.INTERRUPTED') : '';
  // A size of 0 is treated like an unknown one and left out.
  const size = fileSizeBytes ? formatDownloadSize(fileSizeBytes) : '';
  return {
    ...toListedItem(row),
    key: String(item.id),
    kind: { text: 'DOWNLOADS.RECORDING_BADGE', look: 'recording' },
    mark: [formatRecordingDuration(durationSeconds), status].filter(Boolean).join(' · '),
    openText: 'DOWNLOADS.OPEN_DETAILS',
    facts: [channelName, formatMoment(startedAt, 'day'), size].filter(Boolean).join(' · '),
    menu: ['play', 'reveal', 'open-detail', 'remove'],
  };
}

/** The programme gives it its title, or channel and time where it isn't known. */
function toListedItem({
  item,
  programTitle,
  channelName,
}: RecordingRow): Omit<ListedItem<RecordingItem, Action>, 'menu'> {
  // An empty programme title counts as unknown too, because of ||. The menu is missing from the
  // type so that both callers must add their own.
  return {
    item,
    id: item.id,
    title: programTitle || `${channelName} — ${formatMoment(item.startedAt, 'dayAndClock')}`,
    cover: { url: item.channelLogoUrl?.trim(), title: channelName, icon: 'live_tv', shape: 'logo' },
    sourceName: item.playlistName ?? '',
  };
}
