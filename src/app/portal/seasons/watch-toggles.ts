import type { PlaybackPosition } from '~common/players/player-records';
import { readSeconds } from '~common/portals/fields';
import type { XtreamEpisode } from '~common/portals/xtream-answers';

// An episode counts as watched when its position lies at its end. So marking one saves that position, and unmarking
// clears it. The page that shows the series carries the requests out.

export interface EpisodeWatchToggle {
  contentXtreamId: number;
  /** What to save; null clears the stored position. */
  nextPosition: PlaybackPosition | null;
}

export interface SeriesWatchToggle {
  markWatched: boolean;
  /** Empty when only seasons that are not loaded yet are left to mark. */
  requests: EpisodeWatchToggle[];
}

export interface SeasonWatchToggle extends SeriesWatchToggle {
  seasonKey: string;
}

export type SeriesEpisodes = Readonly<Record<string, readonly XtreamEpisode[] | null | undefined>>;

interface WatchTogglesInput {
  seriesId: number;
  playlistId: string;
  isEpisodeWatched: (episode: XtreamEpisode) => boolean;
  /** Episodes that play or are about to: marking leaves them alone, and unmarking clears them too. */
  excludedEpisodeIds?: ReadonlySet<number>;
}

/** What to say after a season or a whole series was marked. Texts with `PARTIAL` take `count` and `failed`; `marked` is for `countKey`. */
export const SERIES_WATCH_MESSAGE_KEYS = {
  season: {
    marked: 'XTREAM.SEASON_MARKED_WATCHED_',
    unmarked: 'XTREAM.SEASON_MARKED_UNWATCHED',
    partialMarked: 'XTREAM.SEASON_MARKED_WATCHED_PARTIAL',
    partialUnmarked: 'XTREAM.SEASON_MARKED_UNWATCHED_PARTIAL',
    failed: 'XTREAM.SEASON_WATCH_UPDATE_FAILED',
  },
  series: {
    marked: 'XTREAM.SEASON_MARKED_WATCHED_',
    unmarked: 'XTREAM.SERIES_MARKED_UNWATCHED',
    partialMarked: 'XTREAM.SEASON_MARKED_WATCHED_PARTIAL',
    partialUnmarked: 'XTREAM.SEASON_MARKED_UNWATCHED_PARTIAL',
    failed: 'XTREAM.SERIES_WATCH_UPDATE_FAILED',
  },
} as const;

export function selectWatchEligibleEpisodes(
  episodes: readonly XtreamEpisode[],
  isEpisodeWatched: (episode: XtreamEpisode) => boolean,
  excludedEpisodeIds?: ReadonlySet<number>,
): XtreamEpisode[] {
  return episodes.filter(
    (episode) => !isEpisodeWatched(episode) && !excludedEpisodeIds?.has(Number(episode.id)),
  );
}

/** The position at the end of an episode. Without a known duration it is 1 s of 1 s, which counts as watched too. */
export function buildWatchedEpisodePosition({
  episode,
  seriesId,
  playlistId,
  fallbackSeasonKey,
}: {
  episode: XtreamEpisode;
  seriesId: number;
  playlistId: string;
  fallbackSeasonKey?: string;
}): PlaybackPosition {
  const { duration_secs, duration } = episode.info ?? {};
  const end = Number(duration_secs) || readSeconds(duration) || 1;
  const seasonNumber = Number(episode.season) || Number(fallbackSeasonKey || 1);
  return {
    playlistId,
    contentXtreamId: Number(episode.id),
    contentType: 'episode',
    seriesXtreamId: seriesId,
    // Seasons may have names.
    seasonNumber: Number.isNaN(seasonNumber) ? 1 : seasonNumber,
    episodeNumber: Number(episode.episode_num) || 1,
    positionSeconds: end,
    durationSeconds: end,
    updatedAt: new Date().toISOString(),
  };
}

/** Marks what is unwatched of a season; a season watched to its end is unmarked as a whole. Null without anything to do. */
export function buildSeasonWatchToggle({
  episodes,
  seasonKey,
  ...input
}: WatchTogglesInput & { episodes: readonly XtreamEpisode[]; seasonKey: string }): SeasonWatchToggle | null {
  const toggle = buildSeriesWatchToggle({ seasons: { [seasonKey]: episodes }, ...input });
  return toggle && { seasonKey, ...toggle };
}

/** As for a season. With `markWatched` it marks or unmarks, whatever was watched. */
export function buildSeriesWatchToggle({
  seasons,
  markWatched,
  ...input
}: WatchTogglesInput & { seasons: SeriesEpisodes; markWatched?: boolean }): SeriesWatchToggle | null {
  const isMarking =
    markWatched ??
    Object.values(seasons).some((episodes) => episodes?.some((one) => !input.isEpisodeWatched(one)));
  const requests = Object.entries(seasons).flatMap(([fallbackSeasonKey, episodes]) => {
    if (!isMarking) return (episodes ?? []).map((episode) => toRequest(episode, null));
    return selectWatchEligibleEpisodes(episodes ?? [], input.isEpisodeWatched, input.excludedEpisodeIds).map(
      (episode) => toRequest(episode, buildWatchedEpisodePosition({ ...input, episode, fallbackSeasonKey })),
    );
  });
  return requests.length > 0 ? { markWatched: isMarking, requests } : null;
}

function toRequest(episode: XtreamEpisode, nextPosition: PlaybackPosition | null): EpisodeWatchToggle {
  return { contentXtreamId: Number(episode.id), nextPosition };
}
