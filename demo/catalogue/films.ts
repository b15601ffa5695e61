/*
 * Makes the films and series on offer by arithmetic alone, so the same id always gives the same
 * item as long as the size stays the same. A shelf hands over an id and its category; the category
 * decides the language, the id decides the number of the work, and makeWork derives year, genres,
 * cast and the rest from that number. The way back, from a metadata id or a person to the works,
 * is calculated too instead of searched, so it has to change together with makeWork.
 */
import { Shelf } from './shelf.ts';
import type { Category } from './shelf.ts';
import { filmTitle, seriesTitle } from './titles.ts';
import type { TitleLanguage } from './titles.ts';

export type WorkKind = 'movie' | 'tv';

export interface Genre {
  readonly id: number;
  readonly name: string;
}

/** What a film or series is, whoever offers it under whatever name. */
export interface Work {
  readonly kind: WorkKind;
  /** Counts from 0; the metadata service knows it under `metadataId`. */
  readonly number: number;
  /**
   * The number plus a start that depends on the kind, so it identifies a work only together with
   * `kind`.
   */
  readonly metadataId: number;
  readonly year: number;
  readonly released: string;
  readonly minutes: number;
  readonly rating: number;
  /**
   * 0 for works whose number ends in 9, though these still carry a rating.
   */
  readonly votes: number;
  readonly genres: readonly Genre[];
  readonly country: { readonly code: string; readonly name: string };
  /** Numbers of persons, the most important first. */
  readonly cast: readonly number[];
  readonly makers: readonly number[];
}

export interface Film {
  readonly id: number;
  readonly name: string;
  readonly category: Category;
  /**
   * That of the category. The name can still be English, as titles taken from a poster are not
   * translated.
   */
  readonly language: TitleLanguage;
  readonly work: Work;
  /** The file ending; `mkv` films have sound that browsers can't play. */
  readonly container: 'mp4' | 'mkv';
  /** Epoch seconds. */
  readonly added: number;
}

export interface Series {
  readonly id: number;
  readonly name: string;
  readonly category: Category;
  readonly language: TitleLanguage;
  readonly work: Work;
  readonly seasons: readonly Season[];
  readonly added: number;
}

export interface Season {
  /** 0 for specials. */
  readonly number: number;
  readonly episodes: number;
}

const GENRES: readonly Genre[] = [
  { id: 18, name: 'Drama' },
  { id: 35, name: 'Comedy' },
  { id: 9648, name: 'Mystery' },
  { id: 10751, name: 'Family' },
  { id: 99, name: 'Documentary' },
  { id: 12, name: 'Adventure' },
];
const LANDS = [
  { code: 'GB', name: 'United Kingdom' },
  { code: 'DE', name: 'Germany' },
  { code: 'FR', name: 'France' },
  { code: 'JP', name: 'Japan' },
  { code: 'ES', name: 'Spain' },
];

/**
 * A prime, so the steps of 37 through the cast reach 12 different persons, and the maker, 100
 * further on, is none of them. Other values for these constants need checking for that.
 */
export const PERSONS = 211;
const CAST = 12;
const CAST_STEP = 37;
const FIRST_METADATA_ID = { movie: 1000, tv: 500_000 };

/**
 * The remainder of a negative number is negative in JavaScript, hence the second round: -32
 * becomes 179.
 */
const wrap = (number: number) => ((number % PERSONS) + PERSONS) % PERSONS;

export function makeWork(kind: WorkKind, number: number): Work {
  // Runs from 1985 to 2024. Work 3 gets 2006 and is released on 2006-04-04; days stop at 28, so
  // the date exists in any month.
  const year = 1985 + ((number * 7) % 40);
  const month = String(1 + (number % 12)).padStart(2, '0');
  return {
    kind,
    number,
    metadataId: FIRST_METADATA_ID[kind] + number,
    year,
    released: `${year}-${month}-${String(1 + (number % 28)).padStart(2, '0')}`,
    minutes: kind === 'movie' ? 80 + ((number * 13) % 70) : 25 + (number % 4) * 10,
    rating: 4 + ((number * 17) % 56) / 10,
    votes: number % 10 === 9 ? 0 : 20 + ((number * 97) % 4000),
    genres: [GENRES[number % GENRES.length], GENRES[(number + 2) % GENRES.length]],
    country: LANDS[number % LANDS.length],
    cast: Array.from({ length: CAST }, (_, role) => wrap(number + role * CAST_STEP)),
    makers: [wrap(number + 100)],
  };
}

