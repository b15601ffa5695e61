/*
 * Asks what is to become of unsaved changes and closes with the answer. The opener passes canSave;
 * when it is false, a hint appears and the save button is disabled, which leaves discarding or
 * staying.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Closed in any other way, the user stays. */
export type UnsavedChangesAnswer = 'save' | 'discard' | undefined;

/**
 * Cancel takes the first focus, so pressing Enter at once loses nothing. It closes with neither of
 * the two words, which the settings page takes as staying.
 */
@Component({
  selector: 'app-settings-unsaved-changes-dialog',
  template: `
    <h2 mat-dialog-title>{{ 'SETTINGS.UNSAVED_DIALOG_TITLE' | translate }}</h2>
    <mat-dialog-content>
      {{ 'SETTINGS.UNSAVED_DIALOG_MESSAGE' | translate }}
      @if (!data.canSave) {
        <p>
          <mat-icon aria-hidden="true">error_outline</mat-icon>
          {{ 'SETTINGS.UNSAVED_DIALOG_INVALID_HINT' | translate }}
        </p>
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button matButton mat-dialog-close cdkFocusInitial>{{ 'CANCEL' | translate }}</button>
      <button matButton mat-dialog-close="discard">
        {{ 'SETTINGS.UNSAVED_DIALOG_DISCARD' | translate }}
      </button>
      <button matButton="filled" mat-dialog-close="save" [disabled]="!data.canSave">
        {{ 'SETTINGS.UNSAVED_DIALOG_SAVE' | translate }}
      </button>
    </mat-dialog-actions>
  `,
  styleUrl: './settings-unsaved-changes-dialog.component.scss',
  imports: [MatButton, MatDialogModule, MatIcon, TranslatePipe],
})
export class SettingsUnsavedChangesDialogComponent {
  /**
   * Handed over once on opening; it does not follow the form afterwards.
   */
  protected readonly data = inject<{ canSave: boolean }>(MAT_DIALOG_DATA);
}
