/*
 * Builds two maps from season number to picture or text, out of the provider's seasons and what
 * the metadata service knows. Both go through `fillSeasons`, where the first usable text of a
 * season wins. For pictures the service comes first, for descriptions the provider does.
 */
import type { XtreamSeriesInfo } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { textUnlessUrl } from '~common/text/plain-text';
import type { SeasonTexts } from '~/portal/series/shown-series';

/** Pictures that show the season: many servers repeat that of the series. */
export function buildSeasonPosterMap({
  info,
  seasons,
  tmdb_season_posters: known = {},
}: XtreamSeriesInfo): SeasonTexts {
  const seriesCover = addressOf(info?.cover);
  // The big cover is tried before the small one, and one equal to the series cover is passed over.
  // A season with neither gets no entry.
  return fillSeasons(known, addressOf, seasons, ({ cover_big, cover }) =>
    [cover_big, cover].map(addressOf).find((url) => url && url !== seriesCover),
  );
}

/** The provider's texts go first. */
export function buildSeasonDescriptionMap({
  seasons,
  tmdb_season_overviews: known = {},
}: XtreamSeriesInfo): SeasonTexts {
  const own = fillSeasons({}, textUnlessUrl, seasons, ({ overview }) => textUnlessUrl(overview));
  // The later spread wins, so the service's text remains only where the provider has no usable
  // one.
  return { ...known, ...own };
}

type Season = NonNullable<XtreamSeriesInfo['seasons']>[number];

function fillSeasons(
  known: SeasonTexts,
  read: (text: unknown) => string | undefined,
  seasons: XtreamSeriesInfo['seasons'],
  textOf: (season: Season) => string | undefined,
): SeasonTexts {
  const texts = new Map<string, string>();
  const add = (key: string, text: string | undefined): void => {
    // Drops seasons without a number and empty texts, and keeps the first text of a season.
    if (key !== '' && text && !texts.has(key)) texts.set(key, text);
  };
  for (const [key, text] of Object.entries(known)) add(key, read(text));
  // The number becomes trimmed text, so 2 and '2' are the same season.
  for (const season of seasons ?? []) add(toTrimmedString(season.season_number), textOf(season));
  return Object.fromEntries(texts);
}

function addressOf(value: unknown): string | undefined {
  const text = toTrimmedString(value);
  return /^https?:\/\//i.test(text) ? text : undefined;
}
