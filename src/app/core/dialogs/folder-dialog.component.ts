/*
 * Lets the user walk through folders listed by the desktop host and closes with the path of the
 * chosen one. `open` sets the path, which makes the resource ask the host again. The answer
 * reaches the view through `shown`, from which both the sorted folders and the result of `choose`
 * are taken.
 */
import { Component, computed, inject, linkedSignal, resource, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { FolderList } from '~common/bridge/transfer-operations';
import { askDesktopHost } from '../bridge/bridge-access';
import { nameOrder } from '../locale/formats';

@Component({
  selector: 'app-folder-dialog',
  templateUrl: './folder-dialog.component.html',
  styleUrl: './folder-dialog.component.scss',
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton, TranslatePipe],
})
export class FolderDialogComponent {
  private readonly dialog = inject<MatDialogRef<unknown, string>>(MatDialogRef);

  /** Undefined: wherever the host begins. */
  private readonly path = signal<string | undefined>(inject<string>(MAT_DIALOG_DATA) || undefined);
  private readonly list = resource({
    params: () => ({ path: this.path() }),
    loader: ({ params }) => askDesktopHost('listFolders', params.path),
  });
  /** Stays until the next one has come. */
  protected readonly shown = linkedSignal<FolderList | undefined, FolderList | undefined>({
    // Reading `value()` after a failure would throw, hence `hasValue()` first. While loading or
    // after an error this is undefined, and the list before it stays.
    source: () => (this.list.hasValue() ? this.list.value() : undefined),
    computation: (list, previous) => list ?? previous?.value,
  });
  protected readonly folders = computed(() => this.shown()?.folders.toSorted(nameOrder()));
  protected readonly hasFailed = this.list.error;

  protected nameOf(path: string): string {
    // Splits at both kinds of slash and takes the last part that isn't empty: `/home/tv/` gives
    // `tv`, while `/` has none and is returned whole.
    return path.split(/[/\\]/).findLast(Boolean) ?? path;
  }

  protected open(path: string | undefined): void {
    this.path.set(path);
  }

  protected choose(): void {
    // Takes the path of the list on screen, not the one asked for last. Before the first list it
    // is undefined, the same as cancelling.
    this.dialog.close(this.shown()?.path);
  }
}
