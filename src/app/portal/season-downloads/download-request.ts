/*
 * Turns what a title's page and its resolved playback hold into the parts of a download request.
 * `fileOf` covers the address, headers and origin of the file, `snapshotOf` the details kept
 * beside it. The helpers above them bring loose text, people and categories into one form; nothing
 * here keeps state or fetches anything.
 */
import type { ContentPlace } from '~common/content-place';
import type { DownloadRequest } from '~common/downloads/download';
import type { ResolvedPlayback } from '~common/playback-records';
import { readNumber, readRating, readSeconds } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import type { TitleMetadata } from '~common/title-metadata';
import type { MetadataSnapshotInput } from '~/library/downloads/metadata-snapshot';
import type { ShownTitle } from '../details/title-view.component';

/** All but the folder, which the downloads know. */
export type TitleDownloadRequest = Omit<DownloadRequest, 'downloadFolder'>;

/** Some servers give files only to players that they know. */
const USUAL_PLAYER = 'VLC/3.0.18 LibVLC/3.0.18';

/**
 * Empty parts vanish, as `flatMap` flattens the empty array: "Drama, , Crime" gives two entries,
 * and null gives none.
 */
const splitList = (text: string | null | undefined): string[] =>
  (text ?? '').split(',').flatMap((part) => part.trim() || []);

/**
 * Known people win over the names in the text, and the two are never mixed. People from the text
 * have nothing but a name.
 */
function peopleOf(known: TitleMetadata['tmdb_cast'], names: string | null | undefined) {
  if (!known?.length) return splitList(names).map((name) => ({ name }));
  return known.map(({ name, character, profileUrl, tmdbPersonId }) => ({
    name,
    role: character,
    profileUrl: profileUrl ?? undefined,
    tmdbPersonId,
  }));
}

/**
 * Undefined for a missing place and for any source but these two.
 */
function categoryOf(place: ContentPlace | undefined): string | undefined {
  if (place?.source === 'stalker') return place.categoryId;
  return place?.source === 'xtream' ? toTrimmedString(place.providerCategoryId) : undefined;
}

/** Where the file of a title comes from, with which headers, and where the title belongs. */
export function fileOf(playback: ResolvedPlayback) {
  const { streamUrl, userAgent, referer, origin, place, portalItem, portalLink } = playback;
  // `||` after trimming also replaces a user agent made of spaces alone. Referer and origin pass
  // unchanged, even when undefined.
  const headers = { userAgent: userAgent?.trim() || USUAL_PLAYER, referer, origin };
  return { url: streamUrl, headers, place, portalItem, portalLink };
}

/** What a page shows of a title, to be kept beside its file. */
export function snapshotOf(
  shown: ShownTitle,
  language: string,
  place: ContentPlace | undefined,
): MetadataSnapshotInput {
  const seconds = readSeconds(shown.duration);
  // The order matters: `shown.kept` overrides the three values above it, while those below
  // override `shown.kept`, even with undefined. A duration of 5400 seconds becomes 90 minutes; 0
  // or an unreadable one is left undefined.
  return {
    language,
    providerCategoryId: categoryOf(place),
    durationMinutes: seconds ? Math.round(seconds / 60) : undefined,
    ...shown.kept,
    title: shown.title,
    plot: shown.description ?? undefined,
    year: readNumber(shown.year),
    genres: splitList(shown.genre),
    rating: readRating(shown.rating) ?? undefined,
    posterUrl: shown.posterUrl ?? undefined,
    backdropUrl: shown.backdropUrl ?? undefined,
    cast: peopleOf(shown.tmdbCast, shown.actors),
    creators: peopleOf(shown.tmdbDirectors, shown.director),
  };
}
