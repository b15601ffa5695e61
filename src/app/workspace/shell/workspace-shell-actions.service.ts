/*
 * Carries out actions that pages and the frame share: opening the pages that span all sources, and
 * the account dialogs. Which dialogs exist is decided by the injected `SOURCE_DIALOGS`, whose
 * loaders may be missing. Callers can ask `offersAccountInfo` first; without a loader, opening
 * does nothing.
 */
import { inject, Injectable, type Type } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { Router } from '@angular/router';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isPortalPlaylist, isXtreamPlaylist } from '~common/playlists/playlist-kind';
import type {
  StalkerAccountInfoData,
  WorkspaceShellActions,
  XtreamAccountInfoData,
} from '~/navigation/workspace-frame';
import { SOURCE_DIALOGS } from '../source-dialogs';

@Injectable({ providedIn: 'root' })
export class WorkspaceShellActionsService implements WorkspaceShellActions {
  private readonly router = inject(Router);
  private readonly dialogs = inject(MatDialog);
  private readonly sourceDialogs = inject(SOURCE_DIALOGS);

  openGlobalSearch(query = ''): void {
    const q = query.trim();
    void this.router.navigate(['/workspace/search'], { queryParams: q ? { q } : {} });
  }

  openGlobalRecent(): void {
    void this.router.navigate(['/workspace/global-recent']);
  }

  offersAccountInfo(playlist: PlaylistMeta): boolean {
    const { xtreamAccount, stalkerAccount } = this.sourceDialogs;
    // Anything that isn't Xtream falls to the Stalker dialog here, plain playlists included; the
    // portal check on the next line rules those out.
    const dialog = isXtreamPlaylist(playlist) ? xtreamAccount : stalkerAccount;
    return isPortalPlaylist(playlist) && dialog !== undefined;
  }

  openAccountInfo(data: XtreamAccountInfoData): void {
    void this.openDialog(this.sourceDialogs.xtreamAccount, data);
  }

  openStalkerAccountInfo(data: StalkerAccountInfoData): void {
    void this.openDialog(this.sourceDialogs.stalkerAccount, data);
  }

  private async openDialog(load: (() => Promise<Type<unknown>>) | undefined, data: unknown): Promise<void> {
    // The component class is loaded on demand. Without a loader this yields undefined and no
    // dialog opens.
    const dialog = await load?.();
    if (dialog) this.dialogs.open(dialog, { data, width: '80%', maxWidth: '1200px' });
  }
}
