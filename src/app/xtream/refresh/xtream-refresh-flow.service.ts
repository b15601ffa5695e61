import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { firstValueFrom } from 'rxjs';
import type { DbOperationEvent } from '~common/bridge/bridge-records';
import { createOperationId } from '~common/identifiers';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { askDesktopHost, offersOperations } from '~/core/bridge/bridge-access';
import { isAbortError } from '~/core/database/database-operation';
import { DatabaseService } from '~/core/database/database.service';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { joinRestoreStates, PendingRestoreService } from '~/playlists/refresh/pending-restore.service';
import { PlaylistBusyService } from '~/playlists/refresh/playlist-busy.service';
import type { XtreamRefreshPreparation } from '~/playlists/refresh/playlist-refresh-action.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';

/**
 * Refreshes an Xtream source of the desktop version: puts aside what the user made of the catalogue, deletes the
 * catalogue and opens the source, which then fetches it again and brings the user's data back.
 */
@Injectable({ providedIn: 'root' })
export class XtreamRefreshFlowService {
  private readonly logger = createLogger('XtreamRefreshFlowService');
  private readonly database = inject(DatabaseService);
  private readonly positions = inject(PlaybackPositionBridge);
  private readonly playlists = inject(PlaylistsService);
  private readonly pendingRestores = inject(PendingRestoreService);
  private readonly busy = inject(PlaylistBusyService);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();

  /** Settles when the source opens, or when the user declines. Shows a failure itself. */
  async refresh(
    playlist: PlaylistMeta,
    report: (preparation: XtreamRefreshPreparation | undefined) => void,
  ): Promise<void> {
    if (!(await this.confirm())) return;
    const { _id: playlistId } = playlist;
    const release = this.busy.mark([playlistId]);
    try {
      await this.prepare(playlistId, report);
      await this.router.navigate(['/workspace', 'xtreams', playlistId]);
    } catch (error) {
      if (isAbortError(error)) return;
      this.logger.error('Failed to refresh an Xtream source:', error);
      this.notices.show('HOME.PLAYLISTS.REFRESH_FAILED', { action: 'CLOSE', duration: 5000, error: true });
    } finally {
      report(undefined);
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

  private async prepare(
    playlistId: string,
    report: (preparation: XtreamRefreshPreparation) => void,
  ): Promise<void> {
    const operationId = createOperationId('xtream-refresh');
    report({ playlistId, operationId, phase: 'collecting-user-data' });
    // All of this must be readable before anything is deleted.
    const parked = this.pendingRestores.getOrThrow(playlistId);
    const [playbackPositions, pins] = await Promise.all([
      this.positions.getAllPlaybackPositions(playlistId),
      offersOperations('dbListVodSourcePins') ? askDesktopHost('dbListVodSourcePins', playlistId) : [],
    ]);
    const onEvent = ({ phase, current, total }: DbOperationEvent): void => {
      if (phase) report({ playlistId, operationId, phase, current, total });
    };
    const userData = await this.database.deleteXtreamPlaylistContent(playlistId, { operationId, onEvent });

    const sourcePins = pins.map(({ matchKey, contentId, updatedAt }) => ({ matchKey, contentId, updatedAt }));
    const state = { ...userData, playbackPositions, sourcePins };
    this.pendingRestores.park(playlistId, parked ? joinRestoreStates(parked, state) : state);

    // The new date makes the source fetch its catalogue. Record and list must have the same one.
    const playlist = { _id: playlistId, updateDate: Date.now() };
    await firstValueFrom(this.playlists.updatePlaylistMeta(playlist));
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
  }
}
