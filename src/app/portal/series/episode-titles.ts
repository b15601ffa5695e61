import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { normalizeTitle } from '~common/text/title-forms';

/** What stands before an episode's own name: "Dark - S01E02 - " or "1x02." */
const NUMBERED = /^(.*?)[\s([.:_–—-]*\b(?:s\d{1,3}[\s._-]*e\d{1,4}|\d{1,3}x\d{1,4})\b[\s)\].:_–—-]*(.*)$/isu;

/** Series and number stand beside the title wherever it is shown, and many providers repeat both in it. */
export function withOwnTitles(episodes: readonly XtreamEpisode[], seriesTitle: unknown): XtreamEpisode[] {
  const series = normalizeTitle(toTrimmedString(seriesTitle)).base;
  return episodes.map((episode) => {
    const [, before, own] = NUMBERED.exec(toTrimmedString(episode.title)) ?? [];
    const isRepeated = before === '' || (before !== undefined && normalizeTitle(before).base === series);
    return isRepeated ? { ...episode, title: own } : episode;
  });
}
