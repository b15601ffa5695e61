import { Component, inject, output } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatDialogContent } from '@angular/material/dialog';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { defaultSourceTitle } from '~/playlists/import/new-source-record';
import { PlaylistRequests } from '~/playlists/requests/playlist-requests';
import { SourceFieldComponent } from '../forms/source-field.component';
import { FAULTS_ONCE_TYPED, REQUIRED, TITLE_FIELD } from '../forms/source-fields';
import { SourceFormActionsComponent } from '../forms/source-form-actions.component';
import { SourceSubmission } from '../forms/source-submission';

/** In characters. A text field with more in it holds up the page. */
const LONGEST_TEXT = 300_000;

/** Adds an M3U list from pasted text. */
@Component({
  selector: 'app-m3u-text-form',
  template: `
    <form [formGroup]="form" (ngSubmit)="submit()">
      <mat-dialog-content>
        <mat-form-field hideRequiredMarker floatLabel="always">
          <mat-label>{{ 'HOME.SOURCE_FORM.PASTE_TEXT' | translate }}</mat-label>
          <textarea
            matInput
            rows="7"
            wrap="off"
            dir="ltr"
            spellcheck="false"
            [readonly]="submission.isRunning()"
            [formControl]="form.controls.text"
            (paste)="keepOutLongList($event)"
          ></textarea>
          <mat-error>{{ 'HOME.SOURCE_FORM.REQUIRED' | translate }}</mat-error>
        </mat-form-field>
        <app-source-field [field]="titleField" [control]="form.controls.title" />
      </mat-dialog-content>
      <app-source-form-actions [disabled]="form.invalid" progressLabel="HOME.SOURCE_FORM.READING" />
    </form>
  `,
  styleUrl: './new-source-form.scss',
  providers: [FORM_FIELD_LOOK, FAULTS_ONCE_TYPED],
  imports: [
    MatDialogContent,
    MatFormFieldModule,
    MatInput,
    ReactiveFormsModule,
    SourceFieldComponent,
    SourceFormActionsComponent,
    TranslatePipe,
  ],
})
export class M3uTextFormComponent {
  /** The list as a file, which is added like any other. */
  readonly longListPasted = output<File>();

  private readonly requests = inject(PlaylistRequests);
  protected readonly submission = inject(SourceSubmission);
  protected readonly titleField = TITLE_FIELD;
  protected readonly form = new FormGroup({
    text: new FormControl('', { nonNullable: true, validators: REQUIRED }),
    title: new FormControl('', { nonNullable: true }),
  });

  protected keepOutLongList(event: ClipboardEvent): void {
    const text = event.clipboardData?.getData('text') ?? '';
    if (text.length <= LONGEST_TEXT) return;
    event.preventDefault();
    this.longListPasted.emit(new File([text], `${defaultSourceTitle()}.m3u`));
  }

  protected submit(): void {
    if (this.form.invalid) return;
    const { text, title } = this.form.getRawValue();
    const source = { text, title: title.trim() || defaultSourceTitle() };
    void this.submission.add((isWanted) => this.requests.addKept(source, isWanted));
  }
}
