import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { positionProgressPercent } from '~/library/positions/position-progress';

/** In the order of the provider; the keys are season numbers, or names such as "Specials". */
export type EpisodesBySeason = Readonly<Record<string, readonly XtreamEpisode[]>>;

/** By the episode's id. */
export type EpisodePositions = ReadonlyMap<number, PlaybackPosition>;

export interface NumberedEpisode {
  episode: XtreamEpisode;
  seasonNumber: number;
  episodeNumber: number;
}

/** An episode as any list of a player shows it. */
export interface EpisodeEntry {
  id: number;
  /** Such as S01E02. */
  label: string;
  /** May be empty. */
  title: string;
  thumbnailUrl: string | null;
  /** From 1 to 100; null when it was not begun. */
  progressPercent: number | null;
  isPlaying: boolean;
  episode: XtreamEpisode;
}

/** Numbers first, from the lowest; names behind them as they come. */
export function orderSeasonKeys(keys: readonly string[]): string[] {
  const isNumber = (key: string): boolean => Number.isFinite(Number(key));
  const numbers = keys.filter(isNumber).sort((one, other) => Number(one) - Number(other));
  return [...numbers, ...keys.filter((key) => !isNumber(key))];
}

/** All episodes in the order in which they are watched. */
export function flattenSeriesEpisodes(episodesBySeason: EpisodesBySeason): NumberedEpisode[] {
  return orderSeasonKeys(Object.keys(episodesBySeason)).flatMap((key) =>
    episodesBySeason[key].map((episode, index) => numberEpisode(episode, key, index)),
  );
}

/** Providers leave numbers out, or write 0. Then its place tells, unless somebody knows better. */
export function numberEpisode(
  episode: XtreamEpisode,
  seasonKey: string,
  index: number,
  fallback: { season?: number | null; episode?: number | null } = {},
): NumberedEpisode {
  return {
    episode,
    seasonNumber: Number(episode.season) || Number(seasonKey) || fallback.season || 0,
    episodeNumber: Number(episode.episode_num) || fallback.episode || index + 1,
  };
}

/** Such as S01E03. An unknown number is 00. */
export function formatEpisodeLabel(seasonNumber: number, episodeNumber: number): string {
  const digits = (number: number): string =>
    String(Number.isFinite(number) && number > 0 ? number : 0).padStart(2, '0');
  return `S${digits(seasonNumber)}E${digits(episodeNumber)}`;
}

export function episodeEntry(
  { episode, seasonNumber, episodeNumber }: NumberedEpisode,
  positions: EpisodePositions | null | undefined,
  isPlaying: boolean,
): EpisodeEntry {
  const id = Number(episode.id);
  const picture = episode.info?.movie_image;
  return {
    id,
    label: formatEpisodeLabel(seasonNumber, episodeNumber),
    title: toTrimmedString(episode.title),
    thumbnailUrl: picture && /^https?:/i.test(picture) ? picture : null,
    progressPercent: positionProgressPercent(positions?.get(id)) || null,
    isPlaying,
    episode,
  };
}
