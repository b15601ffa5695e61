import type { GuideChannelChoice } from './epg/guide-channel.ts';
import type { IsoText } from './iso-text.ts';

export interface EpgProgram {
  start: IsoText;
  stop: IsoText;
  /** Epoch seconds; null only where a portal gives none. */
  startTimestamp: number | null;
  stopTimestamp: number | null;
  /** Id of the channel in the guide or in the portal. */
  channel: string;
  title: string;
  desc: string | null;
  category: string | null;
  iconUrl?: string;
  rating?: string;
  episodeNum?: string;
  /** Percentage, where a portal gives it. */
  progress?: number;
}

export interface EpgChannelMetadata {
  iconUrl?: string;
}

export interface EpgOperationResult {
  success: boolean;
  /** Why it failed, for the user. */
  message?: string;
}

export interface EpgFreshnessReport {
  freshUrls: string[];
  staleUrls: string[];
}

/** Channels and a span of time, in epoch milliseconds. */
export interface EpgProgramWindowRequest {
  channelIds: string[];
  /** Where the channels are known; everywhere without. */
  sourceUrls?: string[];
  fromMs: number;
  toMs: number;
}

/** Whose programmes a search finds. */
export interface EpgSearchLineup {
  channelKeys: string[];
  /** Where these channels are known; everywhere without. */
  sourceUrls?: string[];
}

export interface EpgProgramSearchResult extends EpgProgram {
  channelName?: string;
  /** Those of the lineup's channels that have this programme. */
  channelKeys: string[];
}

export interface EpgChannelSearchResult extends GuideChannelChoice {
  displayName: string;
}

export type EpgImportStatus = 'queued' | 'loading' | 'complete' | 'error' | 'cancelled';

/** The state of one guide source's import, sent at every change. */
export interface EpgImportProgress {
  /** The source as it was given: an address or a path. */
  url: string;
  status: EpgImportStatus;
  /** Grows with every import of the source. */
  generation?: number;
  /** Order among the waiting ones. */
  queuePosition?: number;
  errorCode?: string;
  /** The host whose certificate was refused. */
  errorHost?: string;
  error?: string;
  stats?: {
    totalChannels: number;
    totalPrograms: number;
    /** It broke off: this much has come. */
    isCut?: boolean;
  };
}
