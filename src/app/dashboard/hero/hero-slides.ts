import type { ContentType } from '~common/portals/xtream-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { ItemLink } from '~/library/links/source-links';
import type { CardText, DashboardRailCard } from '../cards/dashboard-rail-card';

export type HeroKind = 'continue' | 'live' | 'favorite' | 'added' | 'recent';

/** One title chosen for the hero, and why. */
export interface DashboardHeroSlideSource {
  kind: HeroKind;
  item: UnifiedCollectionItem;
}

export interface DashboardHeroAction extends ItemLink {
  labelKey: string;
  icon: string;
  queryParams?: Record<string, string>;
  remainingLabel?: CardText | null;
}

export interface DashboardHeroSlide {
  id: string;
  contentType: ContentType;
  title: string;
  typeLabelKey: string;
  /** Why it is here, or of a card its second line. */
  reasonKey?: string;
  reason?: string;
  /** Short facts, translated already. */
  facts: readonly string[];
  programmeTitle?: string | null;
  description?: string | null;
  /** In percent. */
  progress?: number | null;
  backdropUrl?: string | null;
  posterUrl?: string | null;
  actions: readonly DashboardHeroAction[];
}

const MOST_SLIDES = 4;

/**
 * The titles to feature: what was begun, what runs now, a favourite, something new, and then more of each. While a channel
 * may still turn out to show something, its place is kept free, so that it pushes out nothing.
 */
export function selectHeroSlideSources({
  begun,
  live,
  awaitsLive,
  favorites,
  added,
  latest,
}: {
  begun: readonly UnifiedCollectionItem[];
  live: UnifiedCollectionItem | undefined;
  awaitsLive: boolean;
  favorites: readonly UnifiedCollectionItem[];
  added: readonly UnifiedCollectionItem[];
  latest: UnifiedCollectionItem | undefined;
}): DashboardHeroSlideSource[] {
  const chosen = new Map<string, DashboardHeroSlideSource>();
  const limit = awaitsLive && !live ? MOST_SLIDES - 1 : MOST_SLIDES;
  const take = (kind: HeroKind, item: UnifiedCollectionItem | undefined): void => {
    const key = item && `${item.contentType}:${item.uid}`;
    if (key && chosen.size < limit && !chosen.has(key)) chosen.set(key, { kind, item });
  };
  const rounds = Math.max(1, begun.length, favorites.length, added.length);
  for (let round = 0; round < rounds && chosen.size < limit; round++) {
    take('continue', begun[round]);
    if (round === 0) take('live', live);
    take('favorite', favorites[round]);
    take('added', added[round]);
  }
  if (chosen.size === 0) take(latest?.contentType === 'live' ? 'live' : 'recent', latest);
  return [...chosen.values()];
}

const TYPE_LABEL_KEYS: Record<ContentType, string> = {
  live: 'WORKSPACE.DASHBOARD.TYPE_LIVE',
  movie: 'WORKSPACE.DASHBOARD.TYPE_MOVIE',
  series: 'WORKSPACE.DASHBOARD.TYPE_SERIES',
};

export function typeLabelKey(type: ContentType): string {
  return TYPE_LABEL_KEYS[type];
}

const WATCH_LIVE = { labelKey: 'WORKSPACE.DASHBOARD.HERO_WATCH_LIVE', icon: 'play_arrow' };
const PLAY = { labelKey: 'XTREAM.PLAY', icon: 'play_arrow' };
export const SHOW_DETAILS = { labelKey: 'WORKSPACE.DASHBOARD.HERO_DETAILS', icon: 'info' };

/** What stands among channels plays at once, others have a page. */
export function openingAction(contentType: ContentType, shownType: ContentType) {
  if (contentType !== 'live') return SHOW_DETAILS;
  return shownType === 'live' ? WATCH_LIVE : PLAY;
}

/** The card on which the remote control rests. */
export function buildPreviewSlide(card: DashboardRailCard): DashboardHeroSlide {
  const { id, title, subtitle, imageUrl, contentType = 'movie', link, address, queryParams, state } = card;
  const { shownType = contentType } = card;
  const action = openingAction(contentType, shownType);
  return {
    id: `focus-preview:${id}`,
    contentType: shownType,
    title,
    typeLabelKey: typeLabelKey(shownType),
    ...(subtitle ? { reason: subtitle } : { reasonKey: SHOW_DETAILS.labelKey }),
    facts: [],
    posterUrl: imageUrl,
    actions: [{ ...action, link, address, queryParams, state }],
  };
}
