import { toIntlLocale } from '~/core/locale/locale-codes';
import { normalizeLanguageTag } from '../../movie-copies/vod-info-metadata';

export interface OfferedSubtitles {
  /** As the stream names it; may be empty or nonsense. */
  language?: string;
  /** By the stream itself, for all who want some. */
  isMarked?: boolean;
}

/** For a user who wants subtitles: the marked ones, else the first in the language of the program, else the first. */
export function subtitlesFor<Subtitles extends OfferedSubtitles>(
  language: string,
  offered: readonly Subtitles[],
): Subtitles | undefined {
  const wanted = normalizeLanguageTag(toIntlLocale(language));
  return (
    offered.find(({ isMarked }) => isMarked) ??
    offered.find((subtitles) => normalizeLanguageTag(subtitles.language) === wanted) ??
    offered[0]
  );
}
