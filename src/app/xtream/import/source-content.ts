import type { XtreamPortalStatus } from '~common/portals/xtream-answers';
import type { CatalogListing } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { XTREAM_SECTIONS, type XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { XtreamContentImport, type XtreamContentSource } from './content-import';
import {
  sectionsOf,
  type SectionContent,
  type XtreamContentInitBlockReason,
  type XtreamContentScope,
  type XtreamContentState,
} from './content-state';
import {
  clearXtreamImportCancelledFlag,
  isXtreamImportCancelled,
  noteXtreamImportCancelled,
} from './import-cancelled-flag';
import { importFailureReason } from './import-failure';
import type { XtreamRefreshRequests } from './refresh-requests';

export interface XtreamSourceContentOptions {
  source: XtreamContentSource;
  dataSource: XtreamDataSource;
  refreshRequests: XtreamRefreshRequests;
  accountStatus(): Promise<XtreamPortalStatus>;
  /** The user has asked for new lists: they have come, or there is a reason why not all have. */
  onRefreshed(failure: XtreamContentInitBlockReason | null): void;
  state(): XtreamContentState;
  change(update: (state: XtreamContentState) => Partial<XtreamContentState>): void;
}

/**
 * The lists of one open source. Those that are kept are shown at once, whatever the server says; what has not been
 * imported is fetched meanwhile and takes their place. With `end` it changes nothing any more.
 */
export class XtreamSourceContent {
  private readonly logger = createLogger('XtreamSourceContent');
  private readonly requests = {
    live: createLatestRequestTracker(),
    vod: createLatestRequestTracker(),
    series: createLatestRequestTracker(),
  };
  private import?: XtreamContentImport;
  /** Of the import that the user has asked for. */
  private refreshFailure: XtreamContentInitBlockReason | null = null;
  /** What has failed is fetched again when the user wants it. */
  private hasTried = false;
  private hasEnded = false;

  constructor(private readonly options: XtreamSourceContentOptions) {}

  /** Resolves when the lists of the page are there, or when it is known that they have to be fetched. */
  async open(scope: XtreamContentScope | null, listing?: CatalogListing): Promise<void> {
    const sections = sectionsOf(scope);
    this.change(() => ({ contentScope: scope }));
    const missing = sections.filter((section) => this.contentOf(section).loadState === 'idle');
    for (const section of missing) this.changeSection(section, { loadState: 'loading' });
    await Promise.all(missing.map((section) => this.read(section, listing)));
    if (sections.length === 1) this.import?.prefer(sections[0]);
    if (!this.hasTried) await this.importMissing(sections, true);
  }

  /** Fetches what is missing or to be refreshed, although the user had stopped it, or the server had refused. */
  async retry(): Promise<void> {
    clearXtreamImportCancelledFlag(this.options.source.playlistId);
    for (const section of XTREAM_SECTIONS) {
      const { blockReason, loadState } = this.contentOf(section);
      if (!blockReason) continue;
      this.changeSection(section, {
        blockReason: null,
        loadState: loadState === 'error' ? 'loading' : loadState,
      });
      this.import?.repeat(section);
    }
    const wanted = sectionsOf(this.options.state().contentScope);
    if (wanted.length === 1) this.import?.prefer(wanted[0]);
    if (!this.import) await this.importMissing(wanted);
  }

  cancelImport(): void {
    if (!this.import) return;
    noteXtreamImportCancelled(this.options.source.playlistId);
    this.import.cancel();
  }

  /** After a change of hidden categories. */
  async reloadCategories(): Promise<void> {
    const { dataSource, source } = this.options;
    const shown = XTREAM_SECTIONS.filter((section) => this.contentOf(section).loadState === 'ready');
    await Promise.all(
      shown.map(async (section) => {
        const categories = await dataSource.getCategories(source.playlistId, section);
        this.changeSection(section, { categories });
      }),
    );
  }

  /** After a change of the parental lock. */
  async reload(): Promise<void> {
    const shown = XTREAM_SECTIONS.filter((section) => this.contentOf(section).loadState === 'ready');
    await Promise.all(shown.map((section) => this.read(section)));
  }

  end(): void {
    this.hasEnded = true;
    this.import?.cancel();
  }

  /** With a listing its first titles are shown before the others have come. */
  private async read(section: XtreamSection, listing?: CatalogListing): Promise<void> {
    const { dataSource, source } = this.options;
    const request = this.requests[section].start();
    try {
      const categoriesComing = dataSource.getCategories(source.playlistId, section);
      if (listing) {
        const [categories, titles] = await Promise.all([
          categoriesComing,
          dataSource.getFirstContent(source.playlistId, section, listing),
        ]);
        if (!this.requests[section].isLatest(request)) return;
        if (titles.length > 0) this.changeSection(section, { categories, titles });
      }
      const [categories, titles, isImported] = await Promise.all([
        categoriesComing,
        dataSource.getContent(source.playlistId, section),
        dataSource.isImported(source.playlistId, section),
      ]);
      if (!this.requests[section].isLatest(request)) return;
      const { loadState, blockReason } = this.contentOf(section);
      const isThere = isImported || titles.length > 0 || loadState === 'ready';
      this.changeSection(section, {
        categories,
        titles,
        ...(isThere ? { loadState: 'ready', blockReason: null } : blockReason && { loadState: 'error' }),
      });
    } catch (error) {
      this.logger.error('Failed to read a stored catalogue:', error);
      if (this.requests[section].isLatest(request)) this.fail(section, 'error');
    }
  }

  private async importMissing(first: readonly XtreamSection[], isOpening = false): Promise<void> {
    this.hasTried = true;
    const { dataSource, source, refreshRequests } = this.options;
    const order = [...new Set([...first, ...XTREAM_SECTIONS])];
    const isImported = await Promise.all(
      order.map((section) => dataSource.isImported(source.playlistId, section)),
    );
    const missing = order.filter((_, place) => !isImported[place]);
    if (this.import || this.hasEnded || missing.length === 0) return;
    if (isXtreamImportCancelled(source.playlistId)) {
      for (const section of missing) this.fail(section, 'cancelled');
      return;
    }
    const isWanted = refreshRequests.take(source.playlistId);
    this.refreshFailure = null;
    this.import = new XtreamContentImport({
      source,
      dataSource,
      sections: missing,
      isWanted: isWanted && isOpening,
      onProgress: (importProgress) => this.change(() => ({ importProgress })),
      onOutcome: (section, failure) => this.showOutcome(section, failure),
    });
    void this.runImport(this.import, missing, isWanted);
  }

  private async runImport(
    run: XtreamContentImport,
    sections: readonly XtreamSection[],
    isWanted: boolean,
  ): Promise<void> {
    await run.run();
    if (isXtreamImportCancelled(this.options.source.playlistId)) {
      for (const section of sections) this.fail(section, 'cancelled');
    } else if (isWanted && !this.hasEnded) {
      this.options.onRefreshed(this.refreshFailure);
    }
    this.import = undefined;
    this.change(() => ({ importProgress: null }));
  }

  private async showOutcome(section: XtreamSection, failure?: unknown): Promise<void> {
    if (failure === undefined) {
      // A list that no page has asked for yet is read when one does.
      if (this.contentOf(section).loadState !== 'idle') await this.read(section);
      return;
    }
    this.logger.error('Failed to import a catalogue:', section, failure);
    const status = await this.options.accountStatus();
    const reason = importFailureReason(failure, status);
    this.refreshFailure ??= reason;
    this.fail(section, reason);
    // The others would fail alike, and some servers lock out who is refused too often.
    const others = status === 'active' ? [] : this.import?.dropWaiting();
    for (const other of others ?? []) this.fail(other, reason);
  }

  /** A list that is shown stays, also when no newer one comes; an older one may turn up when a page asks for it. */
  private fail(section: XtreamSection, blockReason: NonNullable<SectionContent['blockReason']>): void {
    const { loadState } = this.contentOf(section);
    if (loadState === 'ready') return;
    this.changeSection(section, { blockReason, loadState: loadState === 'idle' ? 'idle' : 'error' });
  }

  private contentOf(section: XtreamSection): SectionContent {
    return this.options.state().sections[section];
  }

  private changeSection(section: XtreamSection, change: Partial<SectionContent>): void {
    this.change(({ sections }) => ({
      sections: { ...sections, [section]: { ...sections[section], ...change } },
    }));
  }

  private change(update: (state: XtreamContentState) => Partial<XtreamContentState>): void {
    if (!this.hasEnded) this.options.change(update);
  }
}
