import type { PlaybackPosition } from '~common/players/player-records';
import type { StalkerEpisode } from '../items/stalker-records';

/** Positions from the time when episodes were known by season and number alone, by the episode's present id. */
export function findLegacyPositions(
  positions: ReadonlyMap<number, PlaybackPosition>,
  episodes: readonly StalkerEpisode[],
): Map<number, PlaybackPosition> {
  const found = new Map<number, PlaybackPosition>();
  for (const episode of episodes) {
    const position = positions.get(episode.legacyTrackingId ?? NaN);
    if (position && isOfEpisode(position, episode)) found.set(Number(episode.id), position);
  }
  return found;
}

/** Other series have had the same ids. */
function isOfEpisode({ seasonNumber, episodeNumber }: PlaybackPosition, episode: StalkerEpisode): boolean {
  const seasons = [undefined, null, episode.season, episode.providerSeasonNumber];
  return seasons.includes(seasonNumber) && [undefined, null, episode.episode_num].includes(episodeNumber);
}
