/*
 * Turns loosely filled metadata into the snapshot that is kept with a download, and checks a
 * stored one before use. Both builders go through one base, which cleans each field to a usable
 * value or undefined, and withoutAbsent then drops the undefined ones. The builders add the kind,
 * and for series the episode, cleaned the same way. The input objects are not changed.
 */
import type { DownloadMetadataSnapshot, MetadataEpisode, MetadataPerson } from '~common/downloads/download';
import { sanitizeArtworkUrl } from './artwork-url';

/** As providers and the metadata service have them; what makes no sense is left out. */
export type MetadataSnapshotInput = Partial<
  Omit<DownloadMetadataSnapshot, 'version' | 'mediaKind' | 'episode'>
> &
  Pick<DownloadMetadataSnapshot, 'language' | 'title'>;

type SnapshotBase = Omit<DownloadMetadataSnapshot, 'mediaKind' | 'episode'>;

/**
 * Counts what is left after cleaning, so blank and repeated genres take no place.
 */
const MOST_GENRES = 20;
const MOST_PEOPLE = 30;

/**
 * Uses `||` because trimming a blank text leaves an empty string, which `??` would let through.
 */
const textOf = (text: string | null | undefined): string | undefined => text?.trim() || undefined;
/**
 * Number.isSafeInteger converts nothing, so both 12.5 and the string '123' give undefined.
 */
const wholeOf = (value: unknown): number | undefined =>
  Number.isSafeInteger(value) ? (value as number) : undefined;

/** What films and series have in common. */
function buildMetadataSnapshotBase(input: MetadataSnapshotInput): SnapshotBase {
  // Fields are picked by name, so anything else on the input, such as the episode of a series,
  // stays out. Language and title are required and remain even if trimming empties them, since
  // only undefined is removed.
  return withoutAbsent({
    version: 1,
    language: input.language.trim(),
    title: input.title.trim(),
    originalTitle: textOf(input.originalTitle),
    plot: textOf(input.plot),
    releaseDate: textOf(input.releaseDate),
    year: wholeOf(input.year),
    durationMinutes: wholeOf(input.durationMinutes),
    genres: collectUniqueStrings(input.genres, MOST_GENRES),
    rating: Number.isFinite(input.rating) ? input.rating : undefined,
    status: textOf(input.status),
    posterUrl: sanitizeArtworkUrl(input.posterUrl),
    backdropUrl: sanitizeArtworkUrl(input.backdropUrl),
    tmdbId: wholeOf(input.tmdbId),
    providerCategoryId: textOf(input.providerCategoryId),
    cast: normalizeMetadataPeople(input.cast),
    creators: normalizeMetadataPeople(input.creators),
    enrichedAt: textOf(input.enrichedAt) ?? new Date().toISOString(),
  });
}

export function buildMovieMetadataSnapshot(input: MetadataSnapshotInput): DownloadMetadataSnapshot {
  return { ...buildMetadataSnapshotBase(input), mediaKind: 'movie' };
}

export function buildSeriesMetadataSnapshot(
  input: MetadataSnapshotInput & { episode: MetadataEpisode },
): DownloadMetadataSnapshot {
  const { title, plot, stillUrl, seasonNumber, episodeNumber } = input.episode;
  const episode = withoutAbsent({
    title: textOf(title),
    plot: textOf(plot),
    stillUrl: sanitizeArtworkUrl(stillUrl),
    seasonNumber,
    episodeNumber,
  });
  return { ...buildMetadataSnapshotBase(input), mediaKind: 'series', episode };
}

/** The first `limit` different ones; undefined when nothing is left. */
function collectUniqueStrings(values: readonly string[] | undefined, limit: number): string[] | undefined {
  // Trimming comes before the Set, or 'Drama' and 'Drama ' would count as two. The Set keeps the
  // order of first appearance, so the cut drops the last ones.
  const unique = [...new Set(values?.map((value) => value.trim()).filter(Boolean))].slice(0, limit);
  return unique.length > 0 ? unique : undefined;
}

/**
 * People of the same name are all kept, unlike equal genres, and their order stays.
 */
function normalizeMetadataPeople(
  people: readonly MetadataPerson[] | undefined,
): MetadataPerson[] | undefined {
  // Nameless entries go before the cut, so that they don't use up places among the first 30.
  const named = people?.filter(({ name }) => name.trim()).slice(0, MOST_PEOPLE);
  // Gives undefined for an empty list too, so the snapshot has no such field instead of an empty
  // one.
  if (!named?.length) return undefined;
  return named.map(({ tmdbPersonId, name, role, profileUrl }) =>
    withoutAbsent({
      tmdbPersonId: wholeOf(tmdbPersonId),
      name: name.trim(),
      role: textOf(role),
      profileUrl: sanitizeArtworkUrl(profileUrl),
    }),
  );
}

/** Of this version, and of the kind that is expected; all else counts as none. */
export function readSnapshot(
  snapshot: DownloadMetadataSnapshot | undefined,
  mediaKind: DownloadMetadataSnapshot['mediaKind'],
): DownloadMetadataSnapshot | undefined {
  // Hands back the same object, not a copy.
  return snapshot?.version === 1 && snapshot.mediaKind === mediaKind ? snapshot : undefined;
}

/**
 * Tests for undefined alone, so a rating of 0 survives. It looks at the top level only, which is
 * why the episode and each person are passed through it separately.
 */
function withoutAbsent<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;
}
