/*
 * Shows a title, a message and two buttons from the data it is given. The filled button closes
 * with `true`, and the cancel button, which has the focus first, closes with a falsy result, so
 * the opener can treat everything but `true` as a refusal.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TranslatePipe } from '@ngx-translate/core';
import type { ConfirmDialogData } from './dialog.service';

/**
 * The opener passes the same id as `ariaDescribedBy`, which ties the message to the dialog for
 * screen readers.
 */
export const CONFIRM_MESSAGE_ID = 'confirm-dialog-message';

@Component({
  selector: 'app-confirm-dialog',
  template: `
    <h2 mat-dialog-title>{{ data.title }}</h2>
    <mat-dialog-content [id]="messageId">{{ data.message }}</mat-dialog-content>
    <mat-dialog-actions>
      <button matButton mat-dialog-close cdkFocusInitial>{{ data.cancelLabel || 'NO' | translate }}</button>
      <button matButton="filled" [mat-dialog-close]="true">
        {{ data.confirmLabel || 'YES' | translate }}
      </button>
    </mat-dialog-actions>
  `,
  styleUrl: './confirm-dialog.component.scss',
  imports: [MatButton, MatDialogModule, TranslatePipe],
})
export class ConfirmDialogComponent {
  protected readonly data = inject<ConfirmDialogData>(MAT_DIALOG_DATA);
  protected readonly messageId = CONFIRM_MESSAGE_ID;
}
