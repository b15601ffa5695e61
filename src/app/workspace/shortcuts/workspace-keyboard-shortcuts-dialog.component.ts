/*
 * Shows the groups of shortcuts that its opener has already filtered, translated and sorted, so it
 * works nothing out itself. The data comes in through MAT_DIALOG_DATA, so it has to be opened
 * through MatDialog with a ShortcutsDialogData.
 */
import { Component, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { ShortcutGroupView } from './shortcut-groups';

export interface ShortcutsDialogData {
  groups: ShortcutGroupView[];
  platformIcon: string;
  /**
   * A translation key, unlike the labels of the keys, which arrive translated.
   */
  platformLabelKey: string;
}

/** Lists the keyboard shortcuts. */
@Component({
  selector: 'app-workspace-keyboard-shortcuts-dialog',
  templateUrl: './workspace-keyboard-shortcuts-dialog.component.html',
  styleUrl: './workspace-keyboard-shortcuts-dialog.component.scss',
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton, TranslatePipe],
})
export class WorkspaceKeyboardShortcutsDialogComponent {
  protected readonly data = inject<ShortcutsDialogData>(MAT_DIALOG_DATA);
}
