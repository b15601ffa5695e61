import type { XtreamEpisode } from '~common/portals/xtream-answers';
import {
  formatEpisodeCode,
  isSpecials,
  type SeriesQuickStartAction,
} from '~/library/positions/series-quick-start';
import type { SeasonLoadState } from '~/player/episodes/episode-panel-seasons';
import { orderSeasonKeys } from '~/player/episodes/series-episodes';

/** What the main button of a series plays. */
export interface SeriesStart extends Pick<
  SeriesQuickStartAction,
  'labelKey' | 'labelParams' | 'icon' | 'disabled' | 'episodeLabel'
> {
  /** Null when its season has to be loaded first. */
  episode: XtreamEpisode | null;
  seasonKey?: string;
}

/**
 * Corrects `known`, which is made of the loaded episodes, where the next one is in a season that is not loaded. Who
 * has watched the loaded ones to their end goes on behind them; who has begun nothing begins with the first season.
 */
export function quickStartAcrossSeasons(
  known: SeriesQuickStartAction | null,
  seasons: Readonly<Record<string, readonly XtreamEpisode[]>>,
  states: Readonly<Record<string, SeasonLoadState>>,
): SeriesStart | null {
  const ordered = orderSeasonKeys(Object.keys(seasons));
  const keys = [...ordered.filter((key) => !isSpecials(key)), ...ordered.filter(isSpecials)];
  const missing = keys.filter((key) => (states[key] ?? 'loaded') !== 'loaded');
  const place = keys.findIndex((key) => seasons[key].some((episode) => episode === known?.episode));
  const isBehind = (key: string): boolean => keys.indexOf(key) > place;
  const isCompleted = known?.kind === 'completed';
  if (known && !isCompleted && known.kind !== 'play-first') return known;
  const next = isCompleted
    ? (missing.find(isBehind) ?? missing.at(0))
    : missing.find((key) => !known || !isBehind(key));
  if (next === undefined) return known;
  return {
    labelKey: isCompleted ? 'XTREAM.PLAY_NEXT_EPISODE' : 'XTREAM.PLAY_FIRST_EPISODE',
    icon: 'play_arrow',
    disabled: states[next] === 'loading',
    episodeLabel: formatEpisodeCode(Number.isInteger(Number(next)) ? next : keys.indexOf(next) + 1, 1),
    episode: null,
    seasonKey: next,
  };
}
