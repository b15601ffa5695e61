/*
 * Gathers the live channels of the stored sources into one list and narrows it by the chosen
 * facets. An effect starts `load` at creation and again when the lock's version changes; `load`
 * lists the sources without channels first, then reads them side by side and fills in each place
 * as its channels arrive. The public signals are all derived from the two private ones, `sources`
 * and `failed`, so the page can show early sources while others are still being read. A newer load
 * makes the results of an older one void.
 */
import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { mapInSlices } from '~/core/async/map-in-slices';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { withheldGroupTitles, withoutHiddenGroups } from '~/m3u/withheld-groups';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { channelHeading, headingsOfList, withoutHeadings } from '~/widgets/channels/channel-heading';
import { CatalogCategories } from '~/xtream/store/catalog-list';
import {
  type BrowseItem,
  countFacetValues,
  matchesFacetSelection,
  toM3uBrowseItem,
  toXtreamBrowseItem,
} from './browse-items';
import { FacetFilterStateService } from './facet-filter-state.service';

interface SourceChannels {
  name: string;
  /** Null until they are there. */
  items: readonly BrowseItem[] | null;
  /**
   * Set together with `items: null`, which alone would mean that the source is still being read.
   */
  hasFailed?: boolean;
}

/** The live channels of all sources, as long as the browse page is open. Portals keep no list of theirs. */
@Injectable()
export class BrowseDataService {
  private readonly playlists = inject(PlaylistsService);
  private readonly xtream = inject(XtreamDataSource);
  private readonly keepsCatalogues = inject(RuntimeService).supportsXtreamSqliteDataSource;
  private readonly lock = inject(ParentalLockService);
  private readonly filter = inject(FacetFilterStateService);
  private readonly logger = createLogger('BrowseDataService');
  private readonly loads = createLatestRequestTracker();

  /**
   * Null until the stored sources are known, which differs from an empty array: that means there
   * are none.
   */
  private readonly sources = signal<readonly SourceChannels[] | null>(null);
  private readonly failed = signal(false);

  /**
   * Keeps the order of the sources, whichever of them answers first.
   */
  readonly allItems = computed(() => this.sources()?.flatMap(({ items }) => items ?? []) ?? []);
  readonly items = computed(() =>
    this.allItems().filter(({ facets }) => matchesFacetSelection(facets, this.filter.active())),
  );
  /** Of all channels, whatever is chosen. */
  readonly availableValues = computed(() => countFacetValues(this.allItems()));
  /**
   * Without a list of sources yet it counts as loading. With an empty list `some` gives false, so
   * a user without sources doesn't wait forever.
   */
  readonly isLoading = computed(
    () => !this.failed() && (this.sources()?.some(({ items, hasFailed }) => !items && !hasFailed) ?? true),
  );
  /** The sources themselves could not be read. */
  readonly loadFailed = this.failed.asReadonly();
  /** Names of those that gave no channels; the others are shown. */
  readonly failedSources = computed(() =>
    (this.sources() ?? []).filter(({ hasFailed }) => hasFailed).map(({ name }) => name),
  );

  constructor() {
    // What is withheld changes with the lock.
    effect(() => {
      // Reading the version is what makes the effect run again. `load` is untracked, or signals
      // read before its first `await` would start it too.
      this.lock.version();
      untracked(() => void this.load());
    });
  }

  /** Never rejects. */
  async load(): Promise<void> {
    // Taken before the first `await`, so that an older load, still waiting, finds itself outdated
    // and writes nothing more.
    const load = this.loads.start();
    this.sources.set(null);
    this.failed.set(false);
    try {
      await this.lock.initialize();
      const playlists = await this.playlists.getAllPlaylists();
      if (!this.loads.isLatest(load)) return;
      this.sources.set(
        playlists.map(({ title, filename }) => ({ name: title || filename || '', items: null })),
      );
      await Promise.all(
        playlists.map(async (playlist, place) => {
          // Caught per source: a rejection inside `Promise.all` would otherwise reach the outer
          // `catch` and mark the whole page as failed.
          const read = await this.read(playlist).catch((error: unknown) => {
            this.logger.error('The channels of a source could not be read:', playlist._id, error);
            return null;
          });
          // `place` is an index into the list set by this same load, so it may be used only while
          // this load is the latest.
          if (this.loads.isLatest(load)) this.show(place, { items: read, hasFailed: read === null });
        }),
      );
    } catch (error) {
      this.logger.error('The sources could not be read:', error);
      if (this.loads.isLatest(load)) this.failed.set(true);
    }
  }

  private show(place: number, change: Partial<SourceChannels>): void {
    this.sources.update(
      (sources) =>
        sources?.map((source, other) => (other === place ? { ...source, ...change } : source)) ?? null,
    );
  }

  private async read(playlist: PlaylistMeta): Promise<BrowseItem[]> {
    const { _id: id } = playlist;
    switch (sourceTypeOf(playlist)) {
      case 'xtream': {
        if (!this.keepsCatalogues) await this.fetchChannels(playlist);
        const categories = await this.xtream.getCategories(id, 'live');
        const members = new CatalogCategories(categories);
        // Keyed by the stored `id`, not by `xtream_id`. `category_id` goes through `Number` below,
        // since a Map wouldn't find the key 1 by the text "1".
        const names = new Map(categories.map((category) => [category.id, category.name]));
        const channels = await this.xtream.getContent(id, 'live');
        return mapInSlices(
          channels.filter((channel) => !members.isHidden(channel) && channelHeading(channel.title) === null),
          (channel) => toXtreamBrowseItem(channel, id, names.get(Number(channel.category_id)) ?? ''),
        );
      }
      case 'm3u': {
        const list = await this.playlists.getPlaylist(id, { raw: false });
        // Two filters follow: groups hidden in the playlist's own record, then groups withheld by
        // the parental lock. Headings are worked out from the whole list, before either has taken
        // anything away.
        const withheld = withheldGroupTitles(this.lock, id);
        const all = list?.playlist?.items ?? [];
        const channels = withoutHiddenGroups(all, playlist);
        const allowed = channels.filter(({ group }) => !withheld.has(group.title));
        return mapInSlices(withoutHeadings(allowed, headingsOfList(all)), (channel) =>
          toM3uBrowseItem(channel, id),
        );
      }
      // An empty array, not null: the source counts as read, and is neither loading nor failed.
      case 'stalker':
        return [];
    }
  }

  /** The web version has the catalogues only of sources that were opened since its start. */
  private async fetchChannels(playlist: PlaylistMeta): Promise<void> {
    const account = xtreamAccountOf(playlist);
    // Without account data nothing is fetched, and `read` goes on with what the data source has. A
    // failing import rejects up to `load`, which then names this source as failed.
    if (!account || (await this.xtream.isImported(playlist._id, 'live'))) return;
    await this.xtream.importSection(playlist._id, account, 'live');
  }
}
