import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogModule } from '@angular/material/dialog';
import { TranslatePipe } from '@ngx-translate/core';

/** Asks whether to leave the program; closes with true for yes. */
@Component({
  selector: 'app-navigation-back-exit-dialog',
  template: `
    <h2 mat-dialog-title>{{ 'WORKSPACE.EXIT_APP.TITLE' | translate }}</h2>
    <mat-dialog-content>
      <p>{{ 'WORKSPACE.EXIT_APP.MESSAGE' | translate }}</p>
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton [mat-dialog-close]="false">{{ 'CANCEL' | translate }}</button>
      <button matButton="filled" class="exit" [mat-dialog-close]="true">
        {{ 'WORKSPACE.EXIT_APP.CONFIRM' | translate }}
      </button>
    </mat-dialog-actions>
  `,
  styleUrl: './navigation-back-exit-dialog.component.scss',
  imports: [MatButton, MatDialogModule, TranslatePipe],
})
export class NavigationBackExitDialogComponent {}