/** The works below `count` in which a person plays or which they made, with the role's place in the cast. */
export function* worksOf(
  person: number,
  count: number,
): Iterable<{ number: number; role: number | 'maker' }> {
  // Undoes the cast formula of makeWork. Person 5 has role 1 first in work 179, because 179 + 37
  // is 216, which wraps to 5.
  const roles = Array.from({ length: CAST }, (_, role) => ({ role, first: wrap(person - role * CAST_STEP) }));
  for (const { role, first } of [...roles, { role: 'maker' as const, first: wrap(person - 100) }]) {
    // The same person returns in the same role every 211 works. Results therefore come role by
    // role, not in the order of the works.
    for (let number = first; number < count; number += PERSONS) yield { number, role };
  }
}

/** The work with this id of the metadata service, when there are so many. */
export function workByMetadataId(kind: WorkKind, id: number, count: number): Work | undefined {
  // Film id 1003 is work 3, which exists only if `count` is at least 4. Ids below the start,
  // fractions and NaN give undefined.
  const number = id - FIRST_METADATA_ID[kind];
  return Number.isInteger(number) && number >= 0 && number < count ? makeWork(kind, number) : undefined;
}

const FIRST_ADDED = Date.UTC(2024, 0, 1) / 1000;

const CATEGORIES: readonly (Category & { language: TitleLanguage })[] = [
  { id: 1, name: 'EN | Films', language: 'en' },
  { id: 2, name: 'DE | Filme', language: 'de' },
  { id: 3, name: 'FR | Films', language: 'fr' },
  { id: 4, name: 'ES | Películas', language: 'es' },
  { id: 5, name: 'RU | Фильмы', language: 'ru' },
  { id: 6, name: 'JP | 映画', language: 'ja' },
  { id: 7, name: 'AR | أفلام', language: 'ar' },
];
const SERIES_CATEGORIES = CATEGORIES.map((category) => ({
  ...category,
  name: category.name.replace(/\|.*/, '| Series'),
}));

/**
 * Relies on category ids counting from 1 without gaps. Series categories keep the ids of the film
 * categories, so it works for both.
 */
const languageOf = (category: Category) => CATEGORIES[category.id - 1].language;

/** Providers write names in many ways. */
function dressed(title: string, language: string, year: number, id: number): string {
  const code = language === 'ja' ? 'JP' : language.toUpperCase();
  const forms = [
    `${code} - ${title} (${year})`,
    title,
    `${title} (${year})`,
    `${code}: ${title} ${year} 1080p`,
    `${title} [4K]`,
    `${code} | ${title} (${year}) HEVC`,
  ];
  // Film 6 becomes `EN - Second Orbit (2020)` in the English category, and film 10, which shows
  // the same work, `Second Orbit [4K]`.
  return forms[id % forms.length];
}

export const createFilms = (count: number) =>
  new Shelf(count, CATEGORIES, Math.ceil(count / 4), (id, category): Film => {
    const language = languageOf(category);
    // Every tenth film is one that already stands further up, often in another language.
    const work = makeWork('movie', id % 10 === 0 ? Math.floor(id / 2) : id - 1);
    return {
      id,
      name: dressed(filmTitle(work.number, language), language, work.year, id),
      category,
      language,
      work,
      container: id % 12 === 7 ? 'mkv' : 'mp4',
      added: FIRST_ADDED + ((id * 7919) % 700) * 86_400,
    };
  });

export const createSeries = (count: number) =>
  new Shelf(count, SERIES_CATEGORIES, Math.ceil(count / 4), (id, category): Series => {
    const language = languageOf(category);
    const work = makeWork('tv', id - 1);
    // One to four seasons of 4 to 10 episodes. Series 13 has two, with 10 and 4 episodes, and gets
    // specials in front because 13 % 9 is 4.
    const seasons = Array.from({ length: 1 + (id % 4) }, (_, index) => ({
      number: index + 1,
      episodes: 4 + ((id + index) % 7),
    }));
    return {
      id,
      name:
        id % 3 === 0
          ? `${seriesTitle(work.number, language)} (${work.year})`
          : seriesTitle(work.number, language),
      category,
      language,
      work,
      seasons: id % 9 === 4 ? [{ number: 0, episodes: 2 }, ...seasons] : seasons,
      added: FIRST_ADDED + ((id * 6101) % 700) * 86_400,
    };
  });

/** Episodes are numbered over all series, so that their number alone leads back. */
const EPISODES_EACH = 1000;
/**
 * Season 2, episode 4 of series 13 is 13104. It can be taken apart again only while seasons stay
 * below 20 and episodes below 50.
 */
export const episodeId = (series: Series, season: number, episode: number) =>
  series.id * EPISODES_EACH + season * 50 + episode;
