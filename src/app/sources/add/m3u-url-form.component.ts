import { Component, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDialogContent } from '@angular/material/dialog';
import { PlaylistRequests } from '~/playlists/requests/playlist-requests';
import { buildSourceForm, PLAYLIST_URL_FIELD, TITLE_FIELD, USER_AGENT_FIELD } from '../forms/source-fields';
import { SourceFieldsComponent } from '../forms/source-fields.component';
import { SourceFormActionsComponent } from '../forms/source-form-actions.component';
import { SourceSubmission } from '../forms/source-submission';

/** Adds an M3U list by its address. */
@Component({
  selector: 'app-m3u-url-form',
  template: `
    <form
      [formGroup]="form"
      (ngSubmit)="submit()"
      (keydown.enter)="form.markAllAsDirty(); form.markAllAsTouched()"
    >
      <mat-dialog-content>
        <app-source-fields [form]="form" [fields]="fields" />
      </mat-dialog-content>
      <app-source-form-actions [disabled]="form.invalid" progressLabel="HOME.SOURCE_FORM.READING" />
    </form>
  `,
  styleUrl: './new-source-form.scss',
  imports: [MatDialogContent, ReactiveFormsModule, SourceFieldsComponent, SourceFormActionsComponent],
})
export class M3uUrlFormComponent {
  private readonly submission = inject(SourceSubmission);
  private readonly requests = inject(PlaylistRequests);
  protected readonly fields = [PLAYLIST_URL_FIELD, TITLE_FIELD, USER_AGENT_FIELD];
  protected readonly form = buildSourceForm(this.fields);

  protected submit(): void {
    if (this.form.invalid) return;
    const { url, title, userAgent } = this.form.getRawValue();
    const source = { url: url.trim(), title: title.trim(), userAgent: userAgent.trim() };
    void this.submission.add((isWanted) => this.requests.addKept(source, isWanted));
  }
}
