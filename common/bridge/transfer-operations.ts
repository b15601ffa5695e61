import type {
  DownloadActionResult,
  DownloadItem,
  DownloadMetadataSnapshot,
  DownloadRequest,
} from '../downloads/download.ts';
import type { RecordingItem, RecordingProgram } from '../downloads/recording.ts';
import type { OpResult } from './bridge-records.ts';

export interface DownloadOperations {
  downloadsStart: (request: DownloadRequest) => Promise<DownloadActionResult>;
  downloadsGetList: () => Promise<DownloadItem[]>;
  downloadsGet: (id: number) => Promise<DownloadItem | null>;
  downloadsCancel: (id: number) => Promise<DownloadActionResult>;
  downloadsPause: (id: number) => Promise<DownloadActionResult>;
  downloadsResume: (id: number, folder: string) => Promise<DownloadActionResult>;
  downloadsRetry: (id: number, folder: string) => Promise<DownloadActionResult>;
  /** Loads a completed download again whose file is gone. */
  downloadsRedownloadMissing: (id: number) => Promise<DownloadActionResult>;
  /** Drops the entry; a completed file stays. */
  downloadsRemove: (id: number) => Promise<DownloadActionResult>;
  /** Drops all completed, failed and canceled entries of one source or of all. */
  downloadsClearCompleted: (playlistId?: string) => Promise<DownloadActionResult>;
  /** Answers `onDownloadLinkWanted`; null when the provider gives no address. */
  downloadsGiveLink: (id: number, url: string | null, headers?: Record<string, string>) => Promise<void>;
  downloadsUpdateMetadata: (id: number, snapshot: DownloadMetadataSnapshot) => Promise<DownloadActionResult>;
  downloadsGetDefaultFolder: () => Promise<string>;
  /** Downloads go there from now on. Rejects when nothing can be stored in it. */
  downloadsSelectFolder: (path: string) => Promise<string>;
  /** For choosing one; without a path those at the user's home. */
  listFolders: (path?: string) => Promise<FolderList>;
  downloadsPlayFile: (path: string) => Promise<DownloadActionResult>;
  downloadsRevealFile: (path: string) => Promise<DownloadActionResult>;
}

export interface FolderList {
  path: string;
  /** Absent at the top. */
  parent?: string;
  /** The full paths of the folders in it. */
  folders: string[];
}

/** How far a running download is. */
export type DownloadProgress = Pick<DownloadItem, 'id' | 'bytesDownloaded' | 'totalBytes'>;

export interface DownloadPushes {
  /** About once a second what runs; null when the list has changed. */
  onDownloadsUpdate: DownloadProgress[] | null;
  /** The id of a download that needs a new address to go on. */
  onDownloadLinkWanted: number;
}

export interface RecordingOperations {
  recordingsGetList: () => Promise<RecordingItem[]>;
  recordingsGet: (id: number) => Promise<RecordingItem | null>;
  recordingsStop: (id: number) => Promise<OpResult>;
  /** Drops the entry; the file stays. */
  recordingsRemove: (id: number) => Promise<OpResult>;
  /** Finds the recording by its file. */
  recordingsUpdatePrograms: (targetPath: string, programs: RecordingProgram[]) => Promise<OpResult>;
  recordingsPlayFile: (path: string) => Promise<DownloadActionResult>;
  recordingsRevealFile: (path: string) => Promise<DownloadActionResult>;
}

export interface RecordingPushes {
  /** The list changed. */
  onRecordingsUpdate: undefined;
}

export interface TransferOperations extends DownloadOperations, RecordingOperations {}

export interface TransferPushes extends DownloadPushes, RecordingPushes {}
