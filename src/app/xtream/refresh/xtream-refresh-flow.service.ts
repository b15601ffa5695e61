/*
 * Asks the user, requests new lists for one Xtream source, and brings that source up with them.
 * The steps run in a fixed order: confirmation, busy mark, request to the data source, bookkeeping
 * for the import, then display. Display forks on the route: a source that is on screen loads its
 * content again in place, another one is reached by navigation. Failures after the confirmation
 * end in a log entry and a notice, so the caller gets no rejection for them.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { PlaylistBusyService } from '~/playlists/refresh/playlist-busy.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { clearXtreamImportCancelledFlag } from '../import/import-cancelled-flag';
import { XtreamRefreshRequests } from '../import/refresh-requests';
import { XtreamStore } from '../store/xtream.store';

/**
 * Refreshes an Xtream source. Who is in it stays where he is, with what plays; else it is opened. The old lists stay until
 * the new ones have come.
 */
@Injectable({ providedIn: 'root' })
export class XtreamRefreshFlowService {
  private readonly logger = createLogger('XtreamRefreshFlowService');
  private readonly dataSource = inject(XtreamDataSource);
  private readonly refreshRequests = inject(XtreamRefreshRequests);
  private readonly busy = inject(PlaylistBusyService);
  private readonly xtream = inject(XtreamStore);
  private readonly context = inject(PlaylistContextService);
  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();

  /** Settles when the lists are on their way, or when the user declines. Shows a failure itself. */
  async refresh({ _id: playlistId }: PlaylistMeta): Promise<void> {
    // Declining ends here, before the busy mark is taken, so there is nothing to release.
    if (!(await this.confirm())) return;
    const release = this.busy.mark([playlistId]);
    try {
      // A rejection here skips the next two steps, so the cancelled flag and the refresh requests
      // stay as they were.
      await this.dataSource.requestRefresh(playlistId);
      clearXtreamImportCancelledFlag(playlistId);
      this.refreshRequests.add(playlistId);
      if (this.context.routePlaylistId() === playlistId) {
        await this.xtream.retryContentInitialization();
        // The finally block runs after this return too, and releases the mark.
        return;
      }
      // It may have been open before.
      if (this.xtream.playlistId() === playlistId) this.xtream.openPlaylist(null);
      // Reached only when the route names another source or none. It is awaited, so the busy mark
      // lasts until the navigation has settled.
      await this.router.navigate(['/workspace', 'xtreams', playlistId]);
    } catch (error) {
      this.logger.error('Failed to refresh an Xtream source:', error);
      this.notices.show('HOME.PLAYLISTS.REFRESH_FAILED', { action: 'CLOSE', duration: 5000, error: true });
    } finally {
      release();
    }
  }

  private confirm(): Promise<boolean> {
    // Turns the two callbacks of the dialog into one answer that refresh can await.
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
