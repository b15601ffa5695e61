import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { CONFIRM_MESSAGE_ID, ConfirmDialogComponent } from './confirm-dialog.component';

export interface ConfirmDialogData {
  /** Title and message are shown as they are, the labels are translated when they are keys. */
  title: string;
  message: string;
  confirmLabel?: string;
  cancelLabel?: string;
  onConfirm: () => void;
  onCancel?: () => void;
}

@Injectable({ providedIn: 'root' })
export class DialogService {
  private readonly dialogs = inject(MatDialog);

  /** Asks for a confirmation. Cancelling in any way never calls `onConfirm`. */
  openConfirmDialog(data: ConfirmDialogData): void {
    const dialog = this.dialogs.open<ConfirmDialogComponent, ConfirmDialogData, boolean>(
      ConfirmDialogComponent,
      {
        data,
        width: '420px',
        maxWidth: 'calc(100vw - 32px)',
        ariaDescribedBy: CONFIRM_MESSAGE_ID,
        restoreFocus: focusedMenuButton() ?? true,
      },
    );
    dialog.afterClosed().subscribe((confirmed) => {
      if (confirmed) data.onConfirm();
      else data.onCancel?.();
    });
  }
}

/** The entry of a menu that opens a dialog is gone when the dialog closes; the menu's button is still there. */
function focusedMenuButton(): HTMLElement | null {
  const menu = document.activeElement?.closest('[role=menu]');
  return menu ? document.querySelector(`[aria-controls="${menu.id}"]`) : null;
}
