/*
 * Builds the rails of the dashboard as one signal and tells how far down the list they are
 * settled. Lists from the activity, recommendation and filter services are each mapped to cards in
 * a computed of their own; a last computed joins them with labels, counts and links and leaves out
 * what the settings switch off. For channels there is also a way back: the places in sight become
 * uids for the guide service, whose answers are then merged into the channel cards. The rails have
 * to be created in an injection context, as the services are injected there.
 */
import { computed, inject, type Signal } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { ContentType } from '~common/portals/xtream-records';
import type { DashboardRailsSettings } from '~common/settings/app-settings';
import { SavedFiltersService } from '~/collections/browse/saved-filters.service';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { sourcesOfNamesakes } from '~/library/collections/namesakes';
import { buildCollectionViewState } from '~/library/links/collection-links';
import { DashboardDataService } from './activity/dashboard-data.service';
import { addedCard, favoriteCard, metadataCard, recentCard, savedFilterCard } from './cards/activity-cards';
import { DashboardCardActions } from './cards/card-actions';
import type { DashboardRailCard } from './cards/dashboard-rail-card';
import type { DashboardRailLayout } from './cards/dashboard-rail.component';
import { DashboardLiveEpgService } from './now-playing/dashboard-live-epg.service';
import { DashboardRecommendationsService } from './recommendations/dashboard-recommendations.service';
import { DashboardTrendingService } from './recommendations/dashboard-trending.service';

export interface DashboardRail {
  id: string;
  /** Absent: it can't be switched off. */
  setting?: keyof DashboardRailsSettings;
  /** Translated already. */
  label: string;
  layout?: DashboardRailLayout;
  cards?: readonly DashboardRailCard[];
  /** In place of cards. */
  playlists?: readonly PlaylistMeta[];
  /**
   * Taken from a whole list and not from the cards, so it may be greater than MOST_CARDS.
   */
  totalCount?: number;
  seeAll?: { link: readonly string[]; state?: Record<string, unknown> };
  /** The first answer is awaited. */
  isLoading?: boolean;
  /** Stands in the place of the rail when there is nothing on it. */
  empty?: { icon: string; titleKey: string; textKey: string };
  /** Told which cards the user sees, by their places. */
  onSeen?: (places: readonly number[]) => void;
}

/** Of one rail; the pages behind "See all" have the rest. */
export const MOST_CARDS = 20;

/**
 * Both lists default to empty, so a rail that has neither counts as one without content. Whether
 * it still loads plays no part here.
 */
export function hasContent({ cards = [], playlists = [] }: DashboardRail): boolean {
  return cards.length > 0 || playlists.length > 0;
}

/**
 * Those down to the first that is still awaited: what the user looks at is moved by none that comes later, or that turns
 * out to be empty.
 */
export function settledRails(rails: readonly DashboardRail[]): readonly DashboardRail[] {
  // A rail that loads again while it still has cards is not awaited, so a refresh doesn't take
  // away what is below it. With a full, an awaited and another full rail the index is 1, and only
  // the first is returned; if the very first is awaited, the result is empty.
  const awaited = rails.findIndex((rail) => rail.isLoading && !hasContent(rail));
  // Without an awaited rail findIndex gives -1, which slice would take as "all but the last";
  // hence the check.
  return awaited < 0 ? rails : rails.slice(0, awaited);
}

