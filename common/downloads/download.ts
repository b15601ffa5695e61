import type { ContentPlace } from '../content-place.ts';
import type { IsoText } from '../iso-text.ts';
import type { PortalLink } from '../playback-records.ts';
import type { PortalItemEntry } from '../playlists/playlist.ts';

export type DownloadContentType = 'vod' | 'episode' | 'catchup';
export type DownloadStatus = 'queued' | 'downloading' | 'paused' | 'completed' | 'failed' | 'canceled';

/** Which kind of Stalker series an episode belongs to; each numbers its episodes in its own way. */
export type EpisodeIdentityScope = 'stalker-embedded-vod' | 'stalker-lazy-vod' | 'stalker-regular-series';

/** The title that a download holds. */
export interface DownloadIdentity {
  playlistId: string;
  contentType: DownloadContentType;
  /** The provider's id of the film or episode; of the channel for an earlier programme. */
  xtreamId: number;
  /** Episodes only, as the two numbers. */
  seriesXtreamId?: number;
  seasonNumber?: number;
  episodeNumber?: number;
  /** Episodes of Stalker portals only. */
  episodeIdentityScope?: EpisodeIdentityScope;
}

/** The programme that is downloaded from a channel's archive; times in epoch seconds. */
export interface CatchupDownloadInfo {
  channelName: string;
  startTimestamp: number;
  stopTimestamp: number;
  /** When the provider drops the programme. */
  expiresAt?: number;
}

interface DownloadCore extends DownloadIdentity {
  title: string;
  url: string;
  posterUrl?: string;
  metadataSnapshot?: DownloadMetadataSnapshot;
  catchup?: CatchupDownloadInfo;
  /** By this the parental lock hides it. */
  place?: ContentPlace;
  /** Stalker portals: what the page of the film or series is opened with. */
  portalItem?: PortalItemEntry;
  /** Stalker portals: `url` expires, and this gives another one. */
  portalLink?: PortalLink;
}

export interface DownloadRequestHeaders {
  userAgent?: string;
  referer?: string;
  origin?: string;
}

export interface DownloadRequest extends DownloadCore {
  downloadFolder: string;
  /** Absent: those of the source. */
  headers?: DownloadRequestHeaders;
  playlistType?: 'xtream' | 'stalker';
  playlistName?: string;
  serverUrl?: string;
  portalUrl?: string;
  macAddress?: string;
  /** How many streams the account may have at once; absent: one. */
  maxConnections?: number;
}

export interface DownloadItem extends DownloadCore {
  id: number;
  status: DownloadStatus;
  fileAvailability: 'available' | 'missing';
  /** The file, finished or not. */
  filePath?: string;
  /** Absent or 0 when the size is not known. */
  totalBytes?: number;
  bytesDownloaded?: number;
  errorMessage?: string;
  createdAt: IsoText;
  updatedAt: IsoText;
}

export type DownloadRefusalReason = 'already-in-progress' | 'already-downloaded' | 'file-missing';

export interface DownloadActionResult {
  success: boolean;
  error?: string;
  /** Why a start was refused, or a file not opened. */
  reason?: DownloadRefusalReason;
}

/** What was known of a title when it was downloaded, to show it without its source. */
export interface DownloadMetadataSnapshot {
  version: 1;
  /** Language of the texts. */
  language: string;
  title: string;
  originalTitle?: string;
  plot?: string;
  releaseDate?: string;
  year?: number;
  durationMinutes?: number;
  genres?: string[];
  rating?: number;
  status?: string;
  posterUrl?: string;
  backdropUrl?: string;
  tmdbId?: number;
  providerCategoryId?: string;
  cast?: MetadataPerson[];
  /** Directors of a film, creators of a series. */
  creators?: MetadataPerson[];
  enrichedAt?: IsoText;
  mediaKind: 'movie' | 'series';
  episode?: MetadataEpisode;
}

export interface MetadataPerson {
  tmdbPersonId?: number;
  name: string;
  /** The character played. */
  role?: string;
  profileUrl?: string;
}

export interface MetadataEpisode {
  title?: string;
  plot?: string;
  stillUrl?: string;
  seasonNumber: number;
  episodeNumber: number;
}
