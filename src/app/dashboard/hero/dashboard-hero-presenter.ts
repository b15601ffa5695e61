/*
 * Turns the user's activity into the slides of the hero. Once all activity is loaded, a computed
 * picks the sources, and a second one makes a slide of each with texts, picture and links. An
 * effect asks the metadata service about the chosen titles; the answers land in a map that the
 * slides read, so a slide first shows what the item itself knows and is filled in later. Channel
 * slides take their texts from the guide service instead.
 */
import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { readYear } from '~common/portals/fields';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { injectTranslator } from '~/core/locale/translator';
import { stalkerItemTmdbMeta } from '~/core/portals/portal-items';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { shownTypeOf, type UnifiedCollectionItem } from '~/library/collections/collection-item';
import { buildCollectionItemLink } from '~/library/links/collection-links';
import { tmdbBackdropUrl } from '~/library/metadata/artwork';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { tmdbRating, tmdbReleaseDate, type TmdbTitleDetails } from '~/library/metadata/tmdb-records';
import { SOURCE_TYPE_KEYS } from '~/sources/source-summaries.service';
import { formatRating } from '~/widgets/grid/grid-item';
import { DashboardDataService } from '../activity/dashboard-data.service';
import { resumeTarget } from '../activity/watch-positions';
import { addedItemLink } from '../cards/activity-cards';
import { remainingTimeLabel, seasonEpisodeBadge, watchProgressPercent } from '../cards/dashboard-rail-card';
import { DashboardLiveEpgService } from '../now-playing/dashboard-live-epg.service';
import { findTitleDetails, tmdbLookupIdentity } from '../recommendations/tmdb-lookup';
import {
  type DashboardHeroAction,
  type DashboardHeroSlide,
  type DashboardHeroSlideSource,
  type HeroKind,
  openingAction,
  selectHeroSlideSources,
  SHOW_DETAILS,
  typeLabelKey,
} from './hero-slides';

const REASON_KEYS: Record<HeroKind, string> = {
  continue: 'WORKSPACE.DASHBOARD.CONTINUE_WATCHING',
  live: 'WORKSPACE.DASHBOARD.HERO_FAVORITE_CHANNEL',
  favorite: 'WORKSPACE.DASHBOARD.HERO_FAVORITE',
  added: 'WORKSPACE.DASHBOARD.HERO_RECENTLY_ADDED',
  recent: 'WORKSPACE.DASHBOARD.RECENTLY_WATCHED',
};
/**
 * Up to three favourites stand before up to two recent channels, so a favourite with a known
 * programme is preferred to a recent channel.
 */
const FAVORITE_CANDIDATES = 3;
const RECENT_CANDIDATES = 2;
const MOST_GENRES = 2;

/** What the hero shows: the titles of the user's own activity, with what guide and metadata service know of them. */
@Injectable()
export class DashboardHeroPresenter {
  private readonly data = inject(DashboardDataService);
  private readonly liveEpg = inject(DashboardLiveEpgService);
  private readonly tmdb = inject(TmdbEnrichmentService);
  private readonly settings = inject(SettingsStore);
  private readonly translate = injectTranslator();

  /** Of the metadata service, by language and title; null where it knows nothing. */
  private readonly details = signal<ReadonlyMap<string, TmdbTitleDetails | null>>(new Map());
  /**
   * An entry is made before the request goes out, so a second run of the effect, or another item
   * with the same key, asks nothing twice. Entries are never removed: a title about which nothing
   * was found isn't asked about again while this presenter lives.
   */
  private readonly asked = new Set<string>();