/** The rails that the user wants, in their order, also those without content. */
export function createDashboardRails(): Signal<readonly DashboardRail[]> {
  const data = inject(DashboardDataService);
  const settings = inject(SettingsStore);
  const liveEpg = inject(DashboardLiveEpgService);
  const recommendations = inject(DashboardRecommendationsService);
  const trending = inject(DashboardTrendingService);
  const savedFilters = inject(SavedFiltersService);
  const cardActions = inject(DashboardCardActions);
  const translate = injectTranslator();

  // Cuts before it maps, so at most 20 cards are made however long the list is. Signals that
  // toCard reads are tracked by the computed too, so the cards of this list are made anew when one
  // of them changes.
  const cardsOf = <Item>(items: () => readonly Item[], toCard: (item: Item) => DashboardRailCard) =>
    computed(() => items().slice(0, MOST_CARDS).map(toCard));
  // Like cardsOf, but with a subtitle for each item, looked up by its uid.
  const activityCardsOf = (
    items: () => readonly UnifiedCollectionItem[],
    toCard: (item: UnifiedCollectionItem) => DashboardRailCard,
  ) => {
    // Gets the same first 20 items that are shown, so an item further down has no influence on the
    // subtitles. As a computed of its own it isn't worked out again for each card, nor when only
    // the programme of a channel changes.
    const sources = computed(() => sourcesOfNamesakes(items().slice(0, MOST_CARDS)));
    // The subtitle stands after the spread, so it replaces one set by toCard, even with undefined
    // where nothing is found for the uid.
    return cardsOf(items, (item) => ({ ...toCard(item), subtitle: sources().get(item.uid) }));
  };
  // The order matters, as later fields win: the logo replaces the image of the card, then come the
  // details of the guide, and the state is set last. Where the guide has no details, the spread
  // adds nothing.
  const withProgramme = (item: UnifiedCollectionItem, card: DashboardRailCard): DashboardRailCard => ({
    ...card,
    imageUrl: liveEpg.logoOf(item),
    ...liveEpg.detailsOf(item),
    nowPlayingState: liveEpg.isAwaited(item) ? 'pending' : null,
  });
  // The rail name keeps the channels in sight of one rail apart from those of the other. Places
  // fit the whole list, although the rail shows only a part of it, because the cards are its first
  // items in unchanged order. The list is read when a report comes in, not when the function is
  // made, and a place without a channel is dropped.
  const tellSeen = (rail: string, channels: () => readonly UnifiedCollectionItem[]) => {
    return (places: readonly number[]): void =>
      liveEpg.setInSight(
        rail,
        places.flatMap((place) => channels()[place]?.uid ?? []),
      );
  };

  // Each list on its own, so that the clock makes only those anew that show the time.
  const watched = activityCardsOf(data.unfinishedTitles, (item) => ({
    ...recentCard(item, data.positions.of(item)),
    actions: cardActions.ofWatchedTitle(item),
  }));
  const favoriteChannels = activityCardsOf(data.favoriteChannels, (item) =>
    withProgramme(item, favoriteCard(item)),
  );
  const recentChannels = activityCardsOf(data.recentChannels, (item) =>
    withProgramme(item, recentCard(item)),
  );
  const favoriteTitles = activityCardsOf(data.favoriteTitles, favoriteCard);
  const added = cardsOf(data.added.items, addedCard);
  const recommended = cardsOf(recommendations.items, metadataCard);
  const trendingTitles = cardsOf(trending.items, metadataCard);
  // Unlike the other lists this one isn't cut at MOST_CARDS.
  const filters = computed(() => savedFilters.all().map((filter) => savedFilterCard(filter, translate)));

  // Runs again when any signal read in it changes, a label or a loading flag included. The rail
  // objects are new then, but the card arrays stay the same ones as long as their own computed
  // values haven't changed.
  return computed(() => {
    const text = (name: string, params?: Record<string, string>): string =>
      translate(`WORKSPACE.DASHBOARD.${name}`, params);
    // If there is a seed, its title goes into the label of the recommendations; otherwise the
    // plain label is used.
    const seed = recommendations.onlySeed();
    const rails: DashboardRail[] = [
      {
        id: 'watched',
        setting: 'continueWatching',
        label: text('CONTINUE_WATCHING'),
        cards: watched(),
        totalCount: data.recentTitles().length,
        seeAll: seeAllOf('recent', watched()[0]?.contentType),
        isLoading: !data.recent.isLoaded(),
      },
      {
        id: 'favorite-channels',
        setting: 'liveFavorites',
        label: text('LIVE_FAVORITES'),
        layout: 'channel',
        cards: favoriteChannels(),
        totalCount: data.favoriteChannels().length,
        seeAll: seeAllOf('favorites', 'live'),
        empty: {
          icon: 'star_border',
          titleKey: 'WORKSPACE.GLOBAL_FAVORITES.EMPTY_TITLE',
          textKey: 'WORKSPACE.GLOBAL_FAVORITES.EMPTY_HINT',
        },
        onSeen: tellSeen('favorites', data.favoriteChannels),
        isLoading: !data.favorites.isLoaded(),
      },
      {
        id: 'recent-channels',
        setting: 'recentlyWatchedLive',
        label: text('RECENTLY_WATCHED_LIVE_TV'),
        layout: 'channel',
        cards: recentChannels(),
        totalCount: data.recentChannels().length,
        seeAll: seeAllOf('recent', 'live'),
        onSeen: tellSeen('recent', data.recentChannels),
      },
      {
        id: 'favorite-titles',
        setting: 'favoriteMoviesAndSeries',
        label: text('FAVORITE_MOVIES_AND_SERIES'),
        cards: favoriteTitles(),
        totalCount: data.favoriteTitles().length,
        seeAll: seeAllOf('favorites', favoriteTitles().some(isMovie) ? 'movie' : 'series'),
      },
      {
        id: 'sources',
        setting: 'recentSources',
        label: text('RECENT_SOURCES'),
        playlists: data.recentPlaylists(),
        totalCount: data.playlists().length,
        seeAll: { link: ['/workspace/sources'] },
      },
      {
        id: 'added',
        setting: 'xtreamRecentlyAdded',
        label: text('XTREAM_RECENTLY_ADDED'),
        cards: added(),
        isLoading: !data.added.isLoaded(),
      },
      {
        id: 'recommended',
        setting: 'tmdbRecommendations',
        label: seed ? text('TMDB_RECOMMENDED_BECAUSE', { title: seed }) : text('TMDB_RECOMMENDED'),
        cards: recommended(),
        isLoading: recommendations.isLoading(),
      },
      {
        id: 'trending',
        setting: 'tmdbTrending',
        label: text('TMDB_TRENDING'),
        cards: trendingTitles(),
        isLoading: trending.isLoading(),
      },
      { id: 'filters', label: text('SAVED_FILTERS'), layout: 'tile', cards: filters() },
    ];
    // A rail without a setting stays whatever the settings are, as the saved filters do. The
    // filter keeps the order of the array above, which is the order on the page.
    const isOn = settings.dashboardRails();
    return rails.filter(({ setting }) => !setting || isOn[setting]);
  });
}

/**
 * One film among the favourite cards is enough for "See all" to open on films; without any, it
 * opens on series.
 */
const isMovie = ({ contentType }: DashboardRailCard): boolean => contentType === 'movie';

/** The page of all sources opens on what the rail shows, whichever source was used last. */
function seeAllOf(mode: 'favorites' | 'recent', selectedContentType: ContentType = 'movie') {
  // The default content type also steps in when undefined is passed, as happens while there is no
  // watched card to take it from: the page then opens on films.
  return {
    link: [`/workspace/global-${mode}`],
    state: { collectionViewState: buildCollectionViewState({ selectedContentType, scope: 'all' }) },
  };
}
