import { computed, signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { normalizeStalkerChannel, type StalkerRow, withStalkerCover } from '../items/stalker-catalog-items';
import type { StalkerChannel } from '../items/stalker-records';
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

/**
 * All live channels of one portal: at once where it gives them so, else page by page. What has come is kept, and a
 * portal that fails or is left goes on where it was.
 */
export class ItvChannelList {
  private readonly whole = signal<readonly StalkerChannel[] | null>(null);
  private readonly partial = signal<readonly StalkerChannel[]>([]);
  /** Null unless the portal has to be asked page by page. */
  private readonly crawl = signal<StalkerListing<StalkerChannel> | null>(null);
  private readonly state = signal<'resting' | 'loading' | 'failed' | 'unsupported'>('resting');
  private readonly retry = new RestartableTimer();
  private portal?: OpenPortal;
  private loading?: Promise<void>;

  /** Those that are known so far. */
  readonly channels = computed(() => this.whole() ?? this.partial());
  readonly isWhole = computed(() => this.whole() !== null);
  readonly isLoading = computed(() => this.state() === 'loading');
  /** The next try comes by itself. */
  readonly hasFailed = computed(() => this.state() === 'failed');
  /** The portal gives its channels by category only. */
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

  private read(): Promise<void> {
    this.retry.stop();
    this.loading ??= this.readOn().finally(() => (this.loading = undefined));
    return this.loading;
  }

  private async readOn(): Promise<void> {
    this.state.set('loading');
    const crawl = this.crawl() ?? (await this.begin());
    while (crawl?.hasMore() && this.portal?.isOpen()) {
      await crawl.readOn();
      if (crawl.error()) break;
      if (crawl.rows().length >= this.partial().length * SHOWN_GROWTH) this.partial.set(crawl.rows());
    }
    if (!crawl) return;
    if (!crawl.hasMore()) return this.finish(crawl);
    this.partial.set(crawl.rows());
    this.state.set(crawl.error() ? 'failed' : 'resting');
    if (crawl.error()) this.retry.start(RETRY_MS, () => void (this.portal?.isOpen() && this.read()));
  }

  /** Nothing is left to read where the portal gives all at once. */
  private async begin(): Promise<StalkerListing<StalkerChannel> | null> {
    const channels = await this.askForAll();
    if (channels.length > 0) {
      this.whole.set(channels);
      this.state.set('resting');
      return null;
    }
    const ask = { action: 'get_ordered_list', type: 'itv', category: '*', genre: '*', sortby: 'number' };
    const crawl = new StalkerListing(
      (page) => this.ask({ ...ask, p: String(page) }),
      (row) => this.toChannel(row),
    );
    this.crawl.set(crawl);
    return crawl;
  }

  private finish(crawl: StalkerListing<StalkerChannel>): void {
    this.crawl.set(null);
    this.partial.set([]);
    const channels = crawl.rows();
    // Some portals answer every page with the first one.
    if (channels.length > crawl.total() / 2) this.whole.set(channels);
    this.state.set(this.isWhole() ? 'resting' : 'unsupported');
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
    return normalizeStalkerChannel(withStalkerCover(row, this.portal?.url));
  }
}
