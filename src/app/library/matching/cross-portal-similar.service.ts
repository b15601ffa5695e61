/*
 * Looks up recommended titles in the Xtream catalogues with one query for the whole list and keeps
 * every copy found of each. Category locks are not applied at that stage: results have to pass
 * through `visible` before they are shown, which picks another copy where the first is locked.
 * Since it works on the kept copies, it can run again after a lock changes without a new query.
 */
import { inject, Injectable } from '@angular/core';
import type { TitleMatch } from '~common/portals/xtream-records';
import type { SoughtNames } from './title-index';
import { findTitleMatches, indexTitleMatches } from './title-match-index';
import { TitleMatchService } from './title-match.service';

/** A recommended title that some source has. */
export interface CrossPortalSimilarItem {
  /**
   * Title, poster and year are those of the recommendation, not of the copy.
   */
  title: string;
  posterUrl: string | null;
  year: number | null;
  match: TitleMatch;
  /** All copies, `match` among them. */
  candidates: TitleMatch[];
}

/**
 * The type keeps a film and a series with the same number apart, the playlist equal numbers of two
 * sources.
 */
const identityOf = ({ playlistId, type, xtreamId }: TitleMatch): string =>
  `${playlistId}::${type}::${xtreamId}`;

/** Finds recommended titles in all Xtream sources. */
@Injectable({ providedIn: 'root' })
export class CrossPortalSimilarService {
  private readonly titleMatches = inject(TitleMatchService);

  get isAvailable(): boolean {
    return this.titleMatches.isAvailable;
  }

  async matchRecommendations(
    recommendations: readonly (SoughtNames & { posterUrl?: string | null })[],
    type: TitleMatch['type'],
    { excludePlaylistId, limit = 12 }: { excludePlaylistId?: string; limit?: number } = {},
  ): Promise<CrossPortalSimilarItem[]> {
    // Resolves to an empty list after a failure, so this method then finds nothing instead of
    // throwing.
    const matches = await this.titleMatches.matchTitles(recommendations);
    const index = indexTitleMatches(matches.filter(({ playlistId }) => playlistId !== excludePlaylistId));
    const items = recommendations.flatMap((recommended) => {
      const { title, posterUrl = null, year = null } = recommended;
      const candidates = findTitleMatches(recommended, type, index);
      return candidates.length > 0 ? [{ title, posterUrl, year, match: candidates[0], candidates }] : [];
    });
    // Repeats go before the cut, so they do not use up places within the limit.
    return withoutRepeats(items).slice(0, limit);
  }

  /** With visible copies in place of those that the parental lock withholds. */
  visible(items: readonly CrossPortalSimilarItem[]): CrossPortalSimilarItem[] {
    const visibleItems = items.flatMap((item) => {
      // Filtering keeps the order, so this is the likeliest copy still visible. An item with none
      // is dropped.
      const [match] = this.titleMatches.visibleMatches(item.candidates);
      return match ? [{ ...item, match }] : [];
    });
    // Replacing can create new repeats: with copies [x, z] and [y, z] and both x and y locked, two
    // items end up at z.
    return withoutRepeats(visibleItems);
  }

  buildLink({ match }: CrossPortalSimilarItem): (string | number)[] {
    const section = match.type === 'movie' ? 'vod' : 'series';
    // Uses `categoryId`, while the lock goes by `providerCategoryId`; the two numbers can differ.
    return ['/workspace/xtreams', match.playlistId, section, match.categoryId, match.xtreamId];
  }
}

function withoutRepeats(items: CrossPortalSimilarItem[]): CrossPortalSimilarItem[] {
  const identities = items.map(({ match }) => identityOf(match));
  // Keeps an item only at the first position of its identity.
  return items.filter((_, at) => identities.indexOf(identities[at]) === at);
}
