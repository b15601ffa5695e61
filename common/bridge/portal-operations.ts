import type { M3uSource, Playlist, PlaylistMeta, RefreshOutcome } from '../playlists/playlist.ts';
import type {
  SourceHealth,
  SourceProbe,
  StalkerRequest,
  XtreamAnswer,
  XtreamImport,
  XtreamRequest,
} from '../portals/portal-requests.ts';
import type { EpgTrustOptions, OpResult } from './bridge-records.ts';

/** M3U lists, read and stored without the page. */
export interface PlaylistFileOperations {
  /** Reads and stores a new list. */
  importPlaylist: (source: M3uSource, trust: EpgTrustOptions) => Promise<PlaylistMeta>;
  /** Reads a list and stores nothing. */
  fetchPlaylistByUrl: (
    request: { url: string; userAgent?: string },
    trust: EpgTrustOptions,
  ) => Promise<Playlist>;
  /** Reads stored lists again. One outcome for each, in order, and the records that changed. */
  autoUpdatePlaylists: (
    playlists: PlaylistMeta[],
    trust: EpgTrustOptions,
  ) => Promise<{ playlists: PlaylistMeta[]; outcomes: RefreshOutcome[] }>;
  /** Where a chosen or dropped file lies on this machine. */
  getPathForFile: (file: File) => Promise<string | null>;
}

/** Requests to portals, and checks whether sources and streams answer. */
export interface PortalRequestOperations {
  xtreamRequest: (request: XtreamRequest) => Promise<XtreamAnswer>;
  /**
   * Fetches a type's categories and titles from the server and stores them, without the page. The old ones stay until all
   * has come. Progress is that of the operation `save-content`.
   */
  xtreamImport: (request: XtreamImport) => Promise<OpResult & { count: number }>;
  /** The import's running requests reject with an `AbortError`. */
  xtreamCancelSession: (sessionId: string) => Promise<OpResult>;
  /** Reads no more than the beginning, which tells a stream from a page. */
  xtreamProbeUrl: (
    url: string,
    method: string,
    userAgent?: string,
  ) => Promise<{ status: number; isStream: boolean; longestSeconds?: number }>;
  /** The portal's answer, unread; text when it is no JSON. */
  stalkerRequest: (request: StalkerRequest) => Promise<unknown>;
  resetHostConnectivityGuard: (url: string) => Promise<{ reset: boolean }>;
  /** Status 0: no HTTP answer. */
  probeStreamUrl: (
    url: string,
    method: 'HEAD' | 'GET',
    headers: { userAgent?: string; referer?: string; origin?: string },
  ) => Promise<{ status: number; latencyMs: number }>;
  probeM3uSource: (
    request: SourceProbe & {
      url?: string;
      filePath?: string;
      userAgent?: string;
      referrer?: string;
      origin?: string;
    },
  ) => Promise<SourceHealth>;
}

/** Streams that the page itself plays. */
export interface StreamOperations {
  /**
   * With an address: its requests carry these headers from now on; the address alone removes them.
   * Without one: headers for all streams.
   */
  setUserAgent: (
    userAgent?: string,
    referer?: string,
    streamUrl?: string,
    extra?: { authorization?: string; cookie?: string },
  ) => Promise<void>;
  /**
   * The page plays a stream, or does so no longer. Answers when downloads have made room for it, and whether its provider
   * may still count one.
   */
  setStreamWatched: (streamUrl: string, isWatched: boolean) => Promise<boolean>;
  setPlaybackKeepAwake: (hold: boolean) => Promise<void>;
}

export interface PortalOperations extends PlaylistFileOperations, PortalRequestOperations, StreamOperations {}
