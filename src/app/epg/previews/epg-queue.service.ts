import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject } from 'rxjs';
import type { XtreamCredentials, XtreamEpgListing } from '~common/portals/xtream-answers';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { upcomingEpgEntries } from '~/core/epg/epg-entries';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { PacedQueue } from '~/core/paced-queue';
import { SettingsStore } from '~/core/settings/settings.store';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamXmltvFallback } from './xtream-xmltv-fallback.service';

const PREVIEW_LIMIT = 3;
const FRESH_MS = 300_000;
const FAILURE_COOLDOWN_MS = 60_000;

/** A channel of an Xtream account that wants to show what is on. */
export interface EpgRefreshEntry {
  streamId: number;
  /** Its channel in an imported guide, as the portal names it. */
  epgChannelId: string | null;
  playlistId: string | null;
}

/** The programme on now and the next ones; empty when there are none. */
export interface EpgPreview {
  streamId: number;
  items: XtreamEpgListing[];
}

/**
 * Loads previews for the channels in view, without flooding the provider. They are kept by stream id, so `clear` has to
 * be called when another source opens.
 */
@Injectable({ providedIn: 'root' })
export class EpgQueueService {
  private readonly api = inject(XtreamApiService);
  private readonly chosen = inject(ChosenGuideChannels);
  private readonly imported = inject(XtreamXmltvFallback);
  private readonly settings = inject(SettingsStore);
  private readonly logger = createLogger('EpgQueueService');

  private readonly calls = createLatestRequestTracker();
  private readonly queue = new PacedQueue<number>(
    (streamId) => this.visible.has(streamId) && this.isMissing(streamId),
    (streamId) => this.fetch(streamId),
  );
  private visible: ReadonlySet<number> = new Set();
  private credentials?: XtreamCredentials;
  /** What was loaded under another offset is of no use. */
  private offsetMinutes = 0;

  private readonly previews = new Map<number, { items: XtreamEpgListing[]; storedAt: number }>();
  private readonly failedAt = new Map<number, number>();
  /** What the imported guide says is on now. */
  private readonly importedPrograms = new Map<number, XtreamEpgListing>();
  /** Requests on their way that still count. */
  private readonly requests = new Map<number, symbol>();

  private readonly results = new Subject<EpgPreview>();
  /** Each preview as it comes; an empty one also when the guide sources have changed. */
  readonly epgResult$ = this.results.asObservable();

  constructor() {
    inject(EpgSourcesService)
      .changed$.pipe(takeUntilDestroyed())
      .subscribe(() => this.forgetAll());
  }

  /** Takes the place of what was queued before. Resolves when the channels are queued. */
  async enqueue(
    entries: readonly (EpgRefreshEntry | number)[],
    visibleStreamIds: ReadonlySet<number>,
    credentials: XtreamCredentials,
  ): Promise<void> {
    this.dropOtherOffset();
    const call = this.calls.start();
    this.credentials = credentials;
    this.visible = new Set(visibleStreamIds);
    this.queue.replace([]);

    const asked = entries.map((entry) =>
      typeof entry === 'number'
        ? { streamId: entry, epgChannelId: null }
        : { ...entry, epgChannelId: this.guideKeyOf(entry) },
    );
    const current = await this.imported.getCurrentProgramsBatch(
      asked.flatMap(({ epgChannelId }) => epgChannelId ?? []),
    );
    if (!this.calls.isLatest(call)) return;

    for (const streamId of this.importedPrograms.keys()) {
      if (!this.visible.has(streamId) && !this.getCached(streamId)) this.importedPrograms.delete(streamId);
    }
    for (const { streamId, epgChannelId } of asked) {
      const program = current[epgChannelId?.trim() ?? ''];
      if (program) this.importedPrograms.set(streamId, program);
      else this.importedPrograms.delete(streamId);
    }
    const missing = asked.map(({ streamId }) => streamId).filter((streamId) => this.isMissing(streamId));
    this.queue.replace(missing.filter((streamId) => !this.answerFromImported(streamId)));
  }

