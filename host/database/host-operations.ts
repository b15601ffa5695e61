import type { OpResult } from '../../common/bridge/bridge-records.ts';
import type { ContentType } from '../../common/portals/xtream-records.ts';
import type { DownloadItem } from '../../common/downloads/download.ts';
import type { RecordingItem } from '../../common/downloads/recording.ts';
import type { AppSettings } from '../../common/settings/app-settings.ts';
import type { PlaylistMeta } from '../../common/playlists/playlist.ts';

/** What only the host itself asks of the database; pages never see these. */
export interface HostDatabaseOperations {
  /** Once at every start, before any other. */
  prepareStart: () => Promise<void>;
  /** After an update that names titles in another way; takes some seconds, in which others work too. */
  renewTitleColumns: () => Promise<void>;
  /** Stores a new M3U list, a `Playlist` in JSON. */
  storeM3uPlaylist: (record: Uint8Array) => Promise<PlaylistMeta>;
  /** Puts the channels of a list that was read again into the stored source; null when it is gone. */
  refreshM3uPlaylist: (id: string, record: Uint8Array) => Promise<PlaylistMeta | null>;
  /**
   * Puts a server's lists of categories and titles, both from `toJsonLines`, in the place of the old ones, and notes
   * that they are whole. Ids of another server than before name other titles. The last argument is the operation's id.
   */
  storeXtreamCatalogue: (
    playlistId: string,
    categories: Uint8Array,
    titles: Uint8Array,
    server: string,
    type: ContentType,
    operationId?: string,
  ) => Promise<OpResult & { count: number }>;
  /** The host's copy of the settings, as far as pages have sent them. */
  readSettings: () => Promise<Partial<AppSettings>>;
  /** Answers the copy with the changes. */
  changeSettings: (changes: Partial<AppSettings>) => Promise<Partial<AppSettings>>;
}

/** A download with what only the host needs to know of it. */
export interface StoredDownload extends DownloadItem {
  headers: Record<string, string>;
  maxConnections: number;
}

export interface HostTransferOperations {
  readDownloads: () => Promise<StoredDownload[]>;
  /** Answers the id of the new entry. */
  addDownload: (entry: Omit<StoredDownload, 'id'>) => Promise<number>;
  changeDownload: (entry: StoredDownload) => Promise<OpResult>;
  removeDownloads: (ids: number[]) => Promise<OpResult>;
  readRecordings: () => Promise<RecordingItem[]>;
  /** Answers the id of the new entry. */
  addRecording: (entry: Omit<RecordingItem, 'id'>) => Promise<number>;
  changeRecording: (entry: RecordingItem) => Promise<OpResult>;
  removeRecording: (id: number) => Promise<OpResult>;
}

/** What the import of guides asks of the database. */
export interface HostGuideOperations {
  /** Replaces the list of guides for all sources; answers these and those of M3U lists: all that count now. */
  storeGuideSources: (urls: string[]) => Promise<string[]>;
  /** When the programmes of these guides were read, in epoch milliseconds. Others are absent. */
  guideImportTimes: (urls: string[]) => Promise<Partial<Record<string, number>>>;
  /** The addresses of the lists that use this guide. */
  listsWithGuide: (guide: string) => Promise<string[]>;
}
