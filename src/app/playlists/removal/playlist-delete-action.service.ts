import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { playlistDisplayTitle } from '../records/playlist-patch';
import { PlaylistsService } from '../records/playlists.service';
import { PlaylistBusyService } from '../refresh/playlist-busy.service';
import { PlaylistActions } from '../store/playlist.actions';

/** Removes a source with everything that is kept for it. */
@Injectable({ providedIn: 'root' })
export class PlaylistDeleteActionService {
  private readonly logger = createLogger('PlaylistDeleteActionService');
  private readonly playlists = inject(PlaylistsService);
  private readonly busy = inject(PlaylistBusyService);
  private readonly store = inject(Store);
  private readonly settings = inject(SettingsStore);
  private readonly guides = inject(EpgSourcesService);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();

  /** Asks first, and takes the source off the list afterwards. */
  confirmAndDelete(playlist: PlaylistMeta): void {
    this.dialogs.openConfirmDialog({
      title: `${this.translate('HOME.PLAYLISTS.REMOVE_DIALOG.TITLE')}: ${playlistDisplayTitle(playlist, '')}`,
      message: this.translate('HOME.PLAYLISTS.REMOVE_DIALOG.MESSAGE'),
      onConfirm: async () => {
        if (!(await this.deletePlaylist(playlist))) return;
        this.store.dispatch(PlaylistActions.playlistRemovalCommitted({ playlistId: playlist._id }));
        this.notices.show('HOME.PLAYLISTS.REMOVE_DIALOG.SUCCESS', { duration: 2000 });
        // Its guide goes, too.
        if (playlist.epgUrls?.length)
          this.guides
            .synchronize(this.settings.epgUrl())
            .catch((error: unknown) => this.logger.warn('Could not reconcile the guide sources:', error));
      },
    });
  }

  /** Shows a failure itself and answers false. The caller tells the store of a removal. */
  async deletePlaylist({ _id }: PlaylistMeta): Promise<boolean> {
    const release = this.busy.mark([_id]);
    try {
      await this.playlists.deletePlaylist(_id);
      return true;
    } catch (error) {
      this.logger.error('Failed to delete a source:', error);
      this.notices.show('HOME.PLAYLISTS.REMOVE_DIALOG.FAILED', {
        action: 'CLOSE',
        duration: 5000,
        error: true,
      });
      return false;
    } finally {
      release();
    }
  }
}
