import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import type { Translator } from '~/core/locale/translator';
import { describeDuration } from '~/core/text/duration';
import { isGenericEpisodeTitle } from '~/library/metadata/merge-episodes';
import {
  isPositionInProgress,
  isPositionWatched,
  positionProgressPercent,
} from '~/library/positions/position-progress';
import { formatEpisodeCode } from '~/library/positions/series-quick-start';
import { formatPlaybackTime } from '~/player/controls/player-labels';

/** What happens to an episode right now: it is being opened, or plays in the page or another window. */
export type EpisodePlayState = 'idle' | 'launching' | 'playing';

/** An episode as cards and rows show it. Texts are empty where the provider gives none. */
export interface ShownEpisode {
  episode: XtreamEpisode;
  id: number;
  number: string;
  /** Such as "S01E03" where the provider gives none. */
  title: string;
  /** The title with the number before it, unless it only counts. */
  numberedTitle: string;
  picture: string | null;
  plot: string;
  duration: string;
  playState: EpisodePlayState;
  isWatched: boolean;
  isBegun: boolean;
  /** In percent. */
  progress: number;
  /** Such as "23:10 left". */
  timeText: string;
}

export function showEpisode(
  episode: XtreamEpisode,
  seasonKey: string,
  position: PlaybackPosition | undefined,
  playState: EpisodePlayState,
  translate: Translator,
): ShownEpisode {
  const number = toTrimmedString(episode.episode_num);
  const given = toTrimmedString(episode.title);
  // Providers count in English.
  const isGeneric = isGenericEpisodeTitle(given);
  const title = given && number && isGeneric ? translate('PORTALS.EPISODE_NUMBER', { number }) : given;
  const code = formatEpisodeCode(episode.season || seasonKey, number);
  const { movie_image, plot, duration, duration_secs } = episode.info ?? {};
  return {
    episode,
    playState,
    id: Number(episode.id),
    number,
    title: title || code,
    numberedTitle: title && number && !isGeneric ? `${number}. ${title}` : title || code,
    picture: firstText(movie_image) || null,
    plot: firstText(plot),
    duration: describeDuration(duration, duration_secs),
    isWatched: isPositionWatched(position),
    isBegun: isPositionInProgress(position),
    progress: positionProgressPercent(position),
    timeText: formatEpisodePositionText(position, translate),
  };
}

/** The time left of a begun episode, or the time reached where its length is not known. Empty for all others. */
export function formatEpisodePositionText(
  position: PlaybackPosition | null | undefined,
  translate: Translator,
): string {
  if (!position?.positionSeconds || isPositionWatched(position)) return '';
  const { positionSeconds, durationSeconds = 0 } = position;
  if (!(durationSeconds > 0)) return clockText(positionSeconds);
  const left = durationSeconds - positionSeconds;
  return left > 0 ? translate('PORTALS.TIME_LEFT', { time: clockText(left) }) : '';
}

const clockText = (seconds: number): string => formatPlaybackTime(seconds).replace(/^\d:/, '0$&');

/** Whether the pictures of a season tell its episodes apart: some providers give all the same. */
export function haveOwnPictures(episodes: readonly ShownEpisode[]): boolean {
  const pictures = new Set(episodes.map(({ picture }) => picture).filter((picture) => picture !== null));
  return pictures.size > 1 || (pictures.size === 1 && episodes.length === 1);
}
