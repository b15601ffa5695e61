import type { IsoText } from '~common/iso-text';
import type { XtreamVodDetails } from '~common/portals/xtream-answers';
import { titleYear, yearFromReleaseOrTitle } from '~common/text/years';
import { commonTitleLanguage } from '~/library/matching/title-keys';
import {
  applyVodInfoMetadata,
  readVodInfoMetadata,
  trimmedOrNull,
  type VodInfoMetadata,
} from './vod-info-metadata';

/** One fact about a copy, as it is shown. */
export interface SourceTag {
  value: string;
  /** `parsed` is guessed from the title, `api` comes from the provider's details. */
  provenance: 'parsed' | 'api';
}

/** One copy of a film in one playlist. */
export interface VodSourceCandidate {
  /** See `buildVodSourceId`. */
  id: string;
  playlistId: string;
  playlistName: string;
  portalType: 'xtream' | 'stalker' | 'm3u';
  /** The provider's id of the film. */
  contentId: number;
  rawTitle: string;
  /** Fuzzy: equal only without the year in the title. */
  matchConfidence: 'exact' | 'fuzzy';
  year: number | null;
  posterUrl?: string;
  quality?: SourceTag;
  codec?: SourceTag;
  container?: SourceTag;
  audio?: SourceTag;
  audioLanguage?: SourceTag;
  /** The one language that the names of its categories agree on. */
  categoryLanguage: string | null;
}

/** By what the copies of a film were found. */
export type VodMatchKind = 'title-year' | 'tmdb';

/** Whether a stream answered when it was asked. */
export interface StreamProbeResult {
  status: 'ok' | 'fail' | 'unknown';
  httpStatus?: number;
  latencyMs?: number;
  probedAt?: IsoText;
}

/** A copy as the list of copies shows it. */
export interface VodSourceEntry extends VodSourceCandidate {
  isActive: boolean;
  /** The one the user prefers. */
  isPinned: boolean;
  isTried: boolean;
  probe: StreamProbeResult | { status: 'idle' | 'probing' };
}

/** The film on screen, whose copies are looked for. */
export interface MultiSourceMovie {
  playlistId: string;
  playlistName: string;
  contentId: number;
  title: string;
  year: number | null;
  /** As the provider gives it. */
  tmdbId?: string | number | null;
  categoryName: string | null;
  /** Absent until the provider's details are there. */
  metadata?: VodInfoMetadata;
}

export function buildVodSourceId(
  copy: Pick<VodSourceCandidate, 'playlistId' | 'portalType' | 'contentId'>,
): string {
  return `${copy.playlistId}:${copy.portalType}:${copy.contentId}`;
}

/** Null when the film has no id or no title. */
export function buildMultiSourceMovie(film: {
  playlistId: string | null | undefined;
  playlistName: string | null | undefined;
  vodId: number;
  vodInfo: XtreamVodDetails | null | undefined;
  /** Its entry in the catalogue. */
  catalogItem: { title?: string | null; name?: string | null } | null | undefined;
  categoryName: string | null | undefined;
  containerExtension: string | null | undefined;
}): MultiSourceMovie | null {
  const { playlistId, vodId, vodInfo, catalogItem } = film;
  const title = [vodInfo?.name, catalogItem?.title, catalogItem?.name].map(trimmedOrNull).find(Boolean);
  if (!playlistId || !Number.isFinite(vodId) || vodId <= 0 || !title) return null;
  return {
    playlistId,
    playlistName: trimmedOrNull(film.playlistName) ?? playlistId,
    contentId: vodId,
    title,
    year: yearFromReleaseOrTitle(vodInfo?.releasedate) ?? titleYear(title),
    tmdbId: vodInfo?.tmdb_id,
    categoryName: film.categoryName ?? null,
    ...(vodInfo && {
      metadata: readVodInfoMetadata({
        info: vodInfo,
        movie_data: { container_extension: film.containerExtension },
      }),
    }),
  };
}

/** The film on screen as one of its own copies. */
export function toRouteVodSource(movie: MultiSourceMovie): VodSourceCandidate {
  const { playlistId, playlistName, contentId, title, year, metadata } = movie;
  const copy: VodSourceCandidate = {
    id: buildVodSourceId({ playlistId, portalType: 'xtream', contentId }),
    playlistId,
    playlistName,
    portalType: 'xtream',
    contentId,
    rawTitle: title,
    matchConfidence: 'exact',
    year,
    categoryLanguage: categoryLanguageOf(movie),
  };
  return metadata ? applyVodInfoMetadata(copy, metadata) : copy;
}

function categoryLanguageOf({ categoryName }: Pick<MultiSourceMovie, 'categoryName'>): string | null {
  return categoryName ? commonTitleLanguage([categoryName]) : null;
}
