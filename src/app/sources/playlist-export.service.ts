import { DOCUMENT, inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { safeFileName, sanitizePlaylistTitle } from '~common/text/plain-text';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';

/** Saves an M3U list as a file. */
@Injectable({ providedIn: 'root' })
export class PlaylistExportService {
  private readonly logger = createLogger('PlaylistExportService');
  private readonly playlists = inject(PlaylistsService);
  private readonly lock = inject(ParentalLockService);
  private readonly notices = inject(NoticesService);
  private readonly document = inject(DOCUMENT);

  /** Asks for the PIN first when the list has locked groups: the file holds them too. */
  async exportPlaylist(playlist: PlaylistMeta): Promise<void> {
    if (!(await this.lock.requestFullAccess(playlist._id))) return;
    try {
      const pieces = await this.playlists.exportM3u(playlist._id);
      if (pieces.length === 0) throw new Error('The list has no channels');
      this.save(pieces, fileNameOf(playlist));
    } catch (error) {
      this.logger.error('Failed to export a playlist:', error);
      this.notices.show('HOME.PLAYLISTS.EXPORT_FAILED', { action: 'CLOSE', duration: 5000, error: true });
    }
  }

  private save(pieces: Blob[], fileName: string): void {
    const url = URL.createObjectURL(new Blob(pieces, { type: 'audio/x-mpegurl;charset=utf-8' }));
    const link = this.document.createElement('a');
    link.href = url;
    link.download = fileName;
    link.click();
    // The browser reads it after the click.
    setTimeout(() => URL.revokeObjectURL(url), 60_000);
  }
}

/** Many lists are called like the file that they came from. */
function fileNameOf({ title }: PlaylistMeta): string {
  const name = sanitizePlaylistTitle(title).replace(/\.m3u8?$/i, '');
  return `${safeFileName(name) || 'playlist'}.m3u8`;
}
