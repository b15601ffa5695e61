import type { PlaybackPosition } from '~common/players/player-records';
import { isPositionInProgress } from '~/library/positions/position-progress';

/** The answer of the dialog about an episode when the user wants to play it. */
export const EPISODE_DIALOG_PLAY = 'play';

export interface SeasonChoiceInput<Episode> {
  /** As the tabs show them. */
  keys: readonly string[];
  playingSeasonKey?: string | null;
  seasons: Readonly<Record<string, readonly Episode[] | null | undefined>>;
  positionOf: (episode: Episode) => PlaybackPosition | null | undefined;
  /** Whether the episodes of some seasons are not known yet. */
  hasUnloadedSeasons: boolean;
  /** That of the episode seen last, whose season may not be loaded. */
  lastSeasonNumber?: number | null;
  episodeCounts: ReadonlyMap<string, number>;
  watchedCounts: ReadonlyMap<string, number>;
}

/**
 * The season that a series opens with: the one that plays, the one left in the middle of an episode last, or the first
 * with something unwatched.
 */
export function resolveAutoSeasonKey<Episode>(input: SeasonChoiceInput<Episode>): string | undefined {
  const { keys, playingSeasonKey, hasUnloadedSeasons, episodeCounts, watchedCounts } = input;
  if (keys.length === 0) return undefined;
  const begun = playingSeasonKey || seasonLeftLast(input);
  if (begun) return begun;
  if (hasUnloadedSeasons) return keys.find((key) => Number(key) === input.lastSeasonNumber) ?? keys[0];

  const filled = keys.filter((key) => (episodeCounts.get(key) ?? 0) > 0);
  const isUnwatched = (key: string): boolean => (watchedCounts.get(key) ?? 0) < (episodeCounts.get(key) ?? 0);
  return filled.find(isUnwatched) ?? filled.at(-1) ?? keys[0];
}

/** Of equal times the later season wins; positions without a time are the oldest. */
function seasonLeftLast<Episode>({ seasons, positionOf }: SeasonChoiceInput<Episode>): string | undefined {
  let latest = '';
  let season: string | undefined;
  for (const [key, episodes] of Object.entries(seasons)) {
    for (const episode of episodes ?? []) {
      const position = positionOf(episode);
      const time = position?.updatedAt ?? '';
      if (!isPositionInProgress(position) || time < latest) continue;
      latest = time;
      season = key;
    }
  }
  return season;
}
