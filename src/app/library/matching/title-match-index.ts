import type { TitleMatch } from '~common/portals/xtream-records';
import { firstText, toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import { normalizeTitle } from '~common/text/title-forms';
import { yearsWithinOne } from '~common/text/years';

/** Matches by type and title. */
export type TitleMatchIndex = ReadonlyMap<string, TitleMatch[]>;

export interface WantedTitle {
  type: TitleMatch['type'];
  /** Its names: in the interface language, and the original one. */
  titles: readonly string[];
  year?: number | null;
}

const keyOf = (type: TitleMatch['type'], title: string): string => `${type}:${normalizeTitle(title).exact}`;

export function indexTitleMatches(matches: readonly TitleMatch[]): TitleMatchIndex {
  const index = new Map<string, TitleMatch[]>();
  for (const match of matches) {
    const key = keyOf(match.type, match.queryTitle);
    const others = index.get(key);
    if (others) others.push(match);
    else index.set(key, [match]);
  }
  return index;
}

/** All copies that may be the wanted title, the likeliest first. */
export function findTitleMatches({ type, titles, year }: WantedTitle, index: TitleMatchIndex): TitleMatch[] {
  const keys = new Set(titles.map((title) => keyOf(type, title)));
  const matches = [...keys]
    .flatMap((key) => index.get(key) ?? [])
    .filter(({ trailingYear }) => yearsWithinOne(trailingYear, year));
  const doubt = ({ trailingYear }: TitleMatch): number => {
    if (trailingYear === null) return 1;
    return trailingYear === year ? 0 : 2;
  };
  return matches.sort((a, b) => doubt(a) - doubt(b));
}

export function chooseTitleMatch(wanted: WantedTitle, index: TitleMatchIndex): TitleMatch | null {
  return findTitleMatches(wanted, index)[0] ?? null;
}

/** What is read of a film or series of a catalogue, whichever form it has. */
export interface CatalogueStream {
  xtream_id?: unknown;
  stream_id?: unknown;
  series_id?: unknown;
  id?: unknown;
  name?: unknown;
  title?: unknown;
  category_id?: unknown;
  categoryId?: unknown;
  stream_icon?: unknown;
  cover?: unknown;
  poster_url?: unknown;
}

export interface IndexedStream {
  /** The provider's id. */
  id: number;
  categoryId: string;
  /** The year after the title by which the stream was found. */
  trailingYear: number | null;
  posterUrl: string | null;
}

export interface StreamTitleIndex {
  exact: ReadonlyMap<string, IndexedStream>;
  base: ReadonlyMap<string, IndexedStream>;
}

/** Takes some 0.25 s for 100,000 streams, so keep it as long as the catalogue. */
export function buildStreamTitleIndex(streams: Iterable<CatalogueStream>): StreamTitleIndex {
  const exact = new Map<string, IndexedStream>();
  const base = new Map<string, IndexedStream>();
  for (const stream of streams) {
    const forms = normalizeTitle(titleOf(stream));
    const found = forms.exact === '' ? null : readStream(stream);
    if (!found) continue;
    if (!exact.has(forms.exact)) exact.set(forms.exact, found);
    if (forms.trailingYear !== null && !base.has(forms.base)) {
      base.set(forms.base, { ...found, trailingYear: forms.trailingYear });
    }
  }
  return { exact, base };
}

/** The same of those streams alone that may have one of these names, which takes a fraction of the time. */
export function indexStreamsNamed(
  titles: readonly string[],
  streams: readonly CatalogueStream[],
): StreamTitleIndex {
  const mayBeNamed = createTitleSieve(titles);
  return buildStreamTitleIndex(streams.filter((stream) => mayBeNamed(titleOf(stream))));
}

export function findStreamByTitle(
  index: StreamTitleIndex,
  title: string,
  year?: number | null,
): IndexedStream | null {
  const { exact } = normalizeTitle(title);
  const dated = index.base.get(exact);
  return index.exact.get(exact) ?? (dated && yearsWithinOne(year, dated.trailingYear) ? dated : null);
}

export interface RecommendedTitle {
  title: string;
  year?: number | null;
  posterUrl?: string | null;
}

export interface RecommendedStream {
  id: number;
  categoryId: string;
  title: string;
  posterUrl: string | null;
}

/** The recommended titles that a catalogue has. */
export function matchRecommendationsToStreams(
  recommendations: readonly RecommendedTitle[],
  streams: readonly CatalogueStream[],
  { excludeId, limit = 12 }: { excludeId?: number | null; limit?: number } = {},
): RecommendedStream[] {
  const titles = recommendations.map(({ title }) => title);
  const index = indexStreamsNamed(titles, streams);
  const found = new Map<number, RecommendedStream>();
  for (const { title, year, posterUrl } of recommendations) {
    const stream = findStreamByTitle(index, title, year);
    if (!stream || stream.id === excludeId || found.has(stream.id)) continue;
    const { id, categoryId } = stream;
    found.set(id, { id, categoryId, title, posterUrl: posterUrl || stream.posterUrl });
    if (found.size === limit) break;
  }
  return [...found.values()];
}

/**
 * Rules out most titles of a catalogue without normalizing them: a plain one must hold the longest word of a wanted
 * title as it is.
 */
function createTitleSieve(wanted: readonly string[]): (title: string) => boolean {
  const words = wanted.map((title) =>
    normalizeTitle(title)
      .exact.split(' ')
      .reduce((longest, word) => (word.length > longest.length ? word : longest), ''),
  );
  const plainWords = new Set(words.filter((word) => /^[a-z0-9]+$/.test(word)));
  const anyWord = plainWords.size > 0 ? new RegExp([...plainWords].join('|'), 'i') : null;
  return (title) => /[^ -~]/.test(title) || anyWord?.test(title) === true;
}

function titleOf({ name, title }: CatalogueStream): string {
  return firstText(name, title);
}

function readStream(stream: CatalogueStream): IndexedStream | null {
  const { xtream_id, stream_id, series_id, id, category_id, categoryId } = stream;
  const streamId = toPositiveIdString([xtream_id, stream_id, series_id, id].find((value) => value != null));
  const category = toTrimmedString(category_id ?? categoryId);
  if (streamId === null || category === '') return null;
  return {
    id: Number(streamId),
    categoryId: category,
    trailingYear: null,
    posterUrl: firstText(stream.stream_icon, stream.cover, stream.poster_url) || null,
  };
}
