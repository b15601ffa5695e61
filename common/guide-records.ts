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

/** Whom a search of programmes is for. */
export interface EpgSearchLineup {
  /** The keys of the channels that the user may watch. */
  channelKeys: string[];
  /** Where these channels are known; everywhere without. */
  sourceUrls?: string[];
  /** Keys and names of those that the parental lock withholds. What only they broadcast is not found. */
  withheldKeys?: string[];
}

export interface EpgProgramSearchResult extends EpgProgram {
  channelName?: string;
  /** Those of the lineup's channels that have this programme. */
  channelKeys: string[];
}

export interface EpgChannelSearchResult {
  id: string;
  displayName: string;
}

/** The guide channel that the user chose for a channel. */
export interface EpgMapping {
  epgChannelId: string;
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
