/*
 * Shapes the raw episodes of a series into the seasons and rows of the drawer. Seasons are put in
 * order first, and each gets its load state and poster by its key. Each episode is then numbered,
 * turned into the entry that lists of a player share, and given the details that the drawer adds.
 * Nothing is kept between calls, and a missing series gives an empty list.
 */
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { describeDuration } from '~/core/text/duration';
import { isPositionWatched } from '~/library/positions/position-progress';
import {
  type EpisodeEntry,
  episodeEntry,
  type EpisodePositions,
  type EpisodesBySeason,
  numberEpisode,
  orderSeasonKeys,
} from './series-episodes';

/** `unloaded` also after a failure. */
export type SeasonLoadState = 'loading' | 'unloaded' | 'loaded';

export interface EpisodePanelSeason {
  key: string;
  /**
   * A season for which no state is given counts as loaded.
   */
  loadState: SeasonLoadState;
  posterUrl?: string;
  episodes: EpisodePanelEpisode[];
}

export interface EpisodePanelEpisode extends EpisodeEntry {
  seasonKey: string;
  episodeNumber: number;
  /** May be empty. */
  overview: string;
  /** May be empty. */
  durationLabel: string;
  /**
   * Judged from the stored position itself, not from progressPercent.
   */
  watched: boolean;
}

export interface EpisodePanelContent {
  episodesBySeason: EpisodesBySeason | null | undefined;
  currentEpisodeId: number | null | undefined;
  playbackPositions: EpisodePositions | null | undefined;
  /** Of series whose seasons are loaded one by one. */
  seasonLoadStates?: Readonly<Record<string, SeasonLoadState>> | null;
  seasonPosters?: Readonly<Record<string, string>> | null;
}

/** The seasons of a series with their episodes, as the drawer of a fullscreen player lists them. */
export function buildEpisodePanelSeasons({
  episodesBySeason,
  currentEpisodeId,
  playbackPositions,
  seasonLoadStates,
  seasonPosters,
}: EpisodePanelContent): EpisodePanelSeason[] {
  const series = episodesBySeason ?? {};
  return orderSeasonKeys(Object.keys(series)).map((key) => {
    // Spreading '' or undefined adds nothing, so a season without a poster has no posterUrl field
    // at all.
    const posterUrl = seasonPosters?.[key];
    return {
      key,
      loadState: seasonLoadStates?.[key] ?? 'loaded',
      ...(posterUrl && { posterUrl }),
      episodes: series[key].map((episode, index) =>
        buildEpisodePanelEpisode(episode, key, index, currentEpisodeId, playbackPositions),
      ),
    };
  });
}

function buildEpisodePanelEpisode(
  episode: XtreamEpisode,
  seasonKey: string,
  index: number,
  playingId: number | null | undefined,
  positions: EpisodePositions | null | undefined,
): EpisodePanelEpisode {
  // No fallback is handed over, so a missing number comes from the key or the index: the first
  // episode under '2' becomes season 2, episode 1.
  const place = numberEpisode(episode, seasonKey, index);
  // The id is a number here, so a playing id of null or undefined marks no row.
  const entry = episodeEntry(place, positions, Number(episode.id) === playingId);
  const { plot, duration, duration_secs } = episode.info ?? {};
  return {
    ...entry,
    title: entry.title.trim(),
    seasonKey,
    episodeNumber: place.episodeNumber,
    overview: plot?.trim() ?? '',
    durationLabel: describeDuration(duration, duration_secs),
    watched: isPositionWatched(positions?.get(entry.id)),
  };
}
