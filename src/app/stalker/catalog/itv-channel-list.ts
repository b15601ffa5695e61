import { computed, signal } from '@angular/core';
import { toTrimmedString } from '~common/text/loose-values';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { normalizeStalkerChannel, type StalkerRow, withStalkerCover } from '../items/stalker-catalog-items';
import type { StalkerChannel } from '../items/stalker-records';
import { ListingByGenre } from './listing-by-genre';
import { ALL_CATEGORIES, readStalkerCategories } from './stalker-categories';
import { readStalkerPage, stalkerItemDedupKey, StalkerListing } from './stalker-listing';

const RETRY_MS = 30_000;
/** A list that grows page by page is shown anew when it has become this much longer. */
const SHOWN_GROWTH = 1.25;

/** The portal as it is open now. */
export interface OpenPortal {
  url: string;
  ask(params: Record<string, string>): Promise<unknown>;
  /** False as soon as the user has left it. */
  isOpen(): boolean;
}

/** What is known of a category by itself. */
interface ComparedCategory {
  listing: StalkerListing<StalkerChannel>;
  /** Whether the list of all channels lacks some of it. */
  isCut?: boolean;
}

type ChannelCrawl = StalkerListing<StalkerChannel> | ListingByGenre<StalkerChannel>;

/**
 * All live channels of one portal: at once where it gives them so, else page by page. What has come is kept, and a
 * portal that fails or is left goes on where it was.
 */
export class ItvChannelList {
  private readonly whole = signal<readonly StalkerChannel[] | null>(null);
  private readonly partial = signal<readonly StalkerChannel[]>([]);
  /** Categories of which the list of all channels had only a part. */
  private readonly completed = signal<ReadonlyMap<string, readonly StalkerChannel[]>>(new Map());
  private readonly compared = new Map<string, ComparedCategory>();
  /** Null unless the portal has to be asked page by page. */
  private readonly crawl = signal<ChannelCrawl | null>(null);
  private lastPage = 0;
  private readonly state = signal<'resting' | 'loading' | 'failed' | 'unsupported'>('resting');
  private readonly failure = signal<unknown>(null);
  private readonly retry = new RestartableTimer();
  private portal?: OpenPortal;
  private loading?: Promise<void>;

  /** Those that are known so far. */
  readonly channels = computed((): readonly StalkerChannel[] => {
    const whole = this.whole();
    if (!whole || this.completed().size === 0) return whole ?? this.partial();
    const all = [...whole, ...[...this.completed().values()].flat()];
    return [...new Map(all.map((channel) => [stalkerItemDedupKey(channel), channel])).values()];
  });
  readonly isWhole = computed(() => this.whole() !== null);
  readonly isLoading = computed(() => this.state() === 'loading');
  /** The next try comes by itself. */
  readonly hasFailed = computed(() => this.state() === 'failed');
  /** Why, after `hasFailed`. */
  readonly error = computed(() => (this.hasFailed() ? this.failure() : null));
  /** The portal has none, or tells nobody which. */
  readonly isUnsupported = computed(() => this.state() === 'unsupported');
  /** Null while the portal is asked for all at once. */
  readonly progress = computed(() => {
    const crawl = this.crawl();
    return crawl && this.isLoading() ? { loaded: crawl.rows().length, total: crawl.total() } : null;
  });

  /** Reads what is missing. */
  load(portal: OpenPortal): Promise<void> {
    this.portal = portal;
    if (this.isWhole() || this.isUnsupported()) return Promise.resolve();
    return this.read();
  }

  /** Reads everything anew, or tries at once what has failed. The old channels stay until then. */
  refresh(portal: OpenPortal): Promise<void> {
    this.portal = portal;
    return this.read();
  }

  /** The channels of a category that has been completed. */
  ofCategory(category: string): readonly StalkerChannel[] | undefined {
    return this.completed().get(category);
  }

  /**
   * Some portals cut their list of all channels. Reads a category by itself where it has more of them. Never rejects;
   * what doesn't come now is asked for by the next call.
   */
  async complete(portal: OpenPortal, category: string): Promise<void> {
    const isInCategory = ({ tv_genre_id: id }: StalkerChannel): boolean =>
      category === ALL_CATEGORIES || toTrimmedString(id) === category;
    const known = this.whole()?.filter(isInCategory) ?? [];
    // Without any, the category is shown page by page.
    if (known.length === 0) return;
    this.portal = portal;
    const compared = this.compared.get(category) ?? { listing: this.listing(category) };
    this.compared.set(category, compared);
    try {
      compared.isCut ??= await this.isCut(category, compared.listing, known);
      if (!compared.isCut) return;
      const channels = await compared.listing.readAll();
      if (this.compared.get(category) === compared)
        this.completed.update((before) => new Map(before).set(category, channels));
    } catch {
      // The next call goes on.
    }
  }