  readonly isShown = computed(() => this.settings.dashboardRails().hero);
  /** Channels that may be featured. */
  readonly liveCandidates = computed(() =>
    this.isShown()
      ? [
          ...this.data.favoriteChannels().slice(0, FAVORITE_CANDIDATES),
          ...this.data.recentChannels().slice(0, RECENT_CANDIDATES),
        ]
      : [],
  );
  /** Whether it keeps the place that it has now, with slides or until they come. */
  readonly isPlaced = computed(() => !this.isShown() || this.data.hasActivity() || this.data.isLoaded());
  private readonly sources = computed(() => {
    // All has to be known that decides about the order.
    if (!this.isShown() || !this.data.isLoaded()) return [];
    // This only takes the members off the service. They are called below, inside the computed,
    // which is what makes it follow them.
    const { unfinishedTitles, favoriteTitles, recent, added } = this.data;
    // The live slide is the first candidate whose programme title is known. The flag beside it
    // says whether the guide is still awaited for a candidate, so that "none" can be told from
    // "not yet". If nothing was watched so far, the first favourite channel stands in as the
    // latest item.
    return selectHeroSlideSources({
      begun: unfinishedTitles(),
      live: this.liveCandidates().find((channel) => this.liveEpg.detailsOf(channel)?.nowPlayingTitle),
      awaitsLive: this.liveCandidates().some((channel) => this.liveEpg.isAwaited(channel)),
      favorites: favoriteTitles(),
      added: added.items().filter(({ contentType }) => contentType !== 'live'),
      latest: recent.items()[0] ?? this.data.favoriteChannels()[0],
    });
  });
  readonly slides = computed(() => this.sources().map((source) => this.toSlide(source)));

  constructor() {
    effect(() => {
      // While the service is switched off nothing is marked as asked, so the titles are still
      // asked about once it is switched on.
      if (!this.tmdb.isEnabled()) return;
      const titles = this.sources().filter(({ item }) => item.contentType !== 'live');
      // The keys are made here, outside untracked, so that the effect also follows the language
      // and asks again under new keys when it changes.
      const missing = titles.map(({ item }) => ({ item, key: this.keyOf(item) }));
      // Up to its first await the request runs within the effect. Signals read on that way would
      // become dependencies and start the effect again for no reason.
      untracked(() => missing.forEach(({ item, key }) => void this.ask(item, key)));
    });
  }

  private async ask(item: UnifiedCollectionItem, key: string): Promise<void> {
    if (this.asked.has(key)) return;
    this.asked.add(key);
    const details = await findTitleDetails(this.tmdb, item);
    // A copy, because the signal notifies only for a new reference. It is built from the map as it
    // is at that moment, so answers that arrive in any order don't overwrite each other.
    this.details.update((known) => new Map(known).set(key, details));
  }

  /**
   * With the language in the key, texts in the former language are no longer found after a change,
   * yet are there at once when the user changes back.
   */
  private keyOf(item: UnifiedCollectionItem): string {
    return `${this.tmdb.language()} ${tmdbLookupIdentity(item)}`;
  }

  private toSlide(source: DashboardHeroSlideSource): DashboardHeroSlide {
    const { kind, item } = source;
    const { uid, contentType } = item;
    // The shown type goes into the slide and its labels, whereas the raw content type goes into
    // the id and decides between guide and metadata.
    const shownType = shownTypeOf(item);
    // A live source comes from the candidates, so one that isn't among the favourites is a recent
    // channel. It then gets the reason and the link of a recent item. The comparison is by
    // identity, not by uid.
    const isRecentChannel = kind === 'live' && !this.data.favoriteChannels().includes(item);
    return {
      id: `${kind}:${contentType}:${uid}`,
      contentType: shownType,
      typeLabelKey: typeLabelKey(shownType),
      reasonKey: REASON_KEYS[isRecentChannel ? 'recent' : kind],
      posterUrl: contentType === 'live' ? this.liveEpg.logoOf(item) : (item.posterUrl ?? item.logo),
      actions: this.actionsOf(source, isRecentChannel),
      ...(contentType === 'live' ? this.channelTexts(item) : this.titleTexts(item)),
    };
  }

