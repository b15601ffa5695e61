/*
 * Displays a notice that playback happens outside the page, with a link to installation
 * instructions and a checkbox. The component keeps no state of its own: the dialog directives
 * close it, and the checkbox writes straight to local storage.
 */
import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { writeLocalText } from '~/core/storage/local-storage';

/** Tells that the video plays in a window of its own. Callers leave it out while `hideExternalInfoDialog` is stored. */
@Component({
  selector: 'app-external-player-info-dialog',
  template: `
    <h2 mat-dialog-title>{{ 'INFORMATION' | translate }}</h2>
    <mat-dialog-content>
      <mat-icon>live_tv</mat-icon>
      <p>{{ 'EXTERNAL_PLAYER.PLAYING' | translate }}</p>
      <p>{{ 'EXTERNAL_PLAYER.INSTALLED' | translate }}</p>
      <p>
        <a href="https://mpv.io/installation/" target="_blank" rel="noreferrer">{{
          'EXTERNAL_PLAYER.INSTRUCTIONS' | translate
        }}</a>
      </p>
    </mat-dialog-content>
    <mat-dialog-actions>
      <mat-checkbox (change)="keepHidden($event.checked)">{{
        'EXTERNAL_PLAYER.HIDE_NOTICE' | translate
      }}</mat-checkbox>
      <button matButton="filled" mat-dialog-close cdkFocusInitial>{{ 'CLOSE' | translate }}</button>
    </mat-dialog-actions>
  `,
  styleUrl: './external-player-info-dialog.component.scss',
  imports: [MatButton, MatCheckbox, MatDialogModule, MatIcon, TranslatePipe],
})
export class ExternalPlayerInfoDialogComponent {
  protected keepHidden(isHidden: boolean): void {
    // The choice is stored as text, so a reader has to compare with 'true': the string 'false'
    // would pass a plain truth test. Unticking overwrites the entry with 'false' and does not
    // remove it.
    writeLocalText('hideExternalInfoDialog', String(isHidden));
  }
}
