import { DestroyRef, ElementRef, inject, Injectable, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { createLogger } from '~/core/logging/logger';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import type { AddOutcome } from '~/playlists/requests/playlist-requests';

export interface SubmissionOutcome {
  isDone: boolean;
  /** Why not, to be shown in the dialog; absent where the user knows already. */
  message?: string;
}

/**
 * What a dialog about a source does when its form is sent. Meanwhile its fields keep their text, and only its cancel
 * button closes it.
 */
@Injectable()
export class SourceSubmission {
  private readonly logger = createLogger('SourceSubmission');
  private readonly dialog = inject(MatDialogRef);
  private isDialogOpen = true;

  private readonly running = signal(false);
  private readonly failure = signal('');
  readonly isRunning = this.running.asReadonly();
  /** A text or its key; empty when there is nothing to say. */
  readonly message = this.failure.asReadonly();

  constructor() {
    // What was said about the old text is wrong for the new one.
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener('input', () =>
      this.clearMessage(),
    );
    inject(DestroyRef).onDestroy(() => (this.isDialogOpen = false));
  }

  /** Closes the dialog when the task is done. The task can ask whether its result is still wanted. */
  async run(
    task: (isWanted: () => boolean) => Promise<SubmissionOutcome>,
    failureKey: string,
  ): Promise<void> {
    if (this.running()) return;
    this.running.set(true);
    this.failure.set('');
    this.dialog.disableClose = true;
    const { isDone, message = '' } = await task(() => this.isDialogOpen).catch((error: unknown) => {
      this.logger.error('A form could not be sent:', error);
      return { isDone: false, message: storageFailureKey(error) ?? failureKey };
    });
    this.dialog.disableClose = false;
    this.running.set(false);
    this.failure.set(message);
    if (isDone && this.isDialogOpen) this.dialog.close();
  }

  /** For a task that adds a source. */
  add(task: (isWanted: () => boolean) => Promise<AddOutcome>): Promise<void> {
    return this.run(async (isWanted) => {
      const { isAdded, message } = await task(isWanted);
      return { isDone: isAdded, message };
    }, 'HOME.SOURCE_FORM.ADD_FAILED');
  }

  clearMessage(): void {
    this.failure.set('');
  }
}
