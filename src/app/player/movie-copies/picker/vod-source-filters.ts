/*
 * Decides which copies of a film pass the chosen filters, which languages there are to choose
 * from, and how the copies are grouped by playlist. All of it is computed from the arguments
 * alone, and the lists passed in are left unchanged.
 */
import { itemAudioLanguage } from '~/library/matching/title-keys';
import type { VodSourceCandidate, VodSourceEntry } from '../vod-source';

export interface VodSourceFilters {
  availableOnly: boolean;
  hdOnly: boolean;
  /** Null for all. */
  language: string | null;
}

export const DEFAULT_VOD_SOURCE_FILTERS: VodSourceFilters = {
  availableOnly: false,
  hdOnly: false,
  language: null,
};

/** The copies in one playlist. */
export interface VodSourceGroup {
  playlistId: string;
  /** Stands for the others: the one that plays, else the first. */
  primary: VodSourceEntry;
  sources: VodSourceEntry[];
}

export function hasActiveVodSourceFilters({ availableOnly, hdOnly, language }: VodSourceFilters): boolean {
  return availableOnly || hdOnly || language !== null;
}

export function matchesVodSourceFilters(source: VodSourceEntry, filters: VodSourceFilters): boolean {
  const { availableOnly, hdOnly, language } = filters;
  // A filter that is off lets every copy through. Copies that are unchecked or still being checked
  // do not count as available.
  return (
    (!availableOnly || source.probe.status === 'ok') &&
    (!hdOnly || isHd(source)) &&
    (language === null || itemAudioLanguage(source) === language)
  );
}

function isHd({ quality }: VodSourceCandidate): boolean {
  // "1080p" gives 1080 and passes, "720p" does not. A missing quality gives NaN, for which the
  // comparison is false.
  return Number(/^(\d{3,4})[pi]$/i.exec(quality?.value ?? '')?.[1]) >= 1080;
}

export function vodSourceLanguages(sources: readonly VodSourceCandidate[]): string[] {
  // Each language once, in order of first appearance. Copies without a known language add none.
  return [...new Set(sources.map(itemAudioLanguage))].filter((language) => language !== null);
}

/** In the order in which the playlists appear. */
export function groupVodSourcesByPlaylist(sources: readonly VodSourceEntry[]): VodSourceGroup[] {
  // A Map keeps the order of insertion, and a group has at least one copy, so there is a first one
  // to fall back on.
  const groups = Map.groupBy(sources, ({ playlistId }) => playlistId);
  return [...groups].map(([playlistId, copies]) => ({
    playlistId,
    primary: copies.find(({ isActive }) => isActive) ?? copies[0],
    sources: copies,
  }));
}
