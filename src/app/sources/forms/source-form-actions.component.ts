import { Component, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogActions, MatDialogClose } from '@angular/material/dialog';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { SourceSubmission } from './source-submission';

/** The end of a form about a source: how it goes, and the buttons that close the dialog or send the form. */
@Component({
  selector: 'app-source-form-actions',
  templateUrl: './source-form-actions.component.html',
  styleUrl: './source-form-actions.component.scss',
  imports: [MatButton, MatDialogActions, MatDialogClose, MatProgressBar, TranslatePipe],
})
export class SourceFormActionsComponent {
  readonly disabled = input(false);
  readonly submitLabel = input('HOME.SOURCE_FORM.ADD');
  readonly closeLabel = input('CANCEL');
  readonly progressLabel = input('HOME.SOURCE_FORM.CONNECTING');

  protected readonly submission = inject(SourceSubmission);
}
