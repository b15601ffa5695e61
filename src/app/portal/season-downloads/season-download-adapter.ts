/*
 * Gives each episode with usable numbers an identity and a deferred step that makes its download
 * request. The identity is built at once from plain values, so that rows can be matched against
 * the list without asking the source for anything. The playback is asked for when prepare runs,
 * and the request repeats the same identity, so what was reserved is also what is submitted.
 */
import type { DownloadIdentity, EpisodeIdentityScope } from '~common/downloads/download';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { formatEpisodeDownloadTitle } from '~/library/downloads/episode-title';
import { buildSeriesMetadataSnapshot } from '~/library/downloads/metadata-snapshot';
import type { ShownTitle } from '../details/title-view.component';
import type { SeriesKey } from '../series/series-positions';
import { fileOf, snapshotOf, type TitleDownloadRequest } from './download-request';

/** An episode that can be downloaded. */
export interface EpisodeDownloadCandidate {
  identity: DownloadIdentity;
  /** Asks the source for the file. Rejects when it has none. */
  prepare(): Promise<TitleDownloadRequest>;
}

/** Makes the episodes of a series downloadable. */
export interface SeasonDownloadAdapter {
  /** Null for an episode whose numbers don't tell it apart. */
  createCandidate(episode: XtreamEpisode, seasonKey: string): EpisodeDownloadCandidate | null;
}

interface DownloadableSeries {
  key: SeriesKey;
  scope?: EpisodeIdentityScope;
  shown: () => ShownTitle;
  language: () => string;
  getPlayback(episode: XtreamEpisode): Promise<ResolvedPlayback | null>;
}

export function createSeasonDownloadAdapter(series: DownloadableSeries): SeasonDownloadAdapter {
  return {
    createCandidate(episode, seasonKey) {
      const numbers = episodeNumbers(episode, seasonKey);
      const { playlistId, seriesId } = series.key;
      // Negated on purpose: NaN fails every comparison, so it is refused along with zero and
      // negative ids, which a test for seriesId <= 0 would not do.
      if (!numbers || !playlistId || !(seriesId > 0)) return null;
      const { xtreamId, seasonNumber, episodeNumber } = numbers;
      // The scope is spread in only when the series has one, so other identities lack the key
      // altogether instead of holding an undefined one.
      const identity: DownloadIdentity = {
        playlistId,
        contentType: 'episode',
        xtreamId,
        seriesXtreamId: seriesId,
        seasonNumber,
        episodeNumber,
        ...(series.scope && { episodeIdentityScope: series.scope }),
      };
      return { identity, prepare: () => prepare(series, episode, identity, numbers) };
    },
  };
}

async function prepare(
  series: DownloadableSeries,
  episode: XtreamEpisode,
  identity: DownloadIdentity,
  { seasonNumber, episodeNumber }: EpisodeNumbers,
): Promise<TitleDownloadRequest> {
  const playback = await series.getPlayback(episode);
  if (!playback) throw new Error('Unable to prepare episode download');
  const { movie_image, plot } = episode.info ?? {};
  // Read after the wait for the playback, so the request carries the title and poster as they are
  // by then, not as they were at the click.
  const shown = series.shown();
  const title = toTrimmedString(episode.title);
  // An empty text has to become undefined here, since the poster falls back to that of the series
  // with ??, which would keep an empty string.
  const stillUrl = firstText(movie_image) || undefined;
  return {
    ...identity,
    ...fileOf(playback),
    title: formatEpisodeDownloadTitle(shown.title || 'Series', seasonNumber, episodeNumber, title),
    posterUrl: stillUrl ?? (shown.posterUrl || undefined),
    metadataSnapshot: buildSeriesMetadataSnapshot({
      ...snapshotOf(shown, series.language(), playback.place),
      episode: { title, plot: firstText(plot), stillUrl, seasonNumber, episodeNumber },
    }),
  };
}

interface EpisodeNumbers {
  xtreamId: number;
  seasonNumber: number;
  episodeNumber: number;
}

/** A missing season is that of the list; a missing number is 1. */
function episodeNumbers(episode: XtreamEpisode, seasonKey: string): EpisodeNumbers | null {
  const xtreamId = Number(episode.id);
  // The text '0' is truthy, so season 0 survives the fallback to 1. The key of the list steps in
  // for null and undefined only: a season of blank text becomes 1, whatever the key is.
  const seasonNumber = Number(toTrimmedString(episode.season ?? seasonKey) || 1);
  // Zero and text that is no number become 1 as well, while -2 is truthy, stays as it is and is
  // refused below.
  const episodeNumber = Number(episode.episode_num) || 1;
  const isValid =
    Number.isSafeInteger(xtreamId) &&
    xtreamId > 0 &&
    Number.isSafeInteger(seasonNumber) &&
    seasonNumber >= 0 &&
    Number.isSafeInteger(episodeNumber) &&
    episodeNumber > 0;
  return isValid ? { xtreamId, seasonNumber, episodeNumber } : null;
}
