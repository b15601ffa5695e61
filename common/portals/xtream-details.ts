import { toTrimmedString } from '../text/loose-values.ts';
import { isTold, membersOf, readTexts } from './fields.ts';
import type { XtreamEpisode, XtreamSeriesInfo, XtreamVodInfo } from './xtream-answers.ts';
import { readXtreamList } from './xtream-list.ts';

// What a server tells of a film or series, in one form. Both throw the reason when it refuses the account.

export function readXtreamFilm(answer: unknown): XtreamVodInfo {
  const { info, movie_data } = requireDetails(answer);
  return { info: readDetails(info), movie_data: membersOf(movie_data) };
}

export function readXtreamSeries(answer: unknown): XtreamSeriesInfo {
  const { info, seasons, episodes } = requireDetails(answer);
  return {
    info: readDetails(info),
    seasons: Object.values(membersOf(seasons)).map(membersOf),
    episodes: readEpisodes(episodes),
  };
}

/** Servers refuse an account with its own record in place of an answer, and send anything when they know nothing. */
function requireDetails(answer: unknown): ReturnType<typeof membersOf> {
  const members = membersOf(answer);
  if ('user_info' in members) readXtreamList(answer);
  return readTexts(members);
}

/** Without what says nothing; undefined when nothing is left. */
function readDetails<Details extends object>(given: unknown): Details | undefined {
  const { backdrop_path, ...details } = membersOf(given);
  const pictures = [backdrop_path].flat().filter(isTold);
  const told = Object.entries({ ...details, backdrop_path: pictures }).filter(([, value]) => isTold(value));
  return told.length > 0 ? (Object.fromEntries(told) as Details) : undefined;
}

/** By season. Some servers send a list in place of a record, or all episodes in one. */
function readEpisodes(given: unknown): Record<string, XtreamEpisode[]> {
  const seasons = new Map<string, XtreamEpisode[]>();
  for (const [key, some] of Object.entries(membersOf(given))) {
    const isEpisode = 'id' in membersOf(some);
    const episodes = (isEpisode ? [some] : Object.values(membersOf(some))).map(readEpisode);
    // Its place in a list says nothing: the first one may be the specials or the first season.
    const named = toTrimmedString(episodes.at(0)?.season) || (isEpisode ? '1' : `${Number(key) + 1}`);
    const season = isEpisode || Array.isArray(given) ? named : key;
    seasons.set(season, [...(seasons.get(season) ?? []), ...episodes]);
  }
  return Object.fromEntries(seasons);
}

function readEpisode(episode: unknown): XtreamEpisode {
  const { info, ...members } = membersOf(episode);
  return { ...(members as unknown as XtreamEpisode), info: readDetails(info) };
}
