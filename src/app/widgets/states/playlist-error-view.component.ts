/*
 * Offers ways out of a source that failed or is empty: go to a start page, look at the details of
 * the active playlist, or remove it. The playlist is taken from the context service at the moment
 * of the call, and without one the last two do nothing. Removal asks first, then goes through the
 * store and ends in the same navigation as leaving.
 */
import { Component, inject, Injector, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogService } from '~/core/dialogs/dialog.service';
import { injectTranslator } from '~/core/locale/translator';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { StartupPreferencesService } from '~/navigation/start-page/startup-preferences.service';
import { playlistDisplayTitle } from '~/playlists/records/playlist-patch';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { SETTINGS_PLAYLIST_MANAGEMENT } from '~/tv/tv-runtime.service';
import { IllustratedMessageComponent } from './illustrated-message.component';

/** Says that a source failed or has nothing to show, with ways out for the active source, and others as content. */
@Component({
  selector: 'app-playlist-error-view',
  templateUrl: './playlist-error-view.component.html',
  styleUrl: './playlist-error-view.component.scss',
  imports: [IllustratedMessageComponent, MatButton, MatIcon, TranslatePipe],
})
export class PlaylistErrorViewComponent {
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly dialogs = inject(DialogService);
  private readonly context = inject(PlaylistContextService);
  private readonly startPage = inject(StartupPreferencesService);
  private readonly translate = injectTranslator();

  /** Already translated, like `description`. */
  readonly title = input<string>();
  readonly description = input<string>();
  readonly showIllustration = input(true);
  readonly showActionButtons = input(true);
  /**
   * Each of these is also a `MessageIllustration`; `NO_SEARCH_RESULTS` is the one without a
   * picture, for which the illustrated message shows an icon.
   */
  readonly viewType = input<'ERROR' | 'EMPTY_CATEGORY' | 'NO_SEARCH_RESULTS'>('ERROR');

  protected readonly canManagePlaylists = inject(SETTINGS_PLAYLIST_MANAGEMENT);

  /** Not to `/`, which may open the page that failed again. */
  protected goHome(): void {
    void this.router.navigateByUrl(this.startPage.getFirstAvailableWorkspacePath());
  }

  protected async openDetails(): Promise<void> {
    const playlist = this.context.activePlaylist();
    if (!playlist) return;
    // The dialogs are loaded only when they are asked for. Their service comes from the stored
    // injector, because `inject()` can't be called after an `await`.
    const { SourceDialogsService } = await import('~/sources/source-dialogs.service');
    await this.injector.get(SourceDialogsService).openInfo(playlist);
  }

  protected deletePlaylist(): void {
    // The callback below keeps this playlist, so the one named in the question is the one removed,
    // even if another becomes active while the dialog is open.
    const playlist = this.context.activePlaylist();
    if (!playlist) return;
    this.dialogs.openConfirmDialog({
      title: `${this.translate('HOME.PLAYLISTS.REMOVE_DIALOG.TITLE')}: ${playlistDisplayTitle(playlist, '')}`,
      message: this.translate('HOME.PLAYLISTS.REMOVE_DIALOG.MESSAGE'),
      onConfirm: () => {
        this.store.dispatch(PlaylistActions.removePlaylist({ playlistId: playlist._id }));
        this.goHome();
      },
    });
  }
}
