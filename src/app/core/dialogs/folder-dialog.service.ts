import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';

/** Lets the user choose a folder of this machine. Browsers don't tell pages where one is, so the desktop host lists them. */
@Injectable({ providedIn: 'root' })
export class FolderDialogService {
  private readonly dialogs = inject(MatDialog);

  /** Begins in the given folder. Undefined when it was cancelled. */
  async choose(folder: string): Promise<string | undefined> {
    const { FolderDialogComponent } = await import('./folder-dialog.component');
    const dialog = this.dialogs.open<unknown, string, string>(FolderDialogComponent, {
      data: folder,
      width: '520px',
      maxWidth: 'calc(100vw - 32px)',
    });
    return firstValueFrom(dialog.afterClosed(), { defaultValue: undefined });
  }
}
