/*
 * Turns accounts and the items of the catalogue into the records that an Xtream server sends.
 * Types and gaps vary with the remainder of an id, so the same item always looks the same and a
 * list holds several variants side by side. The row makers take the origin first and return a
 * function for one item, which the routes apply while a list is being sent. Nothing here looks at
 * habits; those changes are laid over the finished records afterwards.
 */
import type { Account } from '../accounts.ts';
import type { Channel } from '../catalogue/channels.ts';
import { episodeId } from '../catalogue/films.ts';
import type { Film, Season, Series, Work } from '../catalogue/films.ts';
import { personName } from '../catalogue/persons.ts';
import type { Programme } from '../catalogue/programmes.ts';
import type { Category } from '../catalogue/shelf.ts';
import { filmTitle, overview } from '../catalogue/titles.ts';
import { pictureOf } from '../pictures.ts';

// Such servers are written without types: numbers come as text or not, a record without members comes as an empty
// list, and what is unknown may be null, empty or left out. The answers here do the same on purpose.

const ZONE = 'Europe/Berlin';

/**
 * The Swedish locale writes dates as year, month, day with a 24-hour clock, the form these answers
 * need: 1704067200 becomes 2024-01-01 01:00:00 in this zone.
 */
const zoneClock = new Intl.DateTimeFormat('sv-SE', {
  timeZone: ZONE,
  dateStyle: 'short',
  timeStyle: 'medium',
});
/**
 * Takes seconds, as the catalogue counts, while `Intl` expects milliseconds.
 */
const localTime = (seconds: number) => zoneClock.format(seconds * 1000);
const base64 = (text: string) => Buffer.from(text).toString('base64');
export const now = () => Math.floor(Date.now() / 1000);
/**
 * Reads the length as a time after midnight UTC and cuts out the clock: 95 minutes give 01:35:00.
 * From 1440 minutes on it would begin again at 00:00:00.
 */
const clock = (minutes: number) => new Date(minutes * 60_000).toISOString().slice(11, 19);

export function accountAnswer(
  { username, password, status, isTrial, expires, formats }: Account,
  origin: string,
) {
  // `URL` leaves `port` empty when it is the default of the scheme, which is why 80 is filled in
  // below.
  const { hostname, port } = new URL(origin);
  return {
    user_info: {
      username,
      password,
      message: status === 'Active' ? 'Welcome to the Tivox demo' : '',
      auth: 1,
      status,
      exp_date: expires === null ? null : String(expires),
      is_trial: isTrial ? '1' : '0',
      active_cons: '1',
      created_at: '1704067200',
      max_connections: '3',
      allowed_output_formats: formats,
    },
    server_info: {
      url: hostname,
      port: port || '80',
      https_port: '',
      server_protocol: 'http',
      rtmp_port: '',
      timezone: ZONE,
      timestamp_now: now(),
      time_now: localTime(now()),
    },
  };
}

export const categoryRow = ({ id, name }: Category) => ({
  category_id: String(id),
  category_name: name,
  parent_id: 0,
});

/**
 * The id decides the oddities: 9 and 19 have their `stream_id` as text, 18 and 37 have no icon,
 * and the days of archive are a number for even ids and text for odd ones.
 */
export const channelRow =
  (origin: string) =>
  ({ id, name, category, guideId, archiveDays }: Channel) => ({
    num: id,
    name,
    stream_type: 'live',
    stream_id: id % 10 === 9 ? String(id) : id,
    stream_icon: id % 19 === 18 ? '' : `${origin}/pictures/logos/${id}.svg`,
    epg_channel_id: guideId || null,
    added: String(1_704_067_200 + id * 3600),
    is_adult: '0',
    category_id: String(category.id),
    category_ids: [category.id],
    custom_sid: '',
    tv_archive: archiveDays > 0 ? 1 : 0,
    direct_source: '',
    tv_archive_duration: id % 2 === 0 ? archiveDays : String(archiveDays),
  });

/**
 * The rating comes in three forms: empty for id 10, a number for 4, text for 7. The ids 22 and 45
 * have null for a picture.
 */
export const filmRow =
  (origin: string) =>
  ({ id, name, category, container, added, work }: Film) => ({
    num: id,
    name,
    stream_type: 'movie',
    stream_id: id,
    stream_icon: id % 23 === 22 ? null : origin + pictureOf('posters', work),
    rating: id % 5 === 0 ? '' : id % 2 === 0 ? work.rating : String(work.rating),
    rating_5based: work.rating / 2,
    added: String(added),
    is_adult: '0',
    category_id: String(category.id),
    container_extension: container,
    custom_sid: null,
    direct_source: '',
  });

/** What films and series say about themselves; without `work.votes` the provider knows little. */
const about = (work: Work, origin: string) => ({
  cast: work.cast.slice(0, 5).map(personName).join(', '),
  director: work.makers.map(personName).join(', '),
  genre: work.genres.map(({ name }) => name).join(' / '),
  backdrop_path: work.votes > 0 ? [origin + pictureOf('backdrops', work)] : [],
  youtube_trailer: '',
});

