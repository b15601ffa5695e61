import {
  type EpisodeEntry,
  episodeEntry,
  type EpisodePositions,
  type EpisodesBySeason,
  flattenSeriesEpisodes,
} from './series-episodes';

export type UpNextEpisode = EpisodeEntry;

/** With the one that plays. */
const UP_NEXT_LIMIT = 12;

/** The playing episode and those behind it, also of the next seasons. Empty when the series does not have it. */
export function buildUpNextEpisodes({
  episodesBySeason,
  currentEpisodeId,
  playbackPositions,
  limit = UP_NEXT_LIMIT,
}: {
  episodesBySeason: EpisodesBySeason | null | undefined;
  currentEpisodeId: number | null | undefined;
  playbackPositions: EpisodePositions | null | undefined;
  limit?: number;
}): UpNextEpisode[] {
  const episodes = flattenSeriesEpisodes(episodesBySeason ?? {});
  const playing = episodes.findIndex(({ episode }) => Number(episode.id) === currentEpisodeId);
  if (playing < 0) return [];
  return episodes
    .slice(playing, playing + limit)
    .map((episode, index) => episodeEntry(episode, playbackPositions, index === 0));
}
