/*
 * Sorts recordings into running, needing attention and ready to watch. They are narrowed to the
 * source, turned into rows, searched and ordered newest first; the three lists are then cut from
 * that one sorted array and keep its order. The filter acts before and after this: it may drop
 * every row, or only those that have ended. The count is taken before filter and search.
 */
import type { RecordingItem } from '~common/downloads/recording';
import { normalizeSearchText } from '~common/text/plain-text';
import { compareDownloadIds } from './download-order';
import { normalizeDownloadsFilter } from './downloads-filter';
import { recordingDurationSeconds } from './recording-duration';

export interface RecordingRow {
  item: RecordingItem;
  /** Empty when it isn't known. */
  programTitle: string;
  channelName: string;
  attentionReason?: 'failed' | 'file-missing';
  /**
   * Undefined while the recording has no readable end later than its start.
   */
  durationSeconds?: number;
  interrupted: boolean;
}

export interface RecordingsPageModel {
  active: RecordingRow[];
  attention: RecordingRow[];
  library: RecordingRow[];
  /** All of the page's source, whatever is chosen or searched. */
  count: number;
}

interface Input {
  recordings: readonly RecordingItem[];
  scopePlaylistId?: string;
  filter: unknown;
  searchTerm?: string;
}

export function buildRecordingsPageModel(input: Input): RecordingsPageModel {
  const { recordings, scopePlaylistId, searchTerm = '' } = input;
  // With a source chosen, a recording that names no source is left out.
  const scoped = recordings.filter(({ playlistId }) => !scopePlaylistId || playlistId === scopePlaylistId);
  const filter = normalizeDownloadsFilter(input.filter);
  // Films and series are kinds of downloads, so under these filters all three lists stay empty.
  const hasRecordings = filter !== 'movie' && filter !== 'series';
  const rows = (hasRecordings ? scoped : [])
    .map(toRecordingRow)
    .filter((row) => matchesRecordingSearch(row, searchTerm))
    .sort(compareRecordingsNewestFirst);
  // Under "in-progress" only running recordings are wanted, so both lists of ended ones are cut
  // from nothing.
  const ended = filter === 'in-progress' ? [] : rows;
  return {
    active: rows.filter(({ item }) => item.status === 'recording'),
    attention: ended.filter(({ attentionReason }) => attentionReason !== undefined),
    library: ended.filter(({ item, attentionReason }) => !attentionReason && isFinishedRecording(item)),
    count: scoped.length,
  };
}

function toRecordingRow(item: RecordingItem): RecordingRow {
  return {
    item,
    programTitle: item.programTitle?.trim() ?? '',
    channelName: item.channelName,
    attentionReason: recordingAttentionReason(item),
    durationSeconds: recordingDurationSeconds(item),
    interrupted: item.status === 'interrupted',
  };
}

/**
 * An interrupted recording counts as finished: what was saved up to then is listed with the
 * complete ones, and `interrupted` tells them apart.
 */
const isFinishedRecording = ({ status }: RecordingItem): boolean =>
  status === 'completed' || status === 'interrupted';

/**
 * Failure is tested first, so a failed recording is "failed" even when its file is missing too. A
 * running one never gets a reason, whatever its file availability.
 */
export function recordingAttentionReason(item: RecordingItem): RecordingRow['attentionReason'] {
  if (item.status === 'failed') return 'failed';
  return isFinishedRecording(item) && item.fileAvailability === 'missing' ? 'file-missing' : undefined;
}

function matchesRecordingSearch({ item, programTitle, channelName }: RecordingRow, term: string): boolean {
  const wanted = normalizeSearchText(term.trim());
  return [programTitle, channelName, item.playlistName ?? '', item.errorMessage ?? ''].some((text) =>
    normalizeSearchText(text).includes(wanted),
  );
}

function compareRecordingsNewestFirst(a: RecordingRow, b: RecordingRow): number {
  const later = Date.parse(b.item.startedAt) - Date.parse(a.item.startedAt);
  // Equal start times give 0 and unreadable ones NaN; both fall through to the ids, the higher one
  // first.
  return later || compareDownloadIds(a.item.id, b.item.id, true);
}
