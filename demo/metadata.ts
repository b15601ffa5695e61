/*
 * Answers requests below `/tmdb/3` with JSON records of the catalogue's films and series and of
 * the people in them. A route first checks the key, then finds its work by id or filters all works
 * by the query, and hands the result to the functions that shape records. Short records are the
 * common piece: lists, details, recommendations and a person's credits all build on them. Works
 * and people are numbered from 0 inside; a person's public id is that number plus 1, while a work
 * carries a separate metadata id.
 */
import type { Catalogue } from './catalogue/catalogue.ts';
import { PERSONS, makeWork, workByMetadataId, worksOf } from './catalogue/films.ts';
import type { Work, WorkKind } from './catalogue/films.ts';
import { personLife, personName } from './catalogue/persons.ts';
import { TITLE_LANGUAGES, filmTitle, overview, seriesTitle, titleLanguage } from './catalogue/titles.ts';
import type { TitleLanguage } from './catalogue/titles.ts';
import { sendJson } from './http.ts';
import type { Exchange, Route } from './http.ts';
import { pictureOf } from './pictures.ts';

export const METADATA_KEY = 'demo';
/** The long kind of key, sent as a bearer token. */
const METADATA_TOKEN = 'demo.demo.demo';

const PAGE = 20;
/**
 * Limits only the number of pages that is reported; `total_results` still counts every work found.
 * With 20 to a page, the limit shows from more than 10,000 works on.
 */
const MOST_PAGES = 500;

const titleOf = ({ kind, number }: Work, language: TitleLanguage) =>
  kind === 'movie' ? filmTitle(number, language) : seriesTitle(number, language);

/** The service's pictures stand at the same paths as the provider's, behind a width. */
const picturePath = (shape: 'posters' | 'backdrops', work: Work) =>
  pictureOf(shape, work).replace('/pictures', '');
/**
 * Persons 5, 11, 17 and so on have no picture, so that clients meet the null as well.
 */
const personPicture = (number: number) => (number % 6 === 5 ? null : `/persons/person-${number}`);

/**
 * Films and series carry title and date under different field names, hence the two shapes of
 * `names`. Numbers 16, 33, 50 and so on lack a poster, and a work without votes is rated 0.
 * Popularity falls as the number rises and is rounded to three places: 100 votes at number 10 give
 * 100 / 30 = 3.333.
 */
function shortRecord(work: Work, language: TitleLanguage) {
  const title = titleOf(work, language);
  // The original title is the English one, whatever language is asked for, in line with
  // `original_language` below.
  const original = titleOf(work, 'en');
  const names =
    work.kind === 'movie'
      ? { title, original_title: original, release_date: work.released }
      : {
          name: title,
          original_name: original,
          first_air_date: work.released,
          origin_country: [work.country.code],
        };
  return {
    id: work.metadataId,
    media_type: work.kind,
    ...names,
    original_language: 'en',
    overview: overview(language),
    genre_ids: work.genres.map(({ id }) => id),
    poster_path: work.number % 17 === 16 ? null : picturePath('posters', work),
    backdrop_path: picturePath('backdrops', work),
    vote_average: work.votes > 0 ? work.rating : 0,
    vote_count: work.votes,
    popularity: Math.round((1000 * work.votes) / (work.number + 20)) / 1000,
  };
}

function sendPage(exchange: Exchange, works: Iterable<Work>): void {
  // A page that is absent, zero or no number becomes 1, and so does a negative one. Page 3 takes
  // works 40 to 59; a page behind the end has empty results.
  const page = Math.max(1, Number(exchange.query.get('page')) || 1);
  const language = titleLanguage(exchange.query.get('language'));
  // The whole selection is gone through even for one page, because the totals need its length.
  const all = [...works];
  sendJson(exchange, {
    page,
    results: all.slice((page - 1) * PAGE, page * PAGE).map((work) => shortRecord(work, language)),
    total_pages: Math.min(MOST_PAGES, Math.ceil(all.length / PAGE)),
    total_results: all.length,
  });
}

/**
 * The place in the cast picks the character: place 5 is 5 mod 4 = 1, the Widow. Places 4, 9, 14
 * and so on leave it empty.
 */
function credits({ cast, makers }: Work) {
  return {
    cast: cast.map((number, order) => ({
      id: number + 1,
      name: personName(number),
      character: order % 5 === 4 ? '' : `The ${['Pilot', 'Widow', 'Stranger', 'Clerk'][order % 4]}`,
      profile_path: personPicture(number),
      order,
    })),
    crew: makers.map((number) => ({
      id: number + 1,
      name: personName(number),
      job: 'Director',
      department: 'Directing',
      profile_path: personPicture(number),
    })),
  };
}

