import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { isPositionWatched } from '~/library/positions/position-progress';
import {
  episodeDetails,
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
  loadState: SeasonLoadState;
  posterUrl?: string;
  episodes: EpisodePanelEpisode[];
}

export interface EpisodePanelEpisode extends EpisodeEntry {
  seasonKey: string;
  episodeNumber: number;
  /** May be empty. */
  overview: string;
  durationLabel: string | null;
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

export function buildEpisodePanelEpisode(
  episode: XtreamEpisode,
  seasonKey: string,
  index: number,
  playingId: number | null | undefined,
  positions: EpisodePositions | null | undefined,
): EpisodePanelEpisode {
  const place = numberEpisode(episode, seasonKey, index);
  const entry = episodeEntry(place, positions, Number(episode.id) === playingId);
  const { plot, duration, duration_secs } = episodeDetails(episode);
  return {
    ...entry,
    title: entry.title.trim(),
    seasonKey,
    episodeNumber: place.episodeNumber,
    overview: plot?.trim() ?? '',
    durationLabel: formatEpisodeDuration(duration_secs, duration),
    watched: isPositionWatched(positions?.get(entry.id)),
  };
}

/** In minutes, of the seconds where they are known, else of a text such as `1h 5min` or `00:45:00`. */
export function formatEpisodeDuration(seconds: unknown, text: string | null | undefined): string | null {
  const known = typeof seconds === 'number' && seconds > 0 ? seconds : secondsOf(text ?? '');
  return known > 0 && known < Infinity ? `${Math.max(1, Math.round(known / 60))} min` : null;
}

function secondsOf(text: string): number {
  const words = /(?:(\d+)\s*h[a-z]*\s*)?(\d+)\s*min/.exec(text);
  if (words) return Number(words[1] ?? 0) * 3600 + Number(words[2]) * 60;
  const parts = text.split(':');
  if (parts.length !== 2 && parts.length !== 3) return 0;
  return parts.reduce((total, part) => total * 60 + Number(part), 0);
}
