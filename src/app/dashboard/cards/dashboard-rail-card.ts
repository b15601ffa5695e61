import type { PlaybackPosition } from '~common/players/player-records';
import type { ContentType } from '~common/portals/xtream-records';
import type { ItemLink } from '~/library/links/source-links';
import { isPositionWatched } from '~/library/positions/position-progress';

/** A text that is translated where it is shown. */
export interface CardText {
  key: string;
  params?: Record<string, string | number>;
}

/** What runs on a channel now, as far as its guide tells. */
export interface NowPlaying {
  nowPlayingTitle: string | null;
  /** As it is shown: "21:00 – 22:00". */
  nowPlayingTimeRange: string | null;
  /** In percent. */
  nowPlayingProgress: number | null;
  nowPlayingDescription?: string;
  nowPlayingCategory?: string;
}

/** An entry of a card's menu. */
export interface DashboardRailAction {
  icon: string;
  labelKey: string;
  destructive?: boolean;
  run: () => void;
}

/** Where a card leads, and what identifies it within its rail. */
export interface DashboardRailCard extends Partial<NowPlaying>, ItemLink {
  id: string;
  title: string;
  subtitle?: string;
  imageUrl?: string | null;
  /** Stands in for a missing picture. */
  icon: string;
  contentType?: ContentType;
  /** Where it is another one than that of its place. */
  shownType?: ContentType;

  queryParams?: Record<string, string>;

  /** In percent. */
  watchProgress?: number | null;
  episodeBadge?: CardText | null;
  remainingLabel?: CardText | null;
  actions?: readonly DashboardRailAction[];

  /** Whether the first answer about the programme is still awaited. */
  nowPlayingState?: 'pending' | null;
}

export interface DashboardRailFocusEvent {
  card: DashboardRailCard;
  focused: boolean;
}

type Position = PlaybackPosition | null | undefined;

/** In whole percent; null where nothing was watched or the length is not known. */
export function watchProgressPercent(position: Position): number | null {
  const duration = position?.durationSeconds ?? 0;
  if (!position || duration <= 0) return null;
  return Math.min(100, Math.max(0, Math.floor((position.positionSeconds / duration) * 100)));
}

/** Nothing for what was watched to its end: a series goes on with its next episode. */
export function remainingTimeLabel(position: Position): CardText | null {
  const duration = position?.durationSeconds ?? 0;
  if (!position || duration <= 0 || isPositionWatched(position)) return null;
  const seconds = Math.round(duration - position.positionSeconds);
  if (seconds < 60) return { key: 'WORKSPACE.DASHBOARD.REMAINING_SECONDS', params: { seconds } };
  const all = Math.round(seconds / 60);
  if (all < 60) return { key: 'WORKSPACE.DASHBOARD.REMAINING_MINUTES', params: { minutes: all } };
  const [hours, minutes] = [Math.floor(all / 60), all % 60];
  return minutes === 0
    ? { key: 'WORKSPACE.DASHBOARD.REMAINING_HOURS', params: { hours } }
    : { key: 'WORKSPACE.DASHBOARD.REMAINING_HOURS_MINUTES', params: { hours, minutes } };
}

/** The episode at which a series was left. */
export function seasonEpisodeBadge(position: Position): CardText | null {
  const { seasonNumber: season, episodeNumber: episode } = position ?? {};
  if (season == null || episode == null) return null;
  return { key: 'WORKSPACE.DASHBOARD.SEASON_EPISODE_BADGE', params: { season, episode } };
}
