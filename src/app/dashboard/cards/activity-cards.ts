/*
 * Turns history entries, favorites, additions, metadata titles and saved filters into the one card
 * shape that the rails show. Cards of collection items start from a common base, onto which each
 * builder spreads its link and extras; what is spread later wins where fields coincide. The
 * functions hold no state and read no signals themselves, so a card is a snapshot of its arguments
 * and has to be built again when they change.
 */
import type { PlaybackPosition } from '~common/players/player-records';
import type { TitleMatch } from '~common/portals/xtream-records';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { facetSelectionName } from '~/collections/browse/facet-name';
import type { SavedFilter } from '~/collections/browse/saved-filters.service';
import type { Translator } from '~/core/locale/translator';
import { shownTypeOf, type UnifiedCollectionItem } from '~/library/collections/collection-item';
import { buildCollectionItemLink } from '~/library/links/collection-links';
import { buildXtreamItemLink, type ItemLink } from '~/library/links/source-links';
import type { DiscoveredTitle, TrendingTitle } from '~/library/metadata/tmdb-lists';
import { formatRating } from '~/widgets/grid/grid-item';
import type { MatchedTitle } from '../recommendations/recommendation-rules';
import {
  type DashboardRailCard,
  remainingTimeLabel,
  seasonEpisodeBadge,
  watchProgressPercent,
} from './dashboard-rail-card';

const TYPE_ICONS = { live: 'live_tv', movie: 'movie', series: 'video_library' } as const;

export function favoriteCard(item: UnifiedCollectionItem): DashboardRailCard {
  return { ...itemCard(item), ...buildCollectionItemLink('favorites', item) };
}

/** Only identifies a series: it goes on where the user asks for it. */
export function recentCard(
  item: UnifiedCollectionItem,
  position: PlaybackPosition | null = null,
): DashboardRailCard {
  // For an episode left at 60 of 600 seconds this gives 10 percent and 9 minutes remaining.
  // Without a position, progress, badge and label are all null.
  return {
    ...itemCard(item),
    ...buildCollectionItemLink('recent', item),
    watchProgress: watchProgressPercent(position),
    episodeBadge: seasonEpisodeBadge(position),
    remainingLabel: remainingTimeLabel(position),
  };
}

export function addedCard(item: UnifiedCollectionItem): DashboardRailCard {
  const subtitle = sanitizePlaylistTitle(item.playlistName);
  return { ...itemCard(item), ...addedItemLink(item), subtitle };
}

/** A title that no source has leads to the search. */
export function metadataCard({
  title,
  match,
}: MatchedTitle<DiscoveredTitle | TrendingTitle>): DashboardRailCard {
  const { mediaType, tmdbId, title: name, year, rating, posterUrl } = title;
  const contentType = mediaType === 'tv' ? 'series' : 'movie';
  // A missing year, a rating of 0 and a missing match are all falsy and filtered out before
  // joining, so no separator is left dangling.
  const facts = [
    year,
    rating && `★ ${formatRating(rating)}`,
    match && sanitizePlaylistTitle(match.playlistName),
  ];
  // The media type belongs in the id because TMDB numbers films and series separately, so one of
  // each can have the same number.
  return {
    id: `${mediaType}-${tmdbId}`,
    title: name,
    subtitle: facts.filter(Boolean).join(' · '),
    imageUrl: posterUrl,
    icon: TYPE_ICONS[contentType],
    contentType,
    ...(match ? matchLink(match) : { link: ['/workspace/search'], queryParams: { q: name } }),
  };
}

export function savedFilterCard({ id, selection }: SavedFilter, translate: Translator): DashboardRailCard {
  const queryParams = { filter: id };
  // The title is translated here and stays a plain string, so a change of language needs a new
  // card.
  return {
    id,
    title: facetSelectionName(selection, translate),
    icon: 'filter_list',
    link: ['/workspace/browse'],
    queryParams,
  };
}

/** Opens a newly added title or channel in its account. */
export function addedItemLink(item: UnifiedCollectionItem): ItemLink {
  const { playlistId, contentType: type, categoryId, xtreamId: itemId } = item;
  return buildXtreamItemLink({ playlistId, type, categoryId, itemId });
}

function matchLink({ playlistId, type, categoryId, xtreamId: itemId }: TitleMatch): ItemLink {
  return buildXtreamItemLink({ playlistId, type, categoryId, itemId });
}

function itemCard(item: UnifiedCollectionItem) {
  const { uid, contentType, name, posterUrl, logo } = item;
  const shownType = shownTypeOf(item);
  // The icon follows the shown type, while the id and contentType keep the item's own, since the
  // two types can differ. An empty poster address falls back to the logo too, which ?? would not
  // do.
  return {
    id: `${contentType}:${uid}`,
    title: name,
    imageUrl: posterUrl || logo,
    icon: TYPE_ICONS[shownType],
    contentType,
    shownType,
  };
}
