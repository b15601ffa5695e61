import { computed, inject, Injectable } from '@angular/core';
import type { DownloadActionResult, DownloadRequest } from '~common/downloads/download';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';

/** Hands downloads to the desktop host. Without one, or when it fails, the answer says so; nothing rejects. */
@Injectable({ providedIn: 'root' })
export class DownloadsService {
  private readonly runtime = inject(RuntimeService);
  private readonly logger = createLogger('DownloadsService');

  readonly isAvailable = computed(() => this.runtime.supportsDownloads);

  async startDownload(request: Omit<DownloadRequest, 'downloadFolder'>): Promise<DownloadActionResult> {
    if (!this.isAvailable()) return { success: false, error: 'Downloads not available' };
    try {
      const downloadFolder = await askDesktopHost('downloadsGetDefaultFolder');
      if (!downloadFolder) return { success: false, error: 'No download folder configured' };
      return await askDesktopHost('downloadsStart', { ...request, downloadFolder });
    } catch (error) {
      this.logger.error('Error starting download:', error);
      return { success: false, error: error instanceof Error ? error.message : String(error) };
    }
  }
}
