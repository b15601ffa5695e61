/*
 * Picks the one episode that the main button of a series offers and describes the button for it.
 * The seasons are flattened into candidates with their positions, sorted with the specials last,
 * and filtered for those not watched. The newest of these with a position wins; without one the
 * first unwatched is taken, and if there is none, the last episode stands for a completed series.
 * At the end toAction turns the choice into label, icon and episode code.
 */
import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { nameOrder } from '~/core/locale/formats';
import { isPositionInProgress, isPositionWatched } from './position-progress';

export type SeriesQuickStartKind = 'play-first' | 'play-recent' | 'resume' | 'play-next' | 'completed';

export interface SeriesQuickStartAction {
  kind: SeriesQuickStartKind;
  labelKey: string;
  /**
   * Set for 'play-recent' only.
   */
  labelParams?: Record<string, unknown>;
  icon: string;
  episode: XtreamEpisode;
  position: PlaybackPosition | null;
  disabled: boolean;
  /** Such as "S01E02 · Pilot". */
  episodeLabel: string;
}

interface Candidate {
  season: string;
  episode: XtreamEpisode;
  position: PlaybackPosition | null;
}

const LABEL_KEYS: Record<SeriesQuickStartKind, string> = {
  resume: 'XTREAM.RESUME_EPISODE',
  'play-recent': 'XTREAM.PLAY_EPISODE',
  'play-next': 'XTREAM.PLAY_NEXT_EPISODE',
  'play-first': 'XTREAM.PLAY_FIRST_EPISODE',
  completed: 'XTREAM.SERIES_WATCHED',
};

/** Nobody begins a series with its specials, which providers file under 0. */
export const isSpecials = (seasonKey: string): boolean => /^0+$/.test(seasonKey);

/** Such as "S01E02", and "S00E01" of the specials. What is no number counts as 1. */
export function formatEpisodeCode(season: unknown, episode: unknown): string {
  const digits = (value: unknown): string => {
    const text = toTrimmedString(value);
    // Pads short numbers but never cuts long ones: 2 becomes 02, and 103 stays 103.
    return (/^\d+$/.test(text) ? text : '1').padStart(2, '0');
  };
  return `S${digits(season)}E${digits(episode)}`;
}

/**
 * The episode that the main button of a series plays: the one seen last when it was left before its end, else the first
 * that was not watched. Positions are found by the episode's id.
 */
export function resolveSeriesQuickStart({
  seasons,
  playbackPositions,
}: {
  seasons: Record<string, XtreamEpisode[]>;
  playbackPositions: ReadonlyMap<number, PlaybackPosition>;
}): SeriesQuickStartAction | null {
  const byText = nameOrder();
  const candidates = Object.entries(seasons)
    .flatMap(([season, episodes]) =>
      episodes.map((episode): Candidate => {
        // The map has numeric keys, so an id of '21' is looked up as 21. Without an entry the
        // position is null, which counts as not watched.
        return { season, episode, position: playbackPositions.get(Number(episode.id)) ?? null };
      }),
    )
    .sort(
      (a, b) =>
        Number(isSpecials(a.season)) - Number(isSpecials(b.season)) ||
        byText(a.season, b.season) ||
        byText(String(a.episode.episode_num), String(b.episode.episode_num)) ||
        byText(toTrimmedString(a.episode.title), toTrimmedString(b.episode.title)),
    );
  // Specials sort last, so in a series that has them this is one of them.
  const last = candidates.at(-1);
  if (!last) return null;

  const unwatched = candidates.filter(({ position }) => !isPositionWatched(position));
  // A watched episode is already out, even if it was seen later than the one found here.
  const recent = newest(unwatched.filter(({ position }) => position !== null));
  if (recent) return toAction(isPositionInProgress(recent.position) ? 'resume' : 'play-recent', recent);
  if (unwatched.length === 0) return toAction('completed', last);
  // None of the unwatched has a position by now. With 1 of 3 watched, 2 is less than 3 and gives
  // 'play-next'; that episode may also lie before the watched one.
  return toAction(unwatched.length < candidates.length ? 'play-next' : 'play-first', unwatched[0]);
}

/** The first of those seen last. */
function newest(candidates: Candidate[]): Candidate | undefined {
  // ISO times of one format compare correctly as text, and the empty text makes a missing time
  // older than the rest. At equal times the earlier candidate stays.
  const time = ({ position }: Candidate): string => position?.updatedAt ?? '';
  return candidates.reduce<Candidate | undefined>(
    (found, candidate) => (found && time(found) >= time(candidate) ? found : candidate),
    undefined,
  );
}

function toAction(
  kind: SeriesQuickStartKind,
  { season, episode, position }: Candidate,
): SeriesQuickStartAction {
  // A season of 0, or one that is missing or no number, gives way to the key that the episode was
  // listed under; with key '0' the code begins with S00.
  const code = formatEpisodeCode(Number(episode.season) || season, episode.episode_num);
  const title = toTrimmedString(episode.title);
  return {
    kind,
    labelKey: LABEL_KEYS[kind],
    ...(kind === 'play-recent' && { labelParams: { episode: episode.episode_num } }),
    icon: kind === 'completed' ? 'check_circle' : 'play_arrow',
    episode,
    position,
    disabled: kind === 'completed',
    episodeLabel: title ? `${code} · ${title}` : code,
  };
}