  /** Many portals count a few channels too many: only unknown ones at the end of the category tell that some are missing. */
  private async isCut(
    category: string,
    listing: StalkerListing<StalkerChannel>,
    known: readonly StalkerChannel[],
  ): Promise<boolean> {
    if (listing.rows().length === 0) await listing.readOn();
    if (listing.error()) throw listing.error();
    if (listing.total() <= known.length || !listing.hasMore()) return listing.rows().length > known.length;
    const lastPage = Math.ceil(listing.total() / listing.rows().length);
    const { rows } = readStalkerPage(await this.askForPage(category, lastPage), true);
    const keys = new Set(known.map(stalkerItemDedupKey));
    return rows.some((row) => !keys.has(stalkerItemDedupKey(row)));
  }

  private read(): Promise<void> {
    this.retry.stop();
    this.loading ??= this.readOn().finally(() => (this.loading = undefined));
    return this.loading;
  }

  private async readOn(): Promise<void> {
    this.state.set('loading');
    try {
      this.finish(await this.readAll());
    } catch (error) {
      this.failure.set(error);
      this.partial.set(this.crawl()?.rows() ?? []);
      const isOpen = this.portal?.isOpen() ?? false;
      this.state.set(isOpen ? 'failed' : 'resting');
      if (isOpen) this.retry.start(RETRY_MS, () => void (this.portal?.isOpen() && this.read()));
    }
  }

  /** At once, else page by page, else genre by genre: each way is unknown to some portals. */
  private async readAll(): Promise<readonly StalkerChannel[]> {
    if (!this.crawl()) {
      const channels = await this.askForAll();
      if (channels.length > 0) return channels;
    }
    const known = this.crawl();
    if (!(known instanceof ListingByGenre)) {
      const listing = known ?? this.listing(ALL_CATEGORIES);
      const channels = await this.readPages(listing).catch((error: unknown) => {
        if (listing.rows().length > 0) throw error;
        return [];
      });
      // Some portals answer every page with the first one.
      const isCutOff = this.lastPage === 2 && channels.length < listing.total();
      if (channels.length > 0 && !isCutOff) return channels;
    }
    return this.readPages(known instanceof ListingByGenre ? known : await this.listingByGenre());
  }

  private async readPages(crawl: ChannelCrawl): Promise<readonly StalkerChannel[]> {
    this.crawl.set(crawl);
    while (crawl.hasMore()) {
      if (!this.portal?.isOpen()) throw new Error('The portal was left');
      await crawl.readOn();
      if (crawl.error()) throw crawl.error();
      if (crawl.rows().length >= this.partial().length * SHOWN_GROWTH) this.partial.set(crawl.rows());
    }
    return crawl.rows();
  }

  private finish(channels: readonly StalkerChannel[]): void {
    this.crawl.set(null);
    this.partial.set([]);
    if (channels.length > 0) {
      this.whole.set(channels);
      this.completed.set(new Map());
      this.compared.clear();
    }
    this.state.set(this.isWhole() ? 'resting' : 'unsupported');
  }

  private listing(genre: string): StalkerListing<StalkerChannel> {
    return new StalkerListing(
      (page) => {
        this.lastPage = page;
        return this.askForPage(genre, page);
      },
      (row) => this.toChannel(genre === ALL_CATEGORIES ? row : { tv_genre_id: genre, ...row }),
    );
  }

  private askForPage(genre: string, page: number): Promise<unknown> {
    const request = { action: 'get_ordered_list', type: 'itv', category: genre, genre, sortby: 'number' };
    return this.ask({ ...request, p: String(page) });
  }

  private async listingByGenre(): Promise<ListingByGenre<StalkerChannel>> {
    const genres = readStalkerCategories(await this.ask({ action: 'get_genres', type: 'itv' }), '');
    const ids = genres.map(({ category_id }) => category_id).filter((id) => id !== ALL_CATEGORIES);
    return new ListingByGenre(ids.map((id) => this.listing(id)));
  }

  private async askForAll(): Promise<readonly StalkerChannel[]> {
    try {
      const { rows } = readStalkerPage(await this.ask({ action: 'get_all_channels', type: 'itv' }));
      const byKey = new Map(rows.map((row) => [stalkerItemDedupKey(row), row]));
      return [...byKey.values()].map((row) => this.toChannel(row));
    } catch {
      // Many portals don't know this question.
      return [];
    }
  }

  private async ask(params: Record<string, string>): Promise<unknown> {
    if (!this.portal?.isOpen()) throw new Error('The portal was left');
    return this.portal.ask(params);
  }

  private toChannel(row: StalkerRow): StalkerChannel {
    const url = this.portal?.url;
    return normalizeStalkerChannel(withStalkerCover(row, url), url);
  }
}
