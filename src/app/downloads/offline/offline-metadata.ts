/*
 * Decides whether a stored snapshot needs renewal and builds the one that replaces it.
 * OfflineMetadataService calls needsMetadataRefresh before it asks for details, then passes the
 * answer to refreshedSnapshot and stores the result. New details overlay the merged snapshot of
 * the title, while title and episode data stay those of the download.
 */
import type { DownloadItem, DownloadMetadataSnapshot, MetadataPerson } from '~common/downloads/download';
import type { TitleMetadata } from '~common/title-metadata';
import { seriesTitleFromEpisodeTitle } from '~/library/downloads/episode-title';
import {
  buildMovieMetadataSnapshot,
  buildSeriesMetadataSnapshot,
  readSnapshot,
} from '~/library/downloads/metadata-snapshot';
import { mergeTmdbPortalDetails } from '~/library/metadata/merge-title-details';
import type { TmdbTitleDetails } from '~/library/metadata/tmdb-records';
import type { PortalTitleInfo } from '~/library/metadata/vod-details';
import { timeOf } from '../listing/download-order';
import type { OfflineDetail } from './offline-detail';

/**
 * Thirty days, not a calendar month.
 */
const MONTH_MS = 30 * 86_400_000;

/** Whether what is kept of a title is missing, in another language, incomplete or old. */
export function needsMetadataRefresh(
  snapshot: DownloadMetadataSnapshot | undefined,
  language: string,
  now: number,
): boolean {
  if (!snapshot || snapshot.language !== language || !snapshot.plot) return true;
  const age = now - timeOf(snapshot.enrichedAt);
  // One picture of either sort is enough. A negative age means a time in the future; without that
  // test such a snapshot would count as fresh until the clock had caught up.
  return !(snapshot.posterUrl || snapshot.backdropUrl) || age < 0 || age > MONTH_MS;
}

/** What was kept, with what the metadata service knows better. It is to be stored with the opened download. */
export function refreshedSnapshot(
  { kind, download, snapshot }: OfflineDetail,
  details: TmdbTitleDetails,
  language: string,
): DownloadMetadataSnapshot {
  // Merged into an empty object, so that `info` holds nothing of the kept snapshot and can be laid
  // over it below.
  const info = mergeTmdbPortalDetails<PortalTitleInfo>({}, details, kind === 'movie' ? 'movie' : 'tv');
  const known = {
    plot: info.description,
    releaseDate: info.releasedate,
    posterUrl: info.movie_image,
    backdropUrl: info.tmdb_backdrop,
    status: info.tmdb_status,
    genres: info.tmdb_genres?.map(({ name }) => name),
    rating: info.rating_imdb && Number(info.rating_imdb),
    durationMinutes: details.runtime,
    cast: toPeople(info.tmdb_cast),
    creators: toPeople(info.tmdb_directors),
    tmdbId: details.id,
  };
  // Order matters: new values overwrite kept ones, but undefined, empty text and 0 are filtered
  // out first and so erase nothing. Title and language come last and win over both. The old time
  // is cleared, since carrying it over would leave an aged snapshot due for renewal.
  const input = {
    ...snapshot,
    ...Object.fromEntries(Object.entries(known).filter(([, value]) => value)),
    title: offlineTitle({ download, snapshot }),
    language,
    enrichedAt: undefined,
  };
  if (kind === 'movie') return buildMovieMetadataSnapshot(input);
  // Read from the download, because the merged snapshot may carry the episode of a newer one.
  const episode = episodeOf(download);
  return episode
    ? buildSeriesMetadataSnapshot({ ...input, episode })
    : { ...buildMovieMetadataSnapshot(input), mediaKind: 'series' };
}

export function offlineTitle({ download, snapshot }: Pick<OfflineDetail, 'download' | 'snapshot'>): string {
  // The search in OfflineMetadataService uses this title too, so the query and the stored snapshot
  // agree.
  return snapshot?.title || seriesTitleFromEpisodeTitle(download) || download.title;
}

/** The series shares what is known with all its episodes, but not this. */
function episodeOf({ metadataSnapshot, title, seasonNumber, episodeNumber }: DownloadItem) {
  const own = readSnapshot(metadataSnapshot, 'series')?.episode;
  // Compared with undefined, so season 0 or episode 0 still counts as known.
  if (own || seasonNumber === undefined || episodeNumber === undefined) return own;
  // "Kestrel Row - S01E02 - Part 2" gives "Part 2"; a title of another form leaves it undefined,
  // with the numbers kept.
  return { title: / - S\d+E\d+ - (.+)$/.exec(title)?.[1], seasonNumber, episodeNumber };
}

function toPeople(credits: TitleMetadata['tmdb_cast']): MetadataPerson[] | undefined {
  return credits?.map(({ name, character, profileUrl, tmdbPersonId }) => ({
    name,
    role: character,
    profileUrl: profileUrl ?? undefined,
    tmdbPersonId,
  }));
}
