/*
 * Makes the rows that a portal sends out of the entries of the catalogue: categories, channels,
 * radio, films, series, seasons, episodes, files and guide. The functions keep no state, and ids
 * and commands are built so that a later request can be traced back to its entry. Series appear in
 * three forms: among the series, and twice among the films, where offsets keep their ids apart.
 * Habits are applied later to the finished rows, except for the files of a film.
 */
import type { Channel, RadioStation } from '../catalogue/channels.ts';
import type { Film, Series, Work } from '../catalogue/films.ts';
import { personName } from '../catalogue/persons.ts';
import { programmesOf } from '../catalogue/programmes.ts';
import type { Category } from '../catalogue/shelf.ts';
import { filmTitle, overview, seriesTitle } from '../catalogue/titles.ts';
import type { TitleLanguage } from '../catalogue/titles.ts';
import { pictureOf } from '../pictures.ts';
import type { Habits } from './habits.ts';

/** Series among the films: one kind lists seasons and episodes, the other only numbers its episodes. */
export const SERIES_AS_FILMS: Category = { id: 101, name: 'Series with seasons' };
export const EPISODES_AS_FILMS: Category = { id: 102, name: 'Series in one entry' };
/**
 * Added to the id of a series that stands among the films, and taken off again in lists.ts: series
 * 7 becomes 100007 here and 200007 with the offset below. Ids of films have to stay below both.
 */
export const SERIES_ID = 100_000;
const EPISODES_ID = 200_000;

/**
 * From seconds to UTC text: the first 19 characters of the ISO form, with a space for the T, as in
 * 2030-01-31 12:05:00.
 */
const timeText = (seconds: number) => new Date(seconds * 1000).toISOString().slice(0, 19).replace('T', ' ');

export const categoryRow = ({ id, name }: Category) => ({
  id: String(id),
  title: name,
  alias: name.toLowerCase(),
  censored: 0,
});

/**
 * Takes the origin first, so that the result can be handed over as the `make` of a shelf. The
 * command is no address to play: `Links.answer` reads the number out of "/ch/12_". Channels 18, 37
 * and so on have no logo, and the archive is given in hours, so 7 days become 168.
 */
export const channelRow = (origin: string) => (channel: Channel) => ({
  id: String(channel.id),
  name: channel.name.trim(),
  number: String(channel.id),
  cmd: `ffrt http://localhost/ch/${channel.id}_`,
  tv_genre_id: String(channel.category.id),
  logo: channel.id % 19 === 18 ? '' : `${origin}/pictures/logos/${channel.id}.svg`,
  xmltv_id: channel.guideId,
  tv_archive_duration: channel.archiveDays * 24,
  enable_tv_archive: channel.archiveDays > 0 ? 1 : 0,
  use_http_tmp_link: '1',
  use_load_balancing: '0',
  censored: '0',
  fav: 0,
  hd: channel.id % 2 ? '1' : 0,
});

/**
 * The command is a finished address, because `Links.answer` sends it back unchanged. The ending is
 * what follows the first dot of the file name.
 */
export const radioRow =
  (origin: string) =>
  ({ id, name, file }: RadioStation) => ({
    id: String(id),
    name,
    number: String(id),
    cmd: `ffmpeg ${origin}/radio/${id}.${file.split('.')[1]}`,
    logo: `${origin}/pictures/logos/${id}.svg`,
    radio: true,
  });

/**
 * Shared by films and series. The original title is the English one whatever the language of the
 * entry, while the description follows that language. Only the first five of the cast are named.
 */
const about = (work: Work, language: TitleLanguage) => ({
  o_name: work.kind === 'movie' ? filmTitle(work.number, 'en') : seriesTitle(work.number, 'en'),
  description: overview(language),
  director: work.makers.map(personName).join(', '),
  actors: work.cast.slice(0, 5).map(personName).join(', '),
  year: work.released,
  genres_str: work.genres.map(({ name }) => name).join(', '),
  rating_imdb: String(work.rating),
  rating_kinopoisk: '',
  time: String(work.minutes),
  screenshot_uri: pictureOf('posters', work),
});

/** Some films name their file at once, others a folder whose file the box has to ask for. */
export const filmRow = ({ id, name, category, work, language, added }: Film) => ({
  id: String(id),
  name,
  ...about(work, language),
  category_id: String(category.id),
  added: timeText(added),
  cmd:
    id % 2 === 0 ? Buffer.from(JSON.stringify({ type: 'movie', id })).toString('base64') : `/media/${id}.mpg`,
  has_files: id % 2 === 0 ? undefined : 1,
  is_series: 0,
  series: [],
});

