/*
 * Asks for confirmation before all sources are removed, listing how many there are of each kind
 * and what else is lost. It removes nothing itself: the opener passes in the counts and acts on
 * the result.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TranslatePipe } from '@ngx-translate/core';
import { CountKeyPipe } from '~/core/locale/count-key';

/**
 * Handed over as dialog data. The dialog shows the numbers from the moment it was opened and
 * doesn't follow later changes.
 */
export interface PlaylistCounts {
  total: number;
  m3u: number;
  xtream: number;
  stalker: number;
}

/** Says what goes with all sources. Closes with true when the user wants that. */
@Component({
  selector: 'app-settings-delete-all-playlists-dialog',
  templateUrl: './settings-delete-all-playlists-dialog.component.html',
  styleUrl: './settings-delete-all-playlists-dialog.component.scss',
  imports: [CountKeyPipe, MatButton, MatDialogModule, TranslatePipe],
})
export class SettingsDeleteAllPlaylistsDialogComponent {
  protected readonly counts = inject<PlaylistCounts>(MAT_DIALOG_DATA);
  /**
   * Reads the injected counts while the fields are initialized, so it has to stay below them.
   */
  protected readonly kinds = [
    { labelKey: 'HOME.PLAYLIST_TYPES.M3U', count: this.counts.m3u },
    { labelKey: 'HOME.PLAYLIST_TYPES.XTREAM', count: this.counts.xtream },
    { labelKey: 'HOME.PLAYLIST_TYPES.STALKER', count: this.counts.stalker },
  ];
  protected readonly consequences = [
    'SETTINGS.REMOVE_DIALOG.CONSEQUENCE_FAVORITES',
    'SETTINGS.REMOVE_DIALOG.CONSEQUENCE_RECENTLY_VIEWED',
    'SETTINGS.REMOVE_DIALOG.CONSEQUENCE_PLAYBACK',
    'SETTINGS.REMOVE_DIALOG.CONSEQUENCE_DOWNLOADS',
    'SETTINGS.REMOVE_DIALOG.CONSEQUENCE_XTREAM_CACHE',
  ];
}
