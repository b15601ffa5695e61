import type { StalkerCategoryType } from '../content-place.ts';
import type { CategoryType } from '../portals/xtream-records.ts';
import type { UpdateChannel } from '../settings/app-settings.ts';

export interface OpResult {
  success: boolean;
  error?: string;
}

/** What the user trusted in spite of a warning, from the settings. */
export interface EpgTrustOptions {
  /** Guide addresses that may lie in a private network. */
  trustedPrivateNetworkEpgUrls: string[];
  /** Hosts with an invalid certificate: lower case, IPv6 without brackets. */
  trustedInsecureTlsHosts: string[];
}

/** Progress of a long database operation: `started`, any number of `progress`, then one of the others. */
export interface DbOperationEvent {
  operationId: string;
  operation: 'save-content' | 'delete-playlist';
  status: 'started' | 'progress' | 'completed' | 'cancelled' | 'error';
  phase?: DbOperationPhase;
  /** What is done so far; `increment` is what was done since the last event. An event has one of them. */
  current?: number;
  increment?: number;
  total?: number;
}

export type DbOperationPhase = 'saving-content' | 'deleting-content';

/** The locked categories of each source. What is missing is not locked. */
export interface ParentalLockMap {
  version: 1;
  playlists: Record<string, PlaylistLocks>;
}

export interface PlaylistLocks {
  /** Titles of groups. */
  m3u?: string[];
  /** The provider's category ids, as for Stalker. */
  xtream?: Partial<Record<CategoryType, number[]>>;
  stalker?: Partial<Record<StalkerCategoryType, string[]>>;
}

export interface WindowState {
  isMaximized: boolean;
  isFullScreen: boolean;
}

export type DesktopPlatform = 'darwin' | 'win32' | 'linux';

/** What a remote control shows. */
export interface RemoteControlStatus {
  portal: 'm3u' | 'xtream' | 'stalker' | 'unknown';
  isLiveView: boolean;
  channelName?: string;
  /** Counts from 1. */
  channelNumber?: number;
  epgTitle?: string;
  epgStart?: string;
  epgEnd?: string;
  supportsVolume: boolean;
  /** From 0 to 1. */
  volume?: number;
  muted?: boolean;
}

export type RemoteControlCommand =
  /** The number counts from 1. */
  | { type: 'channel-select-number'; number: number }
  | { type: 'volume-up' | 'volume-down' | 'volume-toggle-mute' };

export interface ChannelChange {
  /** `up` is the previous channel. */
  direction: 'up' | 'down';
}

export type AppUpdateState =
  | 'unsupported'
  | 'idle'
  | 'checking'
  | 'available'
  | 'not-available'
  | 'downloading'
  | 'downloaded'
  | 'error';

export interface AppUpdateStatus {
  status: AppUpdateState;
  /** The channel in use. */
  channel: UpdateChannel;
  /** The channel on which this status was found, when it is another. */
  verdictChannel?: UpdateChannel;
  /** The channel that the running build came from. */
  installedChannel?: UpdateChannel;
  /** False: the user installs by hand. */
  supportedSelfUpdate: boolean;
  currentVersion: string;
  latestVersion?: string;
  manualDownloadUrl?: string;
  release?: { version: string };
  /** From 0 to 100, while downloading. */
  progress?: { percent: number };
  error?: string;
}

export interface AppUpdateReleaseNotesRequest {
  version?: string;
  /** The release before or after that version. */
  direction?: 'previous' | 'next';
  fallbackToLatest?: true;
}

export interface AppUpdateReleaseNotes {
  version: string;
  tagName: string;
  releaseName: string;
  publishedAt: string;
  bodyMarkdown: string;
  htmlUrl: string;
  hasPrevious: boolean;
  hasNext: boolean;
}
