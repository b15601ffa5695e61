import { inject, Injectable, type Type } from '@angular/core';
import { MatDialog, type MatDialogConfig } from '@angular/material/dialog';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist, isXtreamPlaylist } from '~common/playlists/playlist-kind';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import type { AddPlaylistDialogData, NewSourceKind } from './add/add-playlist-dialog.component';

/** Opens the dialogs about sources. Each is loaded when it is opened first. */
@Injectable({ providedIn: 'root' })
export class SourceDialogsService {
  private readonly dialogs = inject(MatDialog);
  private readonly lock = inject(ParentalLockService);
  private readonly shellActions = inject(WORKSPACE_SHELL_ACTIONS);

  openAdd(kind?: NewSourceKind): Promise<void> {
    return this.open(
      () => import('./add/add-playlist-dialog.component').then((m) => m.AddPlaylistDialogComponent),
      {
        data: { kind } satisfies AddPlaylistDialogData,
        width: '640px',
        maxWidth: 'calc(100vw - 32px)',
        // In the middle, the tabs would move away from the mouse with the height of each form. Here the highest is there.
        position: { top: 'max(5vh, 50vh - 300px)' },
        // The tabs come first, but the first field is what one wants.
        autoFocus: 'form :is(input, textarea, button):not([hidden])',
      },
    );
  }

  /** Asks for the PIN first when something of the source is locked: the details name its address and login. */
  async openInfo(playlist: PlaylistMeta): Promise<void> {
    if (!(await this.lock.requestFullAccess(playlist._id))) return;
    await this.open(() => import('./info/playlist-info.component').then((m) => m.PlaylistInfoComponent), {
      data: playlist,
    });
  }

  /** The account at the provider of a portal. */
  openAccount(playlist: PlaylistMeta): void {
    if (isXtreamPlaylist(playlist)) {
      this.shellActions.openAccountInfo({ playlist });
    } else if (isStalkerPlaylist(playlist)) {
      this.shellActions.openStalkerAccountInfo({ playlist });
    }
  }

  private async open<Data>(load: () => Promise<Type<unknown>>, config: MatDialogConfig<Data>): Promise<void> {
    this.dialogs.open(await load(), config);
  }
}