  /**
   * Where the guide knows nothing, the programme fields stay undefined and the facts come down to
   * the source.
   */
  private channelTexts(item: UnifiedCollectionItem) {
    const now = this.liveEpg.detailsOf(item);
    return {
      title: channelDisplayName(item.name, this.settings.stripCountryPrefix()),
      facts: this.facts(now?.nowPlayingTimeRange, now?.nowPlayingCategory, this.sourceOf(item)),
      programmeTitle: now?.nowPlayingTitle,
      description: now?.nowPlayingDescription,
      progress: now?.nowPlayingProgress,
    };
  }

  private titleTexts(item: UnifiedCollectionItem) {
    const position = this.data.positions.of(item);
    // Undefined means that no answer has come yet, null that nothing is known or the service is
    // off. Both lead to the item's own data below, and switching the service off also hides
    // answers that are already in the map.
    const details = this.tmdb.isEnabled() ? this.details().get(this.keyOf(item)) : null;
    const rating = details && tmdbRating(details);
    const badge = seasonEpisodeBadge(position);
    const genres = details?.genres?.map(({ name }) => name).slice(0, MOST_GENRES) ?? [];
    // The release date of the metadata service goes first; the year of the item is used when there
    // are no details or no year can be read from them.
    const year = (details && readYear(tmdbReleaseDate(details))) ?? item.releaseYear;
    // For the backdrop the item's own picture goes first, then that of its portal record, then
    // that of the metadata service. An empty string moves on to the next as well, which ?? would
    // not do.
    return {
      title: item.name,
      facts: this.facts(
        badge && this.translate(badge.key, badge.params),
        rating && `★ ${formatRating(rating)}`,
        ...genres,
        year && String(year),
        this.sourceOf(item),
      ),
      description: details?.overview?.trim(),
      progress: watchProgressPercent(position),
      backdropUrl:
        item.backdropUrl ||
        (item.stalkerItem && stalkerItemTmdbMeta(item.stalkerItem).backdropUrl) ||
        tmdbBackdropUrl(details?.backdrop_path),
    };
  }

  /**
   * Callers pass "value && text", so a missing value arrives as null, undefined or 0 instead of a
   * text. Only strings that aren't empty are kept, in their order: a rating of 0 leaves no star
   * behind.
   */
  private facts(...facts: (string | null | undefined | 0)[]): string[] {
    return facts.filter((fact) => typeof fact === 'string' && fact !== '') as string[];
  }

  private sourceOf({ playlistName, sourceType }: UnifiedCollectionItem): string {
    return sanitizePlaylistTitle(playlistName, this.translate(SOURCE_TYPE_KEYS[sourceType]));
  }

  private actionsOf(
    { kind, item }: DashboardHeroSlideSource,
    isRecentChannel: boolean,
  ): DashboardHeroAction[] {
    if (kind === 'continue') {
      const position = this.data.positions.of(item);
      // A film without a resume target still gets 'film', while other types stay without one. In
      // that case the first link has no target, and the button for the details is left out because
      // it would lead to the same place.
      const resume = resumeTarget(position) ?? (item.contentType === 'movie' ? 'film' : undefined);
      const labelKey = 'WORKSPACE.DASHBOARD.HERO_CONTINUE';
      const remainingLabel = remainingTimeLabel(position);
      return [
        { labelKey, icon: 'play_arrow', remainingLabel, ...buildCollectionItemLink('recent', item, resume) },
        ...(resume ? [{ ...SHOW_DETAILS, ...buildCollectionItemLink('recent', item) }] : []),
      ];
    }
    if (kind === 'added') return [{ ...SHOW_DETAILS, ...addedItemLink(item) }];
    // The mode names the collection that the link belongs to. A recent channel on a live slide has
    // to be opened from the recent items, as it isn't among the favourites.
    const mode = kind === 'recent' || isRecentChannel ? 'recent' : 'favorites';
    return [
      { ...openingAction(item.contentType, shownTypeOf(item)), ...buildCollectionItemLink(mode, item) },
    ];
  }
}