  /** Null when the preview has to be loaded. */
  getCached(streamId: number): XtreamEpgListing[] | null {
    this.dropOtherOffset();
    const preview = this.previews.get(streamId);
    if (preview && Date.now() - preview.storedAt < FRESH_MS) return preview.items;
    this.previews.delete(streamId);
    return null;
  }

  /** Forgets all about a channel, also the answer that is on its way. */
  invalidate(streamId: number): void {
    this.queue.drop(streamId);
    for (const map of [this.previews, this.failedAt, this.importedPrograms, this.requests]) {
      map.delete(streamId);
    }
  }

  clear(): void {
    this.calls.start();
    this.visible = new Set();
    this.queue.clear();
    for (const map of [this.previews, this.failedAt, this.importedPrograms, this.requests]) map.clear();
  }

  private forgetAll(): void {
    const known = new Set([...this.previews.keys(), ...this.requests.keys(), ...this.visible]);
    const { visible } = this;
    this.clear();
    this.visible = visible;
    for (const streamId of known) this.results.next({ streamId, items: [] });
  }

  private dropOtherOffset(): void {
    const offsetMinutes = this.settings.resolvedEpgOffsetMinutes();
    if (offsetMinutes === this.offsetMinutes) return;
    this.offsetMinutes = offsetMinutes;
    this.previews.clear();
    this.failedAt.clear();
  }

  /** The guide channel that the user chose, else the one that the portal names. */
  private guideKeyOf({ playlistId, streamId, epgChannelId }: EpgRefreshEntry): string | null {
    return this.chosen.keyOf(playlistId, streamId) ?? epgChannelId;
  }

  private answerFromImported(streamId: number): boolean {
    const program = this.importedPrograms.get(streamId);
    if (!program || !this.settings.preferUploadedEpgOverXtream()) return false;
    this.store(streamId, [program]);
    return true;
  }

  /** A channel that failed is left alone for a while. */
  private isMissing(streamId: number): boolean {
    const failedAt = this.failedAt.get(streamId) ?? -Infinity;
    return this.getCached(streamId) === null && Date.now() - failedAt > FAILURE_COOLDOWN_MS;
  }

  private async fetch(streamId: number): Promise<'again' | void> {
    if (!this.credentials) return;
    const request = Symbol();
    this.requests.set(streamId, request);
    const offsetMinutes = this.offsetMinutes;
    let items: XtreamEpgListing[] | undefined;
    try {
      items = await this.load(streamId, this.credentials, offsetMinutes);
    } catch (error) {
      this.logger.error(`Failed to load EPG for stream ${streamId}`, error);
    }
    if (this.requests.get(streamId) !== request) return;
    this.requests.delete(streamId);
    this.dropOtherOffset();
    if (this.offsetMinutes !== offsetMinutes) return 'again';
    if (!items) {
      this.failedAt.set(streamId, Date.now());
      return;
    }
    const program = this.importedPrograms.get(streamId);
    this.store(streamId, items.length === 0 && program ? [program] : items);
  }

  /** A portal counts from its own "now", so with an offset all of its guide is needed. */
  private async load(
    streamId: number,
    credentials: XtreamCredentials,
    offsetMinutes: number,
  ): Promise<XtreamEpgListing[]> {
    const options = { suppressErrorLog: true };
    if (offsetMinutes === 0) return this.api.getShortEpg(credentials, streamId, PREVIEW_LIMIT, options);
    const listings = await this.api.getFullEpg(credentials, streamId, options);
    return upcomingEpgEntries(listings, offsetMinutes, PREVIEW_LIMIT);
  }

  private store(streamId: number, items: XtreamEpgListing[]): void {
    const wasEmpty = this.previews.get(streamId)?.items.length === 0;
    this.previews.set(streamId, { items, storedAt: Date.now() });
    this.failedAt.delete(streamId);
    if (!wasEmpty || items.length > 0) this.results.next({ streamId, items });
  }
}