/**
 * Walks on from the work in steps and wraps round at the end: of 240 films, number 238 with step 3
 * gives 1, 4, 7 and so on. The list holds at most 12 and is shorter than the count, so a lone work
 * gets an empty one.
 */
function neighbours(work: Work, count: number, step: number): Work[] {
  return Array.from({ length: Math.min(12, count - 1) }, (_, index) =>
    makeWork(work.kind, (work.number + (index + 1) * step) % count),
  );
}

/** All that the service knows of a work, with the parts that `append_to_response` names. */
function longRecord(work: Work, count: number, query: URLSearchParams) {
  const language = titleLanguage(query.get('language'));
  const short = (works: Work[]) => ({ page: 1, results: works.map((other) => shortRecord(other, language)) });
  // Functions rather than values, so that a part is built only when the request names it.
  const parts: Record<string, () => unknown> = {
    credits: () => credits(work),
    videos: () => ({
      results: [{ key: `demo-${work.metadataId}`, site: 'YouTube', type: 'Trailer', name: 'Trailer' }],
    }),
    recommendations: () => short(neighbours(work, count, 3)),
    similar: () => short(neighbours(work, count, 5)),
    translations: () => ({
      translations: TITLE_LANGUAGES.map((code) => {
        const name = titleOf(work, code);
        return { iso_639_1: code, data: work.kind === 'movie' ? { title: name } : { name } };
      }),
    }),
  };
  // Names are separated by commas without spaces: `credits,videos` gives both parts, while a name
  // such as `images` is passed over.
  const wanted = (query.get('append_to_response') ?? '').split(',').filter((part) => part in parts);
  const kindOnly =
    work.kind === 'movie'
      ? { runtime: work.minutes, status: 'Released', imdb_id: null }
      : {
          episode_run_time: [work.minutes],
          status: ['Returning Series', 'Ended', 'Canceled'][work.number % 3],
          created_by: work.makers.map((number) => ({ id: number + 1, name: personName(number) })),
        };
  // The parts asked for stand beside the other fields, each under its own name, and not in a list
  // of their own.
  return {
    ...shortRecord(work, language),
    genres: work.genres,
    production_countries: [{ iso_3166_1: work.country.code, name: work.country.name }],
    ...kindOnly,
    ...Object.fromEntries(wanted.map((part) => [part, parts[part]()])),
  };
}

/**
 * The season's id is made from the work's: 1234 and season 2 give 123402. Titles run on from
 * season to season: series 5 takes 17 to 28 for its first season and 29 to 40 for its second.
 * Episodes air on the first twelve days of March, one year later for each season. Overviews of the
 * season are empty except in English and German.
 */
function season(work: Work, number: number, language: TitleLanguage) {
  return {
    id: work.metadataId * 100 + number,
    season_number: number,
    overview: language === 'en' || language === 'de' ? overview(language) : '',
    poster_path: picturePath('posters', work),
    episodes: Array.from({ length: 12 }, (_, index) => ({
      episode_number: index + 1,
      name: filmTitle(work.number + number * 12 + index, language),
      overview: overview(language),
      still_path: `/stills/tv-${work.number + index}`,
      air_date: `${work.year + number}-03-${String(index + 1).padStart(2, '0')}`,
      vote_average: 5 + (index % 5),
    })),
  };
}

/**
 * Expects the inside number, one less than the id in the address. Films and series are gathered
 * into one list and then split by role: makers go to the crew, every other role to the cast.
 */
function person(number: number, counts: Record<WorkKind, number>, language: TitleLanguage) {
  const life = personLife(number);
  const kinds: WorkKind[] = ['movie', 'tv'];
  const works = kinds.flatMap((kind) =>
    [...worksOf(number, counts[kind])].map(({ number, role }) => ({
      role,
      record: shortRecord(makeWork(kind, number), language),
    })),
  );
  return {
    id: number + 1,
    name: personName(number),
    biography:
      number % 3 === 2 ? '' : `${personName(number)} grew up by the sea and has worked there ever since.`,
    birthday: life.born,
    deathday: life.died,
    place_of_birth: life.birthplace,
    profile_path: personPicture(number),
    combined_credits: {
      cast: works
        .filter(({ role }) => role !== 'maker')
        .map(({ record }) => ({ ...record, character: 'The Stranger' })),
      crew: works
        .filter(({ role }) => role === 'maker')
        .map(({ record }) => ({ ...record, job: 'Director' })),
    },
  };
}

