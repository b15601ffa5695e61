import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AsyncSubject, BehaviorSubject, map, type Observable } from 'rxjs';
import type { EpgChannelMetadata, EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { guideSourcesOf, normalizeUrlList } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgChannelMetadataLookup } from './epg-channel-metadata-lookup';
import { EpgCurrentProgramLookup } from './epg-current-program-lookup';
import { EpgCurrentProgramsLookup } from './epg-current-programs-lookup';
import { EpgLookupContext, type EpgLookupOptions } from './epg-lookup-context';
import { normalizeProgramTimes } from './program-times';

const PROGRAMS_TIMEOUT_MS = 3000;

/**
 * The programme guide as pages ask for it. Lookups begin at the call, answer once and never fail. They end without an
 * answer when the guide sources change meanwhile; `epgAvailable$` then emits true, and pages ask again.
 */
@Injectable({ providedIn: 'root' })
export class EpgService {
  private readonly context = inject(EpgLookupContext);
  private readonly settings = inject(SettingsStore);
  private readonly sources = inject(EpgSourcesService);
  private readonly notices = inject(NoticesService);
  private readonly currentProgram = inject(EpgCurrentProgramLookup);
  private readonly currentPrograms = inject(EpgCurrentProgramsLookup);
  private readonly channelMetadata = inject(EpgChannelMetadataLookup);

  private readonly epgAvailable = new BehaviorSubject(false);
  private readonly currentEpgPrograms = new BehaviorSubject<EpgProgram[]>([]);
  private readonly programRequests = createLatestRequestTracker();

  /** True, also repeatedly: the guide has changed, ask again. */
  readonly epgAvailable$ = this.epgAvailable.asObservable();
  /** The programmes of the channel that was last given to `getChannelPrograms`. */
  readonly currentEpgPrograms$ = this.currentEpgPrograms.asObservable();

  constructor() {
    this.sources.changed$.pipe(takeUntilDestroyed()).subscribe(() => {
      this.clearCache();
      this.currentEpgPrograms.next([]);
      this.epgAvailable.next(true);
    });
    // Whoever began the import: the user may have let a refused source through.
    this.context.bridge.onProgress(({ status }) => {
      if (status !== 'complete') return;
      this.clearCache();
      this.epgAvailable.next(true);
    });
  }

  epgOffsetMinutes(): number {
    return this.settings.resolvedEpgOffsetMinutes();
  }

  /** The time with which unshifted programme times are compared. */
  epgClockMs(): number {
    return this.context.clockMs();
  }

  /** The guide sources of the settings. */
  getGlobalEpgSourceUrls(exclude: readonly string[] = []): string[] {
    return this.context.globalSourceUrls(exclude);
  }

  /** Asks the host to read the sources, and does not wait for the end, which `epgAvailable$` tells. */
  async fetchEpg(urls: readonly string[]): Promise<void> {
    const { bridge, logger } = this.context;
    if (!bridge.supportsImport) return;
    const revision = this.sources.revision();
    await this.settings.loadSettings();
    await this.sources.waitForReconciliation();
    const current = this.sources.retainCurrentSources(normalizeUrlList(urls), revision);
    if (current.length === 0) return;
    this.context.answerOf(bridge.fetchEpg(current, this.settings.getTrustOptions())).subscribe({
      next: (result) => {
        if (!result) return;
        if (result.success) this.clearCache();
        else this.showError(result.message);
        this.epgAvailable.next(result.success);
      },
      error: (error: unknown) => {
        logger.error('EPG fetch error:', error);
        this.epgAvailable.next(false);
        this.showError();
      },
    });
  }

  /** Publishes all programmes of a list's channel as `currentEpgPrograms$`; until they come there are none. */
  getChannelPrograms(channelId: string, playlist: Parameters<typeof guideSourcesOf>[0]): void {
    const { bridge, logger } = this.context;
    if (!bridge.supportsProgramLookup) return;
    logger.debug('Fetching EPG for channel ID:', channelId);
    const request = this.programRequests.start();
    this.currentEpgPrograms.next([]);
    const sourceUrls = guideSourcesOf(playlist, this.getGlobalEpgSourceUrls());
    this.context
      .answerOf(bridge.getChannelPrograms(channelId, { sourceUrls }), PROGRAMS_TIMEOUT_MS)
      .pipe(map((programs) => normalizeProgramTimes(programs ?? [])))
      .subscribe({
        next: (programs) => {
          if (!this.programRequests.isLatest(request)) return;
          this.epgAvailable.next(programs.length > 0);
          this.currentEpgPrograms.next(programs);
        },
        error: (error: unknown) => {
          logger.error('EPG get programs error:', error);
          if (!this.programRequests.isLatest(request)) return;
          this.showError();
          this.epgAvailable.next(false);
        },
      });
  }

  getCurrentProgramForChannel(channelId: string, options?: EpgLookupOptions): Observable<EpgProgram | null> {
    return answerOnce(this.currentProgram.lookUp(channelId, options));
  }

  /** By channel id; empty where there is no guide. */
  getCurrentProgramsForChannels(
    channelIds: readonly string[],
    options?: EpgLookupOptions,
  ): Observable<Map<string, EpgProgram | null>> {
    return answerOnce(this.currentPrograms.lookUp(channelIds, options));
  }

  getChannelMetadataForChannels(
    channelIds: readonly string[],
    options?: EpgLookupOptions,
  ): Observable<Map<string, EpgChannelMetadata | null>> {
    return answerOnce(this.channelMetadata.lookUp(channelIds, options));
  }

  /** After a change of what belongs to a channel. */
  clearCache(): void {
    this.context.cache.clear();
  }

  private showError(message?: string): void {
    this.notices.show(message || 'EPG.ERROR', {
      action: 'CLOSE',
      duration: 3000,
      error: true,
      atStart: true,
    });
  }
}

/** Begins at once and keeps the answer for whoever subscribes. */
function answerOnce<Answer>(lookup: Observable<Answer>): Observable<Answer> {
  const answer = new AsyncSubject<Answer>();
  lookup.subscribe(answer);
  return answer.asObservable();
}
