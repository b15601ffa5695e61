/*
 * Builds all that the downloads page shows from the raw list. Downloads are first narrowed to the
 * source, then turned into rows with the texts that search and lists need. The rows are split
 * twice by status: those that pass search and filter become the lists, while all of them give the
 * counts, so the numbers hold still as the user types. The remaining figures come straight from
 * the downloads of the source.
 */
import type { DownloadItem } from '~common/downloads/download';
import { normalizeSearchText } from '~common/text/plain-text';
import {
  isActiveDownload,
  isFailedOrCanceledDownload,
  isInProgressDownload,
  isMissingFileDownload,
  isReadyDownload,
} from '~/library/downloads/download-status';
import { downloadEpisodeLabel, downloadSeriesTitle } from '~/library/downloads/episode-title';
import { buildDownloadLibraryEntities, type DownloadLibraryEntity } from './download-library-entities';
import { compareOldestDownloadFirst } from './download-order';
import { type DownloadsFilter, normalizeDownloadsFilter } from './downloads-filter';

/** Only of importance for a download that needs attention. */
export type DownloadAttentionReason = 'file-missing' | 'transfer';

/** A download as the lists show it. */
export interface DownloadsPageRow {
  item: DownloadItem;
  attentionReason: DownloadAttentionReason;
  episodeLabel: string;
  seriesTitle: string;
  /** Empty when the source is gone. */
  sourceName: string;
}

export interface DownloadsPageModel {
  /** All of the page's source, whatever is chosen or searched. */
  scopedItems: DownloadItem[];
  active: DownloadsPageRow[];
  attention: DownloadsPageRow[];
  library: DownloadLibraryEntity[];
  /** As for `scopedItems`. */
  counts: Record<'all' | 'movie' | 'series' | 'inProgress', number>;
  /**
   * Follows `isActiveDownload`, not the test behind `active`, and ignores filter and search.
   */
  activeCount: number;
  trackedBytes: number;
  hasClearable: boolean;
}

interface Input {
  downloads: readonly DownloadItem[];
  playlists: readonly { _id: string; title?: string }[];
  /** Absent: the downloads of all sources. */
  scopePlaylistId?: string;
  /**
   * Unknown on purpose: it is normalised before use, and anything unfamiliar means "all".
   */
  filter: unknown;
  searchTerm?: string;
}

export function buildDownloadsPageModel(input: Input): DownloadsPageModel {
  const { downloads, playlists, scopePlaylistId, searchTerm = '' } = input;
  const sourceNames = new Map(playlists.map(({ _id, title }) => [_id, title]));
  // An empty id counts as absent too and lets the downloads of all sources through.
  const scopedItems = downloads.filter(
    ({ playlistId }) => !scopePlaylistId || playlistId === scopePlaylistId,
  );
  const rows = scopedItems.map((item): DownloadsPageRow => ({
    item,
    attentionReason: isMissingFileDownload(item) ? 'file-missing' : 'transfer',
    episodeLabel: downloadEpisodeLabel(item),
    seriesTitle: downloadSeriesTitle(item),
    sourceName: sourceNames.get(item.playlistId) ?? '',
  }));
  const filter = normalizeDownloadsFilter(input.filter);
  const visible = rows.filter(
    (row) => matchesDownloadSearch(row, searchTerm) && matchesDownloadsFilter(row, filter),
  );
  // Sorts in place, which is fine only because `split` hands out fresh arrays. The library isn't
  // passed through here: it arrives sorted, newest first.
  const oldestFirst = (list: DownloadsPageRow[]): DownloadsPageRow[] =>
    list.sort((a, b) => compareOldestDownloadFirst(a.item, b.item));
  const shown = split(visible);
  return {
    scopedItems,
    active: oldestFirst(shown.active),
    attention: oldestFirst(shown.attention),
    library: shown.library,
    counts: countsOf(split(rows)),
    activeCount: scopedItems.filter(isActiveDownload).length,
    trackedBytes: scopedItems.reduce((sum, { bytesDownloaded = 0 }) => sum + bytesDownloaded, 0),
    hasClearable: scopedItems.some((item) => item.status === 'completed' || isFailedOrCanceledDownload(item)),
  };
}

type Groups = Pick<DownloadsPageModel, 'active' | 'attention' | 'library'>;

/**
 * Status alone decides the group. A download that meets none of the tests is in no list, and so
 * isn't counted by `countsOf` either.
 */
function split(rows: readonly DownloadsPageRow[]): Groups {
  return {
    active: rows.filter(({ item }) => isInProgressDownload(item)),
    attention: rows.filter(({ item }) => isFailedOrCanceledDownload(item) || isMissingFileDownload(item)),
    library: buildDownloadLibraryEntities(rows.filter(({ item }) => isReadyDownload(item))),
  };
}

/** The episodes of a series that are ready count once. */
function countsOf({ active, attention, library }: Groups): DownloadsPageModel['counts'] {
  // Cards are mapped back to content types so that they can be counted along with rows. Two ready
  // episodes and a failed one of the same series give 2 for "series": one card and one row.
  // Catch-up downloads only add to "all" and, while in progress, to `inProgress`.
  const kinds = [
    ...[...active, ...attention].map(({ item }) => item.contentType),
    ...library.map(({ kind }) => (kind === 'movie' ? 'vod' : kind === 'series' ? 'episode' : kind)),
  ];
  return {
    all: kinds.length,
    movie: kinds.filter((kind) => kind === 'vod').length,
    series: kinds.filter((kind) => kind === 'episode').length,
    inProgress: active.length,
  };
}

function matchesDownloadSearch(row: DownloadsPageRow, term: string): boolean {
  // Both sides are normalised alike, so "CAFÉ" finds "Café". One matching text is enough, and a
  // blank term keeps every row.
  const wanted = normalizeSearchText(term.trim());
  const { title, errorMessage = '' } = row.item;
  return [title, row.seriesTitle, row.sourceName, row.episodeLabel, errorMessage].some((text) =>
    normalizeSearchText(text).includes(wanted),
  );
}

/**
 * "movie" and "series" look at the content type alone, so running and failed downloads stay
 * visible under them.
 */
function matchesDownloadsFilter({ item }: DownloadsPageRow, filter: DownloadsFilter): boolean {
  switch (filter) {
    case 'all':
      return true;
    case 'movie':
      return item.contentType === 'vod';
    case 'series':
      return item.contentType === 'episode';
    case 'in-progress':
      return isInProgressDownload(item);
    // Recordings are no downloads and come from a model of their own, so no row here belongs to
    // this filter.
    case 'recording':
      return false;
  }
}