/** The provider's films and series as a film metadata service knows them, below `/tmdb/3`. */
export function metadataRoutes({ films, series }: Catalogue): Route[] {
  // Taken once, when the routes are set up; the numbers of both kinds run from 0 to just below
  // these counts.
  const counts: Record<WorkKind, number> = { movie: films.size, tv: series.size };

  /** All works, or those that a search or the facets of a discovery leave. */
  function* chosen(kind: WorkKind, query: URLSearchParams): Iterable<Work> {
    const text = (query.get('query') ?? '').toLowerCase().trim();
    // The year has a different name for films, series and searches, and the first one present
    // counts. Without any, Number(null) is 0, which the test below takes as no wish; the genre
    // works the same way.
    const year = Number(
      query.get('primary_release_year') ?? query.get('first_air_date_year') ?? query.get('year'),
    );
    const genre = Number(query.get('with_genres'));
    const country = query.get('with_origin_country');
    for (let number = 0; number < counts[kind]; number++) {
      const work = makeWork(kind, number);
      // All conditions must hold, and one that wasn't given lets everything through. The titles
      // come last, as they are the costly part: each language is tried, so a German title is found
      // even if English answers are wanted.
      const isMeant =
        (!year || work.year === year) &&
        (!genre || work.genres.some(({ id }) => id === genre)) &&
        (!country || work.country.code === country) &&
        (!text || TITLE_LANGUAGES.some((language) => titleOf(work, language).toLowerCase().includes(text)));
      if (isMeant) yield work;
    }
  }

  const missing = (exchange: Exchange) =>
    sendJson(
      exchange,
      { success: false, status_code: 34, status_message: 'The resource could not be found.' },
      404,
    );
  const language = ({ query }: Exchange) => titleLanguage(query.get('language'));
  // The casts rest on the callers: their patterns let only `movie` or `tv` through, or the kind is
  // written out.
  const work = (kind: string, id: string) =>
    workByMetadataId(kind as WorkKind, Number(id), counts[kind as WorkKind]);

  // The patterns leave out the common prefix, which is added at the end. Their groups reach the
  // answering function as texts, in order.
  const routes: Route[] = [
    [
      /^\/configuration$/,
      (exchange) => sendJson(exchange, { images: { secure_base_url: `${exchange.origin}/tmdb/t/p/` } }),
    ],
    [
      /^\/(?:search|discover|trending)\/(movie|tv)(?:\/week)?$/,
      (exchange, kind) => sendPage(exchange, chosen(kind as WorkKind, exchange.query)),
    ],
    [
      /^\/(movie|tv)\/(\d+)$/,
      (exchange, kind, id) => {
        const one = work(kind, id);
        return one
          ? sendJson(exchange, longRecord(one, counts[one.kind], exchange.query))
          : missing(exchange);
      },
    ],
    [
      /^\/tv\/(\d+)\/season\/(\d+)$/,
      (exchange, id, number) => {
        const one = work('tv', id);
        return one ? sendJson(exchange, season(one, Number(number), language(exchange))) : missing(exchange);
      },
    ],
    [
      /^\/person\/(\d+)$/,
      (exchange, id) =>
        Number(id) >= 1 && Number(id) <= PERSONS
          ? sendJson(exchange, person(Number(id) - 1, counts, language(exchange)))
          : missing(exchange),
    ],
  ];

  // Either way of showing a key is enough: the short one in the query or the long one in the
  // header.
  const mayAsk = ({ request, query }: Exchange) =>
    query.get('api_key') === METADATA_KEY || request.headers.authorization === `Bearer ${METADATA_TOKEN}`;
  const refuse = (exchange: Exchange) =>
    sendJson(
      exchange,
      { success: false, status_code: 7, status_message: 'Invalid API key: You must be granted a valid key.' },
      401,
    );
  // `/^\/configuration$/` becomes `/^\/tmdb\/3\/configuration$/`; a pattern must start with `^`
  // for this to work. The key is checked before the answer is made, so without one even an unknown
  // id gets 401 and not 404.
  return routes.map(([pattern, answer]) => [
    new RegExp(pattern.source.replace('^', '^\\/tmdb\\/3')),
    (exchange, ...parts) => (mayAsk(exchange) ? answer(exchange, ...parts) : refuse(exchange)),
  ]);
}