export function filmDetails(film: Film, origin: string) {
  const { id, name, language, work, container, added, category } = film;
  const poster = origin + pictureOf('posters', work);
  // Spreading `false` adds nothing, so two films in three have no `tmdb_id` key at all. Film 3
  // carries the right id and film 15 the wrong one.
  const info = {
    // Some name the film in the metadata service, a few a wrong one.
    ...(id % 3 === 0 && { tmdb_id: id % 15 === 0 ? '999999999' : String(work.metadataId) }),
    name,
    o_name: filmTitle(work.number, 'en'),
    cover_big: poster,
    movie_image: poster,
    releasedate: work.released,
    episode_run_time: work.minutes,
    ...about(work, origin),
    actors: work.cast.slice(0, 5).map(personName).join(', '),
    description: overview(language),
    plot: overview(language),
    country: work.country.name,
    duration_secs: work.minutes * 60,
    duration: clock(work.minutes),
    bitrate: 60,
    rating: String(work.rating),
    video: { codec_name: 'h264', width: 640, height: 360 },
    audio: { codec_name: container === 'mkv' ? 'ac3' : 'aac', channels: 1 },
  };
  // What the answer holds in any case. The category stays here even when `info` is sent as an
  // empty list.
  const data = {
    stream_id: id,
    name,
    added: String(added),
    category_id: String(category.id),
    custom_sid: '',
  };
  // `info` is an empty list for the ids 5, 16 and 27, and the container is left out for 7, 20 and
  // 33. The two remainders are independent, so both can happen to one film.
  return {
    info: id % 11 === 5 ? [] : info,
    // Now and then the file's kind is missing; it then stands in the list of the category only.
    movie_data: id % 13 === 7 ? data : { ...data, container_extension: container, direct_source: '' },
  };
}

/**
 * Serves for the list and, called directly by `seriesDetails`, as the `info` of a single series,
 * so both say the same.
 */
export const seriesRow = (origin: string) => (series: Series) => {
  const { id, name, language, work, category, added } = series;
  return {
    num: id,
    name,
    series_id: id,
    cover: origin + pictureOf('posters', work),
    plot: overview(language),
    ...about(work, origin),
    releaseDate: work.released,
    last_modified: String(added),
    rating: String(work.rating),
    rating_5based: work.rating / 2,
    episode_run_time: String(work.minutes),
    category_id: String(category.id),
  };
};

/**
 * Builds the episodes of one season from their number alone. Episodes count from 1 while `index`
 * counts from 0, hence the additions.
 */
function episodesOf(series: Series, { number, episodes }: Season, origin: string) {
  const { work, added } = series;
  return Array.from({ length: episodes }, (_, index) => {
    const still = `${origin}/pictures/stills/tv-${work.number + index}`;
    const info = {
      movie_image: still,
      plot: '',
      duration_secs: work.minutes * 60,
      duration: clock(work.minutes),
    };
    // Season 1 and index 1 give a title that ends in S01E02. One episode in five has an empty list
    // for `info`: in series 3 that is the second, as 1 + 3 leaves 4.
    return {
      id: String(episodeId(series, number, index + 1)),
      episode_num: index + 1,
      title: `${series.name} - S${String(number).padStart(2, '0')}E${String(index + 1).padStart(2, '0')}`,
      container_extension: 'mp4',
      info: (index + series.id) % 5 === 4 ? [] : info,
      custom_sid: '',
      added: String(added),
      season: number,
      direct_source: '',
    };
  });
}

export function seriesDetails(series: Series, origin: string) {
  const { seasons } = series;
  const cover = origin + pictureOf('posters', series.work);
  // Season 3 of series 12 gets the id 1203, which stays unique as long as season numbers are below
  // 100. Season 0, the specials, is dated in the year of the work itself.
  const seasonRow = ({ number, episodes }: Season) => ({
    id: series.id * 100 + number,
    name: number === 0 ? 'Specials' : `Season ${number}`,
    season_number: number,
    episode_count: episodes,
    air_date: `${series.work.year + number}-03-01`,
    overview: '',
    cover,
    cover_big: cover,
  });
  const lists = seasons.map((season) => episodesOf(series, season, origin));
  // `lists` has the order of `seasons`, so the index pairs each number with its episodes: seasons
  // 1 and 2 give an object with the keys 1 and 2.
  const byNumber = Object.fromEntries(seasons.map(({ number }, index) => [number, lists[index]]));
  // Series 1, 5 and 9 name no seasons, though their episodes are still there. The look at
  // `seasons[0]` needs a series with at least one season.
  return {
    seasons: series.id % 4 === 1 ? [] : seasons.map(seasonRow),
    info: seriesRow(origin)(series),
    // Keys that count from 0 make a list.
    episodes: seasons[0].number === 0 ? lists : byNumber,
  };
}

/**
 * Title and description are packed as Base64, which `changeListings` relies on when it decodes
 * them.
 */
export function listing(channel: Channel, programme: Programme) {
  const { number, start, stop, title, description } = programme;
  // Left out for the stations 2, 10, 18 and so on, whose rows then give only the local times in
  // `start` and `end`. A client has to work those out with the `timezone` of the account's answer.
  const times = { start_timestamp: String(start), stop_timestamp: String(stop) };
  return {
    id: String(number),
    epg_id: String(channel.station),
    title: base64(title),
    lang: channel.country.language,
    start: localTime(start),
    end: localTime(stop),
    description: base64(description),
    channel_id: channel.guideId,
    // Some know their own clock only.
    ...(channel.station % 8 !== 2 && times),
  };
}
