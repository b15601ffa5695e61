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
} from '../guide-records.ts';
import type { EpgTrustOptions } from './bridge-records.ts';

/**
 * The programme guide. Channels are asked for by an id in the guide, a name, or a `guideChannelKey`; answers are keyed by
 * these as they were asked.
 */
export interface GuideOperations {
  /** Reads the sources that are not fresh, and settles when all are done. */
  fetchEpg: (urls: string[], trust: EpgTrustOptions) => Promise<EpgOperationResult>;
  forceFetchEpg: (url: string, trust: EpgTrustOptions) => Promise<EpgOperationResult>;
  /** The path of the chosen file; null when cancelled. */
  openEpgFileDialog: () => Promise<string | null>;
  /** The age is in hours. */
  checkEpgFreshness: (urls: string[], maxAge: number) => Promise<EpgFreshnessReport>;
  /** Stores which sources hold for all playlists; others no longer count. */
  reconcileEpgSources: (urls: string[]) => Promise<EpgOperationResult>;
  clearEpgData: () => Promise<EpgOperationResult>;
  clearEpgDataForSource: (url: string) => Promise<EpgOperationResult>;

  getChannelPrograms: (channelId: string, options?: { sourceUrls?: string[] }) => Promise<EpgProgram[]>;
  getCurrentProgramsBatch: (
    channelIds: string[],
    options?: { sourceUrls?: string[]; nowMs?: number },
  ) => Promise<Record<string, EpgProgram | null>>;
  getEpgChannelMetadata: (
    channelIds: string[],
    options?: { sourceUrls?: string[] },
  ) => Promise<Record<string, EpgChannelMetadata | null>>;
  /** At most 100 channels at a time. */
  getEpgProgramsForChannels: (request: EpgProgramWindowRequest) => Promise<Record<string, EpgProgram[]>>;
  /** The channels that have any programme in the window; at most 1000 at a time. */
  getEpgProgramCoverage: (request: EpgProgramWindowRequest) => Promise<string[]>;
  searchEpgPrograms: (
    query: string,
    limit: number,
    lineup?: EpgSearchLineup,
  ) => Promise<EpgProgramSearchResult[]>;
  searchEpgChannels: (query: string, limit?: number) => Promise<EpgChannelSearchResult[]>;
}

export interface GuidePushes {
  onEpgProgress: EpgImportProgress;
}