/**
 * The second file adds 000 to the id: film 12 has files 12 and 12000. `changePage` recognises
 * these rows by the start of their command, so both places must change together.
 */
export function fileRows(film: number, habits: Habits) {
  const file = (id: string) => ({ id, cmd: `/media/file_${id}.mpg` });
  if (!habits.includes('many-files')) return [file(`${film}`)];
  return [
    { ...file(`${film}`), name: 'English, 1080p', languages: 'English', quality: '1080' },
    { ...file(`${film}000`), name: 'Deutsch, 720p', languages: 'Deutsch', quality: '720' },
  ];
}

/**
 * The id "7:7" is read back with `parseInt` as 7. The command is empty, since what can be played
 * comes with the seasons.
 */
export const seriesRow = (series: Series) => ({
  id: `${series.id}:${series.id}`,
  name: series.name,
  ...about(series.work, series.language),
  category_id: String(series.category.id),
  added: timeText(series.added),
  cmd: '',
  is_series: 1,
});

/**
 * The fields after the spread replace those of `seriesRow`, so the order matters. `has_files` and
 * the flag say that seasons have to be asked for.
 */
export const seriesAsFilm = (series: Series) => ({
  ...seriesRow(series),
  id: String(SERIES_ID + series.id),
  category_id: String(SERIES_AS_FILMS.id),
  cmd: `/media/${SERIES_ID + series.id}.mpg`,
  has_files: 1,
  is_series: '1',
});

/**
 * Only the first season is used: with 3 episodes `series` is [1, 2, 3]. The row isn't flagged as a
 * series, so this list alone shows that there are episodes.
 */
export const episodesAsFilm = (series: Series) => ({
  ...seriesRow(series),
  id: String(EPISODES_ID + series.id),
  category_id: String(EPISODES_AS_FILMS.id),
  cmd: `/media/${EPISODES_ID + series.id}.mpg`,
  is_series: 0,
  series: Array.from({ length: series.seasons[0].episodes }, (_, index) => index + 1),
});

/** The seasons of a series that stands among the series; a box plays an episode by its number and the season's command. */
export const seasonRows = ({ id, seasons }: Series) =>
  seasons.map(({ number, episodes }) => ({
    id: `${id}:${number}`,
    name: `Season ${number}`,
    cmd: Buffer.from(JSON.stringify({ series: id, season: number })).toString('base64'),
    series: Array.from({ length: episodes }, (_, index) => index + 1),
  }));

/** Of a series among the films: its seasons, or the episodes of one of them. */
export function partsOfSeries(series: Series, season: string | null): unknown[] {
  // Season 3 of series 12 has the id "123". Season 23 of series 1 would have the same, but only
  // the seasons of the given series are compared.
  const chosen = series.seasons.find(({ number }) => `${series.id}${number}` === season);
  const id = String(SERIES_ID + series.id);
  // An empty `season_id` counts like a missing one and lists the seasons.
  if (!season) {
    return series.seasons.map(({ number }) => ({
      id: `${series.id}${number}`,
      video_id: id,
      name: `Season ${number}`,
      season_number: String(number),
      is_season: true,
    }));
  }
  // An unknown season gives an empty list. Episode 4 of season "123" gets the id "1234" and the
  // command /media/file_1234.mpg.
  return Array.from({ length: chosen?.episodes ?? 0 }, (_, index) => ({
    id: `${season}${index + 1}`,
    season_id: season,
    series_number: String(index + 1),
    name: `Episode ${index + 1}`,
    cmd: `/media/file_${season}${index + 1}.mpg`,
    is_episode: true,
  }));
}

/**
 * A generator, so programmes are turned into rows only as they are read. The texts are in UTC; the
 * start is a number and the stop a text, which readers of both have to allow for.
 */
export const programmeRows = function* (channel: Channel, from: number, to: number) {
  for (const { number, start, stop, title, description } of programmesOf(channel, from, to)) {
    yield {
      id: String(number),
      ch_id: String(channel.id),
      time: timeText(start),
      time_to: timeText(stop),
      start_timestamp: start,
      stop_timestamp: String(stop),
      name: title,
      descr: description,
    };
  }
};
