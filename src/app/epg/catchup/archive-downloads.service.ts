/*
 * Resolves a past programme's address, hands it to the downloads service, and shows one notice for
 * the outcome. A set of keys, held while a request is under way, keeps the same programme from
 * being queued twice at once.
 */
import { inject, Injectable } from '@angular/core';
import type { DownloadRequest } from '~common/downloads/download';
import { NoticesService } from '~/core/dialogs/notices.service';
import { DownloadsService } from '~/library/downloads/downloads.service';
import type { ArchiveUrlSource } from './archive-copy.service';

/** A past programme to download; its address and kind are added. */
export type ArchiveDownloadRequest = Omit<DownloadRequest, 'url' | 'contentType' | 'downloadFolder'>;

type Outcome = 'QUEUED' | 'EXISTS' | 'TS_ONLY' | 'FAILED';

/** Queues past programmes as downloads, and says what came of it. */
@Injectable({ providedIn: 'root' })
export class ArchiveDownloadsService {
  private readonly downloads = inject(DownloadsService);
  private readonly notices = inject(NoticesService);
  private readonly pending = new Set<string>();

  /** Does nothing where there are no downloads, and while the same programme is being queued. */
  async start(request: ArchiveDownloadRequest, getUrl: ArchiveUrlSource): Promise<void> {
    const { playlistId, xtreamId, catchup } = request;
    // Text, because a Set compares arrays by identity. Playlist 'home', id 7 and times 10 to 20
    // give ["home",7,10,20].
    const key = JSON.stringify([playlistId, xtreamId, catchup?.startTimestamp, catchup?.stopTimestamp]);
    if (!this.downloads.isAvailable() || this.pending.has(key)) return;
    this.pending.add(key);
    // Errors become an outcome here, so the key is always released and a failed programme can be
    // tried again.
    const outcome = await this.queue(request, getUrl).catch((): Outcome => 'FAILED');
    this.pending.delete(key);
    this.notices.show(`EPG.PROGRAM_DIALOG.ARCHIVE_DOWNLOAD_${outcome}`, { duration: 5000 });
  }

  private async queue(request: ArchiveDownloadRequest, getUrl: ArchiveUrlSource): Promise<Outcome> {
    const url = (await getUrl()) ?? '';
    // A missing or malformed address makes the URL constructor throw, which start reports as
    // FAILED.
    if (isHlsAddress(new URL(url))) return 'TS_ONLY';
    const { success, reason } = await this.downloads.startDownload({
      ...request,
      url,
      contentType: 'catchup',
    });
    if (success) return 'QUEUED';
    // Any stated reason counts as already existing; a bare error doesn't.
    return reason ? 'EXISTS' : 'FAILED';
  }
}

/**
 * Looks at the path's ending and at every query value, whatever its parameter is called.
 */
function isHlsAddress({ pathname, searchParams }: URL): boolean {
  return /\.m3u8$/i.test(pathname) || [...searchParams.values()].some((value) => /^m3u8$/i.test(value));
}
