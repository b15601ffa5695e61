/*
 * Removes all playlists once the user has confirmed it in a dialog. The counts for that dialog are
 * derived from the playlists in the store. The stored records are removed first, then the store is
 * told, and the parental locks are cleared last. A failure with the records is shown to the user,
 * one with the locks is only logged.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';
import {
  type PlaylistCounts,
  SettingsDeleteAllPlaylistsDialogComponent,
} from './settings-delete-all-playlists-dialog.component';

const logger = createLogger('SettingsResetSection');

/** Removes all sources and what is stored for them. */
@Component({
  selector: 'app-settings-reset-section',
  templateUrl: './settings-reset-section.component.html',
  styleUrl: './settings-reset-section.component.scss',
  imports: [MatButton, MatIcon, SettingsGroupComponent, SettingsItemComponent, TranslatePipe],
})
export class SettingsResetSectionComponent {
  private readonly store = inject(Store);
  private readonly records = inject(PlaylistsService);
  private readonly lock = inject(ParentalLockService);
  private readonly notices = inject(NoticesService);
  private readonly dialogs = inject(MatDialog);

  /**
   * The empty start value keeps the type free of undefined, so the counts can be computed at any
   * time.
   */
  private readonly playlists = toSignal(this.store.select(selectAllPlaylists), { initialValue: [] });
  protected readonly counts = computed(() => countPlaylistsByKind(this.playlists()));
  protected readonly isRemoving = signal(false);

  protected async confirmAndRemoveAll(): Promise<void> {
    const dialog = this.dialogs.open<SettingsDeleteAllPlaylistsDialogComponent, PlaylistCounts, boolean>(
      SettingsDeleteAllPlaylistsDialogComponent,
      { width: '460px', maxWidth: 'calc(100vw - 32px)', data: this.counts() },
    );
    // Escape or a click beside the dialog closes it with undefined, which counts as no.
    if (await firstValueFrom(dialog.afterClosed())) await this.removeAll();
  }

  private async removeAll(): Promise<void> {
    this.isRemoving.set(true);
    try {
      // Has to succeed before the store is told. If it throws, the dispatch is skipped and the
      // playlists stay on screen together with the error notice.
      await this.records.removeAll();
      this.store.dispatch(PlaylistActions.removeAllPlaylists());
      this.notices.show('SETTINGS.PLAYLISTS_REMOVED');
      // A rejection becomes false here. Without that it would reach the catch below, which would
      // report a failed removal although the playlists are already gone.
      const areLocksGone = await this.lock.clearAllLocks().catch(() => false);
      if (!areLocksGone) logger.warn('Clearing the parental locks failed.');
    } catch (error) {
      logger.error('Error removing playlists:', error);
      this.notices.show('SETTINGS.PLAYLISTS_REMOVE_FAILED', { action: 'CLOSE', error: true });
    } finally {
      this.isRemoving.set(false);
    }
  }
}

/**
 * The kind follows from the fields that are filled: a serverUrl means xtream, a macAddress means
 * stalker, neither means m3u. One playlist of each sort gives a total of 3 and 1 for each kind. An
 * empty string counts like a missing field.
 */
function countPlaylistsByKind(playlists: readonly PlaylistMeta[]): PlaylistCounts {
  // The filter only looks at truthiness, so a check may return the field itself.
  const count = (isOfKind: (playlist: PlaylistMeta) => unknown): number => playlists.filter(isOfKind).length;
  return {
    total: playlists.length,
    m3u: count(({ serverUrl, macAddress }) => !serverUrl && !macAddress),
    xtream: count(({ serverUrl }) => serverUrl),
    stalker: count(({ macAddress }) => macAddress),
  };
}
