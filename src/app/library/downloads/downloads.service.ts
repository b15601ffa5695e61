import { computed, DestroyRef, inject, Injectable, Injector, signal } from '@angular/core';
import type { DownloadProgress } from '~common/bridge/transfer-operations';
import type {
  DownloadActionResult,
  DownloadContentType,
  DownloadItem,
  DownloadMetadataSnapshot,
  DownloadRequest,
} from '~common/downloads/download';
import { readText, readTexts } from '~common/portals/fields';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { FolderDialogService } from '~/core/dialogs/folder-dialog.service';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { isActiveDownload, isInProgressDownload } from './download-status';
import { HostFiles } from './host-files';

/** The desktop host's downloads. */
@Injectable({ providedIn: 'root' })
export class DownloadsService extends HostFiles<DownloadItem> {
  private readonly runtime = inject(RuntimeService);
  private readonly folders = inject(FolderDialogService);
  private readonly connections = inject(AccountConnections);
  private readonly injector = inject(Injector);
  private readonly folder = signal('');
  private readonly running = signal<ReadonlyMap<number, DownloadProgress>>(new Map());

  readonly isAvailable = computed(() => this.runtime.supportsDownloads);
  /** How far one is that runs, `progressOf` tells: that changes far more often. */
  readonly downloads = this.shown;
  readonly downloadFolder = this.folder.asReadonly();
  readonly isLoadingDownloads = this.loadState.isLoading;
  readonly hasLoadedDownloads = this.loadState.hasLoaded;
  readonly hasAuthoritativeDownloadList = this.loadState.hasAuthoritativeList;
  readonly hasDownloads = computed(() => this.downloads().length > 0);
  readonly activeCount = computed(() => this.downloads().filter(isActiveDownload).length);

  constructor() {
    super();
    if (!this.isAvailable()) return;
    followHost('onDownloadsUpdate', (progress) => {
      if (progress) this.running.set(new Map(progress.map((one) => [one.id, one])));
      else void this.loadDownloads();
    });
    followHost('onDownloadLinkWanted', (id) => void this.giveLink(id));
    // Another program may have deleted files.
    const recheck = (): void => void (this.hasDownloads() && this.loadDownloads());
    addEventListener('focus', recheck);
    inject(DestroyRef).onDestroy(() => removeEventListener('focus', recheck));
    void this.loadDownloads();
    void this.loadDownloadFolder();
  }

  loadDownloads(): Promise<void> {
    return this.load();
  }

  protected async read(): Promise<DownloadItem[]> {
    const items = await askDesktopHost('downloadsGetList');
    // Earlier versions stored texts as providers send them.
    for (const item of items) {
      item.title = readText(item.title);
      readTexts([item.metadataSnapshot, item.portalItem]);
    }
    return items;
  }

  /** Empty without one. */
  async loadDownloadFolder(): Promise<string> {
    if (!this.isAvailable()) return '';
    try {
      this.folder.set(await askDesktopHost('downloadsGetDefaultFolder'));
      return this.folder();
    } catch (error) {
      this.logger.error('Error getting default folder:', error);
      return '';
    }
  }

  startDownload(request: Omit<DownloadRequest, 'downloadFolder'>): Promise<DownloadActionResult> {
    const maxConnections = request.maxConnections ?? this.connections.maxConnectionsOf(request.url);
    return this.withFolder((downloadFolder) =>
      this.ask('downloadsStart', { ...request, maxConnections, downloadFolder }),
    );
  }

  resumeDownload(id: number): Promise<DownloadActionResult> {
    return this.withFolder((folder) => this.ask('downloadsResume', id, folder));
  }

  retryDownload(id: number): Promise<DownloadActionResult> {
    return this.withFolder((folder) => this.ask('downloadsRetry', id, folder));
  }

  cancelDownload(id: number): Promise<DownloadActionResult> {
    return this.ask('downloadsCancel', id);
  }

  pauseDownload(id: number): Promise<DownloadActionResult> {
    return this.ask('downloadsPause', id);
  }

  redownloadMissing(id: number): Promise<DownloadActionResult> {
    return this.ask('downloadsRedownloadMissing', id);
  }

  removeDownload(id: number): Promise<DownloadActionResult> {
    return this.ask('downloadsRemove', id);
  }

  /** Leaves those that the parental lock withholds. */
  async clearCompleted(playlistId?: string): Promise<DownloadActionResult> {
    const shown = this.downloads();
    if (shown.length === this.all().length) return this.ask('downloadsClearCompleted', playlistId);
    const ended = shown.filter(
      (item) => !isInProgressDownload(item) && (playlistId === undefined || item.playlistId === playlistId),
    );
    const answers = await Promise.all(ended.map(({ id }) => this.removeDownload(id)));
    return answers.find(({ success }) => !success) ?? { success: true };
  }

  playDownload(filePath: string): Promise<DownloadActionResult> {
    return this.openFile('downloadsPlayFile', filePath);
  }

  revealFile(filePath: string): Promise<DownloadActionResult> {
    return this.openFile('downloadsRevealFile', filePath);
  }

  /** The list has the new snapshot when this answers. */
  async updateMetadata(id: number, snapshot: DownloadMetadataSnapshot): Promise<DownloadActionResult> {
    const answer = await this.ask('downloadsUpdateMetadata', id, snapshot);
    if (answer.success) await this.loadDownloads();
    return answer;
  }

  /** Lets the user choose where downloads go; null when that was cancelled or did not work. */
  async selectFolder(): Promise<string | null> {
    if (!this.isAvailable()) return null;
    const path = await this.folders.choose(this.folder());
    if (!path) return null;
    try {
      this.folder.set(await askDesktopHost('downloadsSelectFolder', path));
      return path;
    } catch (error) {
      this.logger.error('Error selecting folder:', error);
      return null;
    }
  }

  /** The newest that is known of how far it is. */
  progressOf(item: DownloadItem): Pick<DownloadItem, 'bytesDownloaded' | 'totalBytes'> {
    return (item.status === 'downloading' && this.running().get(item.id)) || item;
  }

  getProgressPercent(item: DownloadItem): number {
    const { bytesDownloaded = 0, totalBytes } = this.progressOf(item);
    return totalBytes ? Math.round((bytesDownloaded / totalBytes) * 100) : 0;
  }

  getDownloadByContent(
    xtreamId: number,
    playlistId: string,
    contentType: DownloadContentType,
  ): DownloadItem | undefined {
    return this.downloads().find(
      (item) =>
        item.xtreamId === xtreamId && item.playlistId === playlistId && item.contentType === contentType,
    );
  }

  private async giveLink(id: number): Promise<void> {
    try {
      const item = await askDesktopHost('downloadsGet', id);
      const { StalkerFreshLinks } = await import('~/stalker/protocol/stalker-fresh-links.service');
      const link = item && (await this.injector.get(StalkerFreshLinks).find(item));
      await askDesktopHost('downloadsGiveLink', id, link?.url ?? null, link?.headers);
    } catch (error) {
      this.logger.warn('No new address for a download', error);
      await askDesktopHost('downloadsGiveLink', id, null);
    }
  }

  private async withFolder(
    action: (folder: string) => Promise<DownloadActionResult>,
  ): Promise<DownloadActionResult> {
    const folder = await this.loadDownloadFolder();
    return folder ? action(folder) : { success: false, error: this.translate('DOWNLOADS.NO_FOLDER') };
  }
}
