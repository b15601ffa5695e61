/*
 * Turns the rows that are ready to watch into cards. Episodes with a usable series id are grouped
 * by source and series, and each group becomes one card with totals and a range of seasons; other
 * rows get a card of their own. Both sorts of card carry a key and a timestamp, by which the mixed
 * list is sorted at the end.
 */
import type { DownloadItem } from '~common/downloads/download';
import { seriesTitleFromEpisodeTitle } from '~/library/downloads/episode-title';
import { compareEpisodeDownloads, compareNewestDownloadFirst, timeOf } from './download-order';
import type { DownloadsPageRow } from './downloads-page-model';

interface EntityBase {
  key: string;
  /**
   * In milliseconds, from `createdAt`. A date that can't be read gives 0 and puts the card last.
   */
  newestTimestamp: number;
  sourceName: string;
  trackedBytes: number;
}

export interface SingleEntity extends EntityBase {
  kind: 'movie' | 'catchup' | 'episode';
  item: DownloadItem;
  episodeLabel: string;
}

/** The downloaded episodes of one series of one source. */
export interface SeriesEntity extends EntityBase {
  kind: 'series';
  /** The newest one. */
  representative: DownloadItem;
  members: DownloadItem[];
  seriesXtreamId: number;
  title: string;
  posterUrl?: string;
  firstSeason?: number;
  lastSeason?: number;
}

/** One card among what is ready to watch. */
export type DownloadLibraryEntity = SingleEntity | SeriesEntity;

const bytesOf = ({ bytesDownloaded = 0 }: DownloadItem): number => bytesDownloaded;
/**
 * An episode without such an id can't be grouped and stays a single card of kind "episode".
 */
const isSeriesId = (id: number | undefined): id is number => Number.isSafeInteger(id) && Number(id) > 0;

/** The newest first. */
export function buildDownloadLibraryEntities(rows: readonly DownloadsPageRow[]): DownloadLibraryEntity[] {
  // The source is part of the key, as two sources may use the same series id. As JSON the pair
  // stays unambiguous: "a1" with 2 and "a" with 12 don't meet.
  const series = Map.groupBy(rows.filter(isOfSeries), ({ item }) =>
    JSON.stringify([item.playlistId, item.seriesXtreamId]),
  );
  return [
    ...rows.filter((row) => !isOfSeries(row)).map(toSingleEntity),
    ...[...series.values()].map((group) =>
      buildDownloadSeriesEntity(group, group[0].item.seriesXtreamId as number),
    ),
  ].sort((a, b) => b.newestTimestamp - a.newestTimestamp || (a.key < b.key ? -1 : 1));
}

/**
 * Needs at least one row, since the representative and the source name are read unchecked. Groups
 * made by `Map.groupBy` are never empty.
 */
function buildDownloadSeriesEntity(rows: readonly DownloadsPageRow[], seriesXtreamId: number): SeriesEntity {
  const members = rows.map(({ item }) => item).sort(compareEpisodeDownloads);
  // A sorted copy, so that `members` keeps the order of seasons and episodes. With S01E101 added
  // after S02E02, it comes first in both lists: here as the newest, there for its season.
  const newestFirst = members.toSorted(compareNewestDownloadFirst);
  const [representative] = newestFirst;
  // Season 0 counts. When no number is usable both fields are left out, as `Math.min()` of nothing
  // would be Infinity.
  const seasons = members
    .map(({ seasonNumber }) => seasonNumber)
    .filter((season): season is number => Number.isSafeInteger(season) && Number(season) >= 0);
  return {
    kind: 'series',
    key: `series:${representative.playlistId}:${seriesXtreamId}`,
    representative,
    members,
    seriesXtreamId,
    title:
      members.map(seriesTitleFromEpisodeTitle).find(Boolean) ??
      members.map(({ title }) => title).find((title) => title.trim()) ??
      '',
    // That of the series before the picture of an episode.
    posterUrl: [
      ...newestFirst.map(({ metadataSnapshot }) => metadataSnapshot?.posterUrl),
      ...newestFirst.map(({ posterUrl }) => posterUrl),
    ].find((url) => url?.trim()),
    ...(seasons.length > 0 && { firstSeason: Math.min(...seasons), lastSeason: Math.max(...seasons) }),
    newestTimestamp: timeOf(representative.createdAt),
    sourceName: rows[0].sourceName,
    trackedBytes: members.reduce((sum, item) => sum + bytesOf(item), 0),
  };
}

const isOfSeries = ({ item }: DownloadsPageRow): boolean =>
  item.contentType === 'episode' && isSeriesId(item.seriesXtreamId);

function toSingleEntity({ item, episodeLabel, sourceName }: DownloadsPageRow): SingleEntity {
  const kind = item.contentType === 'vod' ? 'movie' : item.contentType;
  return {
    kind,
    key: `${kind}:${item.id}`,
    item,
    episodeLabel,
    sourceName,
    newestTimestamp: timeOf(item.createdAt),
    trackedBytes: bytesOf(item),
  };
}
