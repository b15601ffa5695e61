import type { XtreamEpisode, XtreamEpisodeDetails } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { tmdbStillUrl } from './artwork';
import { type TmdbEpisode, tmdbRating, type TmdbSeason } from './tmdb-records';

const WORD =
  '(?:episode|épisode|episodio|episódio|ep|capítulo|folge|aflevering|odcinek|bölüm|epizód|' +
  'серия|серыя|эпизод|эпізод|επεισόδιο|الحلقة|حلقة|에피소드)';
/** An episode's number at the end of a title, in the ways of providers and of the metadata service. */
const EPISODE_NUMBER = new RegExp(
  '(?:^|[^\\p{L}\\p{N}])(?:' +
    [
      '(?:s\\d{1,3}[\\s._-]*)?e\\d{1,4}',
      '\\d{1,3}x\\d{1,4}',
      `${WORD}[\\s.:_#-]*\\d{1,4}`,
      `\\d{1,4}[\\s.]*${WORD}`,
      '第?\\s*\\d{1,4}\\s*[話话集화]',
    ].join('|') +
    ')$',
  'iu',
);

/** Whether a title only counts: "Folge 3", "Dark - S01E02", "7". */
export function isGenericEpisodeTitle(title: string | number | null | undefined): boolean {
  const text = toTrimmedString(title).normalize('NFC');
  return /^\d*$/.test(text) || EPISODE_NUMBER.test(text);
}

/** The provider's episodes with what the metadata service knows of them. */
export function mergeTmdbEpisodes(
  episodes: readonly XtreamEpisode[],
  tmdbEpisodes: readonly TmdbEpisode[],
): XtreamEpisode[] {
  const byNumber = new Map(tmdbEpisodes.map((episode) => [episode.episode_number, episode]));
  return episodes.map((episode) => {
    const known = byNumber.get(Number(episode.episode_num));
    if (!known) return episode;
    const takesName = isGenericEpisodeTitle(episode.title) && !isGenericEpisodeTitle(known.name);
    return {
      ...episode,
      ...(takesName && { title: toTrimmedString(known.name) }),
      info: mergeEpisodeDetails(episode.info, known),
    };
  });
}

function mergeEpisodeDetails(own: XtreamEpisodeDetails = {}, known: TmdbEpisode): XtreamEpisodeDetails {
  const plot = known.overview?.trim();
  const still = tmdbStillUrl(known.still_path);
  const rating = tmdbRating(known);
  return {
    ...own,
    ...(plot && { plot }),
    ...(still && { movie_image: still }),
    ...(!own.releasedate && known.air_date && { releasedate: known.air_date }),
    ...(!own.rating && rating && { rating: Number(rating) }),
  };
}

/** Whether the season's language is one into which nobody translated all of it. */
export function lacksTexts({ overview, episodes = [] }: TmdbSeason): boolean {
  return !overview?.trim() || episodes.some((episode) => !episode.overview?.trim() || lacksName(episode));
}

/** The season with texts of another language where it has none. */
export function withTextsOf(season: TmdbSeason, other: TmdbSeason): TmdbSeason {
  const others = new Map(other.episodes?.map((episode) => [episode.episode_number, episode]));
  return {
    ...season,
    overview: season.overview?.trim() || other.overview,
    episodes: season.episodes?.map((episode) => {
      const { name, overview } = others.get(episode.episode_number) ?? {};
      return {
        ...episode,
        name: (lacksName(episode) && name) || episode.name,
        overview: episode.overview?.trim() || overview,
      };
    }),
  };
}

const lacksName = ({ name }: TmdbEpisode): boolean => isGenericEpisodeTitle(name);
