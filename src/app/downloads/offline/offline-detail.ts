/*
 * Builds the data of the offline page from the download list. The opened download is looked up
 * first; a film stands for itself, while an episode brings in the other playable episodes of its
 * series. Those are sorted, labelled and grouped by season, and their snapshots are merged into
 * one for the whole series. Nothing is loaded or stored here.
 */
import type { DownloadItem, DownloadMetadataSnapshot } from '~common/downloads/download';
import { hasPlayableFile } from '~/library/downloads/download-status';
import { downloadEpisodeLabel } from '~/library/downloads/episode-title';
import { readSnapshot } from '~/library/downloads/metadata-snapshot';
import { compareEpisodeDownloads, timeOf } from '../listing/download-order';

export interface OfflineEpisode {
  download: DownloadItem;
  label: string;
  title: string;
}

/** A downloaded film, or what is on disk of a series. */
export interface OfflineDetail {
  kind: 'movie' | 'series';
  /** The one that the address names. */
  download: DownloadItem;
  snapshot?: DownloadMetadataSnapshot;
  /** By number; empty text for episodes that name none. */
  seasons: ReadonlyMap<string, OfflineEpisode[]>;
}

/** Null when there is no such title on disk. */
export function buildOfflineDetail(id: number, downloads: readonly DownloadItem[]): OfflineDetail | null {
  const download = downloads.find((item) => item.id === id);
  // The check also covers an id that isn't in the list, for which `find` gives undefined.
  if (!hasPlayableFile(download) || download.contentType === 'catchup') return null;
  if (download.contentType === 'vod') {
    const snapshot = readSnapshot(download.metadataSnapshot, 'movie');
    return { kind: 'movie', download, snapshot, seasons: new Map() };
  }
  const { playlistId, seriesXtreamId } = download;
  const isOfSeries = (item: DownloadItem): boolean =>
    item.contentType === 'episode' &&
    item.playlistId === playlistId &&
    item.seriesXtreamId === seriesXtreamId &&
    hasPlayableFile(item);
  // Without a series id, the comparison would join all episodes of the playlist that lack one too,
  // so the download then stands alone.
  const episodes = seriesXtreamId ? downloads.filter(isOfSeries) : [download];
  // Sorting must come before grouping: Map.groupBy keeps the order in which it meets keys and
  // items, and that becomes the order of seasons and episodes.
  return {
    kind: 'series',
    download,
    snapshot: mergeSeriesSnapshots(episodes),
    seasons: Map.groupBy(episodes.toSorted(compareEpisodeDownloads).map(toEpisode), (episode) =>
      String(episode.download.seasonNumber ?? ''),
    ),
  };
}

/** The newest one, with what it lacks from older ones. */
function mergeSeriesSnapshots(episodes: readonly DownloadItem[]): DownloadMetadataSnapshot | undefined {
  const snapshots = episodes
    .flatMap((item) => {
      const snapshot = readSnapshot(item.metadataSnapshot, 'series');
      // The download's own times stand in when the snapshot has no usable one; equal times are
      // settled by the higher id.
      const time = timeOf(snapshot?.enrichedAt) || timeOf(item.updatedAt) || timeOf(item.createdAt);
      return snapshot ? [{ snapshot, time, id: item.id }] : [];
    })
    .sort((a, b) => b.time - a.time || b.id - a.id)
    .map(({ snapshot }) => snapshot);
  // Oldest first, so that newer values overwrite older ones: { plot: 'Old', year: 1999 } and then
  // { plot: 'New' } give the new plot with 1999. The merge is shallow, so `episode` may be that of
  // another download than the opened one.
  return snapshots.length > 0 ? Object.assign({}, ...snapshots.toReversed()) : undefined;
}

function toEpisode(download: DownloadItem): OfflineEpisode {
  const title = readSnapshot(download.metadataSnapshot, 'series')?.episode?.title;
  const label = downloadEpisodeLabel(download);
  return { download, label, title: title || label || download.title };
}
