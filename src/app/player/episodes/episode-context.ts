/*
 * Looks an episode up by its id among the seasons of a series and derives from its place what a
 * player shows and allows. The search yields one context, which the two builders turn into the
 * label and title, and into whether previous and next lead anywhere. Both builders pass null on,
 * so callers need no check in between when an episode isn't found.
 */
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import type { SeriesNavigationState } from '../controller/hosted-player';
import {
  type EpisodesBySeason,
  formatEpisodeLabel,
  numberEpisode,
  type NumberedEpisode,
} from './series-episodes';

/** Where an episode stands. Its neighbours are those of its season. */
export interface EpisodeContext extends NumberedEpisode {
  seasonKey: string;
  previous: XtreamEpisode | null;
  next: XtreamEpisode | null;
}

/** What a player says about the episode that it plays. */
export interface EpisodeMetadata {
  label: string;
  seasonNumber: number;
  episodeNumber: number;
  title: string;
}

export function findEpisodeContext({
  episodesBySeason,
  currentEpisodeId,
  fallbackSeasonNumber,
  fallbackEpisodeNumber,
}: {
  episodesBySeason: EpisodesBySeason | null | undefined;
  currentEpisodeId: number | null | undefined;
  fallbackSeasonNumber?: number | null;
  fallbackEpisodeNumber?: number | null;
}): EpisodeContext | null {
  for (const [seasonKey, episodes] of Object.entries(episodesBySeason ?? {})) {
    // Ids are compared as numbers. Nothing equals NaN, so an id that is null, undefined or NaN
    // finds no episode.
    const index = episodes.findIndex(({ id }) => Number(id) === currentEpisodeId);
    if (index < 0) continue;
    // These count only where the episode's own number is missing or 0, and for the season only
    // after its key has failed to give one.
    const fallback = { season: fallbackSeasonNumber, episode: fallbackEpisodeNumber };
    return {
      ...numberEpisode(episodes[index], seasonKey, index, fallback),
      seasonKey,
      previous: episodes[index - 1] ?? null,
      next: episodes[index + 1] ?? null,
    };
  }
  return null;
}

export function buildEpisodeMetadata(context: EpisodeContext | null): EpisodeMetadata | null {
  if (!context) return null;
  const { seasonNumber, episodeNumber, episode } = context;
  const label = formatEpisodeLabel(seasonNumber, episodeNumber);
  return { label, seasonNumber, episodeNumber, title: toTrimmedString(episode.title) };
}

export function buildSeriesNavigationState(
  context: EpisodeContext | null,
  autoplayEnabled = true,
): SeriesNavigationState | null {
  return (
    context && { canPrevious: context.previous !== null, canNext: context.next !== null, autoplayEnabled }
  );
}
