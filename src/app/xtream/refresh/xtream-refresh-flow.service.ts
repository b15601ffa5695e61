import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistBusyService } from '~/playlists/refresh/playlist-busy.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { clearXtreamImportCancelledFlag } from '../import/import-cancelled-flag';
import { XtreamRefreshRequests } from '../import/refresh-requests';

/** Refreshes an Xtream source: opens it, which fetches its lists anew. The old ones stay until the new ones have come. */
@Injectable({ providedIn: 'root' })
export class XtreamRefreshFlowService {
  private readonly logger = createLogger('XtreamRefreshFlowService');
  private readonly dataSource = inject(XtreamDataSource);
  private readonly refreshRequests = inject(XtreamRefreshRequests);
  private readonly playlists = inject(PlaylistsService);
  private readonly busy = inject(PlaylistBusyService);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();

  /** Settles when the source opens, or when the user declines. Shows a failure itself. */
  async refresh({ _id: playlistId }: PlaylistMeta): Promise<void> {
    if (!(await this.confirm())) return;
    const release = this.busy.mark([playlistId]);
    try {
      await this.dataSource.requestRefresh(playlistId);
      clearXtreamImportCancelledFlag(playlistId);
      this.refreshRequests.add(playlistId);
      // The new date lets an open source begin anew. Record and list must have the same one.
      const playlist = { _id: playlistId, updateDate: Date.now() };
      await this.playlists.updatePlaylistMeta(playlist);
      this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
      await this.router.navigate(['/workspace', 'xtreams', playlistId]);
    } catch (error) {
      this.logger.error('Failed to refresh an Xtream source:', error);
      this.notices.show('HOME.PLAYLISTS.REFRESH_FAILED', { action: 'CLOSE', duration: 5000, error: true });
    } finally {
      release();
    }
  }

  private confirm(): Promise<boolean> {
    return new Promise((resolve) => {
      this.dialogs.openConfirmDialog({
        title: this.translate('HOME.PLAYLISTS.REFRESH_XTREAM'),
        message: this.translate('HOME.PLAYLISTS.REFRESH_XTREAM_MESSAGE'),
        onConfirm: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
  }
}
