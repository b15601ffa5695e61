import { Component, computed, inject, model, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDialogContent } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { defaultSourceTitle } from '~/playlists/import/new-source-record';
import { PlaylistRequests } from '~/playlists/requests/playlist-requests';
import { SourceFieldComponent } from '../forms/source-field.component';
import { TITLE_FIELD } from '../forms/source-fields';
import { SourceFormActionsComponent } from '../forms/source-form-actions.component';
import { SourceSubmission } from '../forms/source-submission';

const PLAYLIST_FILE = /\.m3u8?$/i;

/** Adds an M3U list from a file, which is chosen here or dropped on the window. */
@Component({
  selector: 'app-m3u-file-form',
  templateUrl: './m3u-file-form.component.html',
  styleUrls: ['./new-source-form.scss', './m3u-file-form.component.scss'],
  imports: [
    MatButton,
    MatDialogContent,
    MatIcon,
    SourceFieldComponent,
    SourceFormActionsComponent,
    TranslatePipe,
  ],
})
export class M3uFileFormComponent {
  readonly file = model.required<File | null>();

  private readonly requests = inject(PlaylistRequests);
  protected readonly submission = inject(SourceSubmission);
  protected readonly titleField = TITLE_FIELD;
  protected readonly title = new FormControl('', { nonNullable: true });

  protected readonly isDraggedOver = signal(false);
  protected readonly isPlaylist = computed(() => PLAYLIST_FILE.test(this.file()?.name ?? ''));

  protected choose(input: HTMLInputElement): void {
    const file = input.files?.[0];
    if (file) this.file.set(file);
    // The same file counts as another choice after it was changed.
    input.value = '';
  }

  protected submit(event: Event): void {
    event.preventDefault();
    const file = this.file();
    if (!file || !this.isPlaylist()) return;
    const source = { file, title: this.title.value.trim() || defaultSourceTitle(file) };
    void this.submission.add((isWanted) => this.requests.addKept(source, isWanted));
  }
}
