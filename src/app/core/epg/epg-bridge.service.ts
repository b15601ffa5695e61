import { inject, Injectable } from '@angular/core';
import type { EpgTrustOptions } from '~common/bridge/bridge-records';
import type { DesktopBridge } from '~common/bridge/desktop-bridge';
import type {
  EpgChannelMetadata,
  EpgChannelSearchResult,
  EpgFreshnessReport,
  EpgImportProgress,
  EpgOperationResult,
  EpgProgram,
  EpgProgramSearchResult,
  EpgProgramWindowRequest,
  EpgSearchLineup,
} from '~common/guide-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';

/** The guide that the desktop host keeps. What it does not offer answers null; a failure rejects. */
@Injectable({ providedIn: 'root' })
export class EpgBridgeService {
  private readonly runtime = inject(RuntimeService);

  get supportsImport(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsProgress(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsFilePicker(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsProgramLookup(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsCurrentProgramBatch(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsChannelMetadata(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsSourceFreshness(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsDataManagement(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsGuide(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsProgramSearch(): boolean {
    return this.runtime.supportsEpg;
  }

  get supportsEpgMapping(): boolean {
    return this.runtime.supportsEpg;
  }

  // Sources

  /** Reads the sources that are not fresh, and settles when all are done. */
  fetchEpg(urls: string[], trust: EpgTrustOptions): Promise<EpgOperationResult | null> {
    return ask(this.supportsImport, (bridge) => bridge.fetchEpg(urls, trust));
  }

  /** Reads one source, fresh or not. */
  forceFetchEpg(url: string, trust: EpgTrustOptions): Promise<EpgOperationResult | null> {
    return ask(this.supportsDataManagement, (bridge) => bridge.forceFetchEpg(url, trust));
  }

  /** The path of the chosen file; null also when cancelled. */
  pickEpgFile(): Promise<string | null> {
    return ask(this.supportsFilePicker, (bridge) => bridge.openEpgFileDialog());
  }

  clearEpgData(): Promise<EpgOperationResult | null> {
    return ask(this.supportsDataManagement, (bridge) => bridge.clearEpgData());
  }

  clearEpgDataForSource(url: string): Promise<EpgOperationResult | null> {
    const source = url.trim();
    return ask(this.supportsDataManagement && source !== '', (bridge) =>
      bridge.clearEpgDataForSource(source),
    );
  }

  /** The age is in hours. */
  checkFreshness(urls: string[], maxAge: number): Promise<EpgFreshnessReport | null> {
    return ask(this.supportsSourceFreshness, (bridge) => bridge.checkEpgFreshness(urls, maxAge));
  }

  /** The listener stays for as long as the program runs. */
  onProgress(listener: (progress: EpgImportProgress) => void): void {
    if (this.supportsProgress) desktopBridge()?.onEpgProgress(listener);
  }

  // Programmes and channels. Without source addresses all sources count.

  getChannelPrograms(channelId: string, options?: { sourceUrls?: string[] }): Promise<EpgProgram[] | null> {
    return ask(this.supportsProgramLookup, (bridge) =>
      bridge.getChannelPrograms(channelId, ...given(options)),
    );
  }

  /** `nowMs` is a time on the guide's clock. */
  getCurrentProgramsBatch(
    channelIds: string[],
    options?: { sourceUrls?: string[]; nowMs?: number },
  ): Promise<Record<string, EpgProgram | null> | null> {
    return ask(this.supportsCurrentProgramBatch, (bridge) =>
      bridge.getCurrentProgramsBatch(channelIds, ...given(options)),
    );
  }

  getChannelMetadata(
    channelIds: string[],
    options?: { sourceUrls?: string[] },
  ): Promise<Record<string, EpgChannelMetadata | null> | null> {
    return ask(this.supportsChannelMetadata, (bridge) =>
      bridge.getEpgChannelMetadata(channelIds, ...given(options)),
    );
  }

  /** The programmes of each channel that overlap the window. */
  getProgramsForChannels(request: EpgProgramWindowRequest): Promise<Record<string, EpgProgram[]> | null> {
    return ask(this.supportsGuide && request.channelIds.length > 0, (bridge) =>
      bridge.getEpgProgramsForChannels(request),
    );
  }

  /** The channels that have any programme in the window. */
  getProgramCoverage(request: EpgProgramWindowRequest): Promise<string[] | null> {
    return ask(this.supportsGuide && request.channelIds.length > 0, (bridge) =>
      bridge.getEpgProgramCoverage(request),
    );
  }

  searchPrograms(
    query: string,
    limit: number,
    lineup?: EpgSearchLineup,
  ): Promise<EpgProgramSearchResult[] | null> {
    return ask(this.supportsProgramSearch, (bridge) =>
      bridge.searchEpgPrograms(query, limit, ...given(lineup)),
    );
  }

  searchEpgChannels(query: string, limit?: number): Promise<EpgChannelSearchResult[] | null> {
    return ask(this.supportsEpgMapping, (bridge) => bridge.searchEpgChannels(query, limit));
  }
}

async function ask<Answer>(
  isSupported: boolean,
  request: (bridge: DesktopBridge) => Promise<Answer> | undefined,
): Promise<Answer | null> {
  const bridge = isSupported ? desktopBridge() : undefined;
  return (bridge && (await request(bridge))) ?? null;
}

/** Left out of the call when there are none. */
function given<Options>(options: Options | undefined): [Options] | [] {
  return options === undefined ? [] : [options];
}
